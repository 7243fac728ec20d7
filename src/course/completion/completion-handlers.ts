import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseRecord } from '@/services/course/course.contract';
import type {
  CoreCourseOptionsDisplayData,
  CoreCourseOptionsHandler,
} from '@/services/delegates/courses/course-options-delegate';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
  idFrom,
} from '@/services/delegates/links/link-handler';
import {
  CoreUserDelegateContext,
  type CoreUserProfileDisplayData,
  type CoreUserProfileHandler,
  CoreUserProfileHandlerType,
} from '@/services/delegates/user-delegate';
import { CoreGrades } from '@/services/grades/grades';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { AddonCourseCompletion } from './completion';

export const COURSE_COMPLETION_PAGE_NAME = 'coursecompletion';

const title = 'addon.coursecompletion.coursecompletion';
const openReport = (courseId: number, userId?: number, siteId?: string) =>
  CoreNavigator.navigateToSitePath(COURSE_COMPLETION_PAGE_NAME, {
    params: { courseId, userId },
    siteId,
  });

/** The tab of a course in which students see how far they are. */
@Injectable({ providedIn: 'root' })
export class AddonCourseCompletionCourseOptionHandlerService implements CoreCourseOptionsHandler {
  readonly name = 'AddonCourseCompletion';
  readonly priority = 200;

  async isEnabled(): Promise<boolean> {
    return AddonCourseCompletion.isCompletionEnabledInSite();
  }

  async isEnabledForCourse({ id }: CoreCourseRecord, isGuest: boolean): Promise<boolean> {
    return (
      !isGuest &&
      (await AddonCourseCompletion.isPluginViewEnabledForCourse(id)) &&
      !(await CoreGrades.canSeeAllGrades(id))
    );
  }

  getDisplayData(): CoreCourseOptionsDisplayData {
    return { title, page: COURSE_COMPLETION_PAGE_NAME, class: 'addon-coursecompletion-handler' };
  }
}

export const AddonCourseCompletionCourseOptionHandler = makeSingleton(
  AddonCourseCompletionCourseOptionHandlerService,
);

/** Leads from somebody's profile in a course to how far they are. */
@Injectable({ providedIn: 'root' })
export class AddonCourseCompletionUserHandlerService implements CoreUserProfileHandler {
  readonly name = 'AddonCourseCompletion';
  readonly priority = 350;
  readonly type = CoreUserProfileHandlerType.LIST_ITEM;

  async isEnabled(): Promise<boolean> {
    return AddonCourseCompletion.isCompletionEnabledInSite();
  }

  async isEnabledForContext(context: CoreUserDelegateContext, courseId = 0): Promise<boolean> {
    return (
      context === CoreUserDelegateContext.COURSE &&
      AddonCourseCompletion.isPluginViewEnabledForCourse(courseId)
    );
  }

  async isEnabledForUser(
    { id }: CoreUserProfileRecord,
    _context: CoreUserDelegateContext,
    courseId = 0,
  ): Promise<boolean> {
    return id === CoreSites.getCurrentSiteUserId() || CoreGrades.canSeeAllGrades(courseId);
  }

  getDisplayData(): CoreUserProfileDisplayData {
    return {
      icon: 'fas-list-check',
      title,
      class: 'addon-coursecompletion-handler',
      action: (event, { id }, _context, courseId) => {
        event.preventDefault();
        event.stopPropagation();
        void openReport(courseId!, id);
      },
    };
  }
}

export const AddonCourseCompletionUserHandler = makeSingleton(
  AddonCourseCompletionUserHandlerService,
);

/** Takes links to how far somebody is. */
@Injectable({ providedIn: 'root' })
export class AddonCourseCompletionLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'AddonCourseCompletionStatusLinkHandler';
  pattern = /\/blocks\/completionstatus\/details\.php.*[?&]course=\d+/;

  override async isEnabled(
    siteId: string,
    _url: string,
    params: Record<string, string>,
  ): Promise<boolean> {
    const courseId = idFrom(params, 'course');

    return !!courseId && AddonCourseCompletion.isPluginViewEnabledForCourse(courseId, siteId);
  }

  getActions(
    _siteIds: string[],
    _url: string,
    params: Record<string, string>,
  ): CoreContentLinksActionData[] {
    return [
      {
        action: (siteId) => openReport(idFrom(params, 'course')!, idFrom(params, 'user'), siteId),
      },
    ];
  }
}

export const AddonCourseCompletionLinkHandler = makeSingleton(
  AddonCourseCompletionLinkHandlerService,
);
