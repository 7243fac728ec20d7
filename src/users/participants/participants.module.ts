import { NgModule } from '@angular/core';

import { provideCourseTab } from '@/services/delegates/course-tab';
import { provideLink } from '@/services/delegates/link';
import { CoreSites } from '@/services/sites/sites';
import { openProfile } from '@/ui/user/open-profile';
import { participantsTabRoutes } from './participants-routes';

const NAME = 'CoreUserParticipants';
const PAGE = 'participants';

/** The people of courses, and the ways to them. */
@NgModule({
  providers: [
    provideCourseTab({
      name: NAME,
      page: PAGE,
      title: 'core.user.participants',
      priority: 600,
      class: 'core-user-participants-handler',
      courseOption: 'participants',
      routes: participantsTabRoutes(PAGE, {
        loadComponent: () => import('../profile/profile-page').then((m) => m.CoreUserProfilePage),
      }),
    }),
    provideLink({
      name: NAME,
      pattern: /\/user\/index\.php.*[?&]id=\d+/,
      feature: `CoreCourseOptionsDelegate_${NAME}`,
      isEnabled: async ({ id, siteId }) =>
        !!id('id') && id('id') !== (await CoreSites.getSite(siteId)).getSiteHomeId(),
      open: ({ id, show }) => show(`course/${id('id')}`, { selectedTab: NAME }),
    }),
    provideLink({
      name: 'CoreUserProfileLinkHandler',
      pattern: /\/user\/(view|profile)\.php/,
      // Without an id, it is one's own profile.
      isEnabled: ({ id, url }) => !!id('id') || !/[?&]id=/.test(url),
      open: async ({ id, courseId, siteId }) => {
        const userId = id('id') ?? (await CoreSites.getSite(siteId)).getUserId();
        await openProfile(userId, id('course') ?? courseId, siteId);
      },
    }),
  ],
})
export class CoreUserParticipantsModule {}
