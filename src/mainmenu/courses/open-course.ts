import { CORE_COURSE_PAGE_NAME } from '@/services/course/course';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreNavigator } from '@/services/navigation/navigator';

/** Opens a course from anywhere; for those who don't take part, what it tells about itself. */
export async function openCourse(
  courseId: number,
  siteId?: string,
  sectionNumber?: number,
): Promise<void> {
  const { enrolled, course } = await CoreCourseHelper.getCourse(courseId, siteId);
  if (enrolled) {
    await CoreCourseHelper.openCourse(course, { params: { sectionNumber }, siteId });
  } else {
    const path = `${CORE_COURSE_PAGE_NAME}/${courseId}/summary`;
    await CoreNavigator.navigateToSitePath(path, { params: { course }, siteId });
  }
}
