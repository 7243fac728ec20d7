import { CoreCourses } from '@/services/course/courses';
import { CoreGrades } from '@/services/grades/grades';
import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import { CoreSiteItemsSource } from '@/services/lists/site-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';

/** A course with what the person has got in it. */
export interface CoreGradesCourseEntry {
  courseid: number;
  courseFullName: string;
  /** "-" when there is none. */
  grade: string;
}

export class CoreGradesCoursesSource extends CoreSiteItemsSource<CoreGradesCourseEntry> {
  protected async readPage(
    _page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<CoreGradesCourseEntry>> {
    const [grades, courses] = await Promise.all([
      CoreGrades.getCoursesGrades(options),
      CoreCourses.getUserCourses(options),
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

  override async invalidateCache(): Promise<void> {
    await CoreGrades.invalidateCoursesGradesData(this.siteId);
  }
}
