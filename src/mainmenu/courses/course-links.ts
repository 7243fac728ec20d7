import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CORE_COURSE_PAGE_NAME } from '@/services/course/course';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
  idFrom,
} from '@/services/delegates/links/link-handler';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';

/** Opens a course from anywhere; for those who don't take part, what it tells about itself. */
export async function openCourse(
  courseId: number,
  siteId?: string,
  sectionNumber?: number,
): Promise<void> {
  const { CoreCourseHelper } = await import('@/services/course/course-helper');
  const { enrolled, course } = await CoreCourseHelper.getCourse(courseId, siteId);
  if (enrolled) {
    await CoreCourseHelper.openCourse(course, { params: { sectionNumber }, siteId });
  } else {
    const path = `${CORE_COURSE_PAGE_NAME}/${courseId}/summary`;
    await CoreNavigator.navigateToSitePath(path, { params: { course }, siteId });
  }
}

/** Takes links to a course, and to the page on which people join it. Both open the course for those who take part. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesCourseLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'CoreCoursesCourseLinkHandler';
  pattern = /\/(course\/view|enrol\/index)\.php.*[?&]id=\d+/;

  /** The front page is a course too, with links of its own. */
  override async isEnabled(
    siteId: string,
    _url: string,
    params: Record<string, string>,
  ): Promise<boolean> {
    const courseId = idFrom(params, 'id');

    return !!courseId && courseId !== (await CoreSites.getSite(siteId)).getSiteHomeId();
  }

  getActions(
    _siteIds: string[],
    _url: string,
    params: Record<string, string>,
  ): CoreContentLinksActionData[] {
    const courseId = idFrom(params, 'id')!;
    const sectionNumber = idFrom(params, 'section');

    return [{ action: (siteId) => openCourse(courseId, siteId, sectionNumber) }];
  }
}

export const CoreCoursesCourseLinkHandler = makeSingleton(CoreCoursesCourseLinkHandlerService);

/** Takes links to the site's lists of courses: a category, all of them, or those of the person. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesIndexLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'CoreCoursesIndexLinkHandler';
  pattern = /\/(course\/index|my\/courses)\.php/;

  getActions(
    _siteIds: string[],
    url: string,
    params: Record<string, string>,
  ): CoreContentLinksActionData[] {
    const categoryId = idFrom(params, 'categoryid');
    const path = url.includes('/my/courses.php')
      ? 'courses/my'
      : `courses/categories/${categoryId ?? 'root'}`;

    return [{ action: (siteId) => CoreNavigator.navigateToSitePath(path, { siteId }) }];
  }
}

export const CoreCoursesIndexLinkHandler = makeSingleton(CoreCoursesIndexLinkHandlerService);
