import type { CoreEnrolledCourseRecord } from '@/services/course/course.contract';
import type { CoursesDownload } from './courses-download';

/** What the page "My courses" needs of the block that lists them. */
export interface CourseOverview {
  /** The courses that are listed now, in their order. */
  readonly filteredCourses: CoreEnrolledCourseRecord[];
  readonly prefetchCoursesData: CoursesDownload;
  /** Downloads the courses that are listed. */
  prefetchCourses(): Promise<void>;
}
