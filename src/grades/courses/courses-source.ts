import { CoreCourses } from '@/services/course/courses';
import { CoreGrades } from '@/services/grades/grades';
import { CorePagedItemsSource } from '@/services/lists/paged-items-source';

/** A course with what the person has got in it. */
export interface CoreGradesCourseEntry {
  courseid: number;
  courseFullName: string;
  /** "-" when there is none. */
  grade: string;
}

export class CoreGradesCoursesSource extends CorePagedItemsSource<CoreGradesCourseEntry> {
  async loadPageItems() {
    const [grades, courses] = await Promise.all([
      CoreGrades.getCoursesGrades(),
      CoreCourses.getUserCourses(),
    ]);
    const items = grades.flatMap(({ courseid, grade }) => {
      const course = courses.find(({ id }) => id === courseid);

      return course ? [{ courseid, grade, courseFullName: course.fullname }] : [];
    });

    return { items };
  }

  getItemPath({ courseid }: CoreGradesCourseEntry): string {
    return String(courseid);
  }
}
