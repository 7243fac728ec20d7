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

    return [
      {
        action: async (siteId) => {
          const { CoreCourseHelper } = await import('@/services/course/course-helper');
          const { enrolled, course } = await CoreCourseHelper.getCourse(courseId, siteId);

          return enrolled
            ? CoreCourseHelper.openCourse(course, { params: { sectionNumber }, siteId })
            : CoreNavigator.navigateToSitePath(`${CORE_COURSE_PAGE_NAME}/${courseId}/summary`, {
                params: { course },
                siteId,
              });
        },
      },
    ];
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
