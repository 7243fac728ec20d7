import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseRecord } from '@/services/course/course.contract';
import { CoreUtils } from '@/services/util/utils';

/** Tells the site and the analytics that the person looks at a course, or at one of its sections alone. */
export async function logCourseView(
  courseId: number,
  course?: CoreCourseRecord,
  sectionNumber?: number,
): Promise<void> {
  await CoreUtils.ignoreErrors(CoreCourse.logView(courseId, sectionNumber));
  const section = sectionNumber === undefined ? '' : `&section=${sectionNumber}`;
  void CoreAnalytics.logEvent({
    type: CoreAnalyticsEventType.VIEW_ITEM,
    ws: 'core_course_view_course',
    name: course?.fullname ?? '',
    data: { id: courseId, sectionnumber: sectionNumber, category: 'course' },
    url: `/course/view.php?id=${courseId}${section}`,
  });
}
