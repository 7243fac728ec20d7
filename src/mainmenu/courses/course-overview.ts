import type { CoreEnrolledCourseRecord } from '@/services/course/course.contract';
import type { DownloadButtonState } from '@/services/downloads/button-state';

/** What the page "My courses" needs of the block that lists them. */
export interface CourseOverview {
  /** The courses that are listed now, in their order. */
  readonly filteredCourses: CoreEnrolledCourseRecord[];
  readonly prefetchCoursesData: DownloadButtonState;
  /** Downloads the courses that are listed. */
  prefetchCourses(): Promise<void>;
}
