import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseRecord } from '@/services/course/course.contract';
import { CORE_COURSE_PAGE_NAME } from '@/services/course/course';
import { CoreCourses } from '@/services/course/courses';
import type {
  CoreCourseOptionsDisplayData,
  CoreCourseOptionsHandler,
} from '@/services/delegates/courses/course-options-delegate';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
  idFrom,
} from '@/services/delegates/links/link-handler';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { openProfile } from '@/ui/user/open-profile';

/** The tab of a course with its people. */
@Injectable({ providedIn: 'root' })
export class CoreUserCourseOptionHandlerService implements CoreCourseOptionsHandler {
  static readonly PAGE_NAME = 'participants';

  readonly name = 'CoreUserParticipants';
  readonly priority = 600;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async isEnabledForCourse({ id }: CoreCourseRecord, isGuest: boolean): Promise<boolean> {
    const options = isGuest ? {} : await CoreCourses.getUserNavigationOptions([id]);

    return !!options[id]?.['participants'];
  }

  getDisplayData(): CoreCourseOptionsDisplayData {
    return {
      title: 'core.user.participants',
      page: CoreUserCourseOptionHandlerService.PAGE_NAME,
      class: 'core-user-participants-handler',
    };
  }

  async invalidateEnabledForCourse(): Promise<void> {
    await CoreCourses.invalidateUserNavigationOptions();
  }
}

export const CoreUserCourseOptionHandler = makeSingleton(CoreUserCourseOptionHandlerService);

/** Takes links to the people of a course. */
@Injectable({ providedIn: 'root' })
export class CoreUserParticipantsLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'CoreUserParticipants';
  pattern = /\/user\/index\.php.*[?&]id=\d+/;
  override featureName = 'CoreCourseOptionsDelegate_CoreUserParticipants';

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
    const path = `${CORE_COURSE_PAGE_NAME}/${idFrom(params, 'id')}`;

    return [
      {
        action: (siteId) =>
          CoreNavigator.navigateToSitePath(path, {
            params: { selectedTab: 'CoreUserParticipants' },
            siteId,
          }),
      },
    ];
  }
}

export const CoreUserParticipantsLinkHandler = makeSingleton(
  CoreUserParticipantsLinkHandlerService,
);

/** Takes links to somebody's profile. */
@Injectable({ providedIn: 'root' })
export class CoreUserProfileLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'CoreUserProfileLinkHandler';
  pattern = /\/user\/(view|profile)\.php/;

  override async isEnabled(
    _siteId: string,
    url: string,
    params: Record<string, string>,
  ): Promise<boolean> {
    // Without an id, it is one's own profile.
    return !!idFrom(params, 'id') || !/[?&]id=/.test(url);
  }

  getActions(
    _siteIds: string[],
    _url: string,
    params: Record<string, string>,
    courseId?: number,
  ): CoreContentLinksActionData[] {
    return [
      {
        action: async (siteId) => {
          const userId = idFrom(params, 'id') ?? (await CoreSites.getSite(siteId)).getUserId();
          await openProfile(userId, idFrom(params, 'course') ?? courseId, siteId);
        },
      },
    ];
  }
}

export const CoreUserProfileLinkHandler = makeSingleton(CoreUserProfileLinkHandlerService);
