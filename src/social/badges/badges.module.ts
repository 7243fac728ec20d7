/*
 * Registers the ways to badges: routes, an entry for users, a tab in courses and links of the
 * site. The entry, the tab and the links open the paths that are registered here, so a path that
 * changes has to change in their functions as well. The pages themselves come by dynamic import.
 */
import { NgModule } from '@angular/core';

import { provideCourseTab } from '@/services/delegates/course-tab';
import { provideLink } from '@/services/delegates/link';
import { provideUserEntry } from '@/services/delegates/user-entry';
import { provideListPage } from '@/services/navigation/feature-pages';
import { CoreNavigator } from '@/services/navigation/navigator';
import { provideMainMenuTabRoutes } from '@/services/navigation/route-registries';

/**
 * Given by each of the three links below, which ties them to one feature.
 */
const FEATURE = 'CoreUserDelegate_AddonBadges';

/**
 * Shared by two routes: the one inside the list and the one without it.
 */
const badgePage = () => import('./issued-badge-page').then((m) => m.AddonBadgesIssuedBadgePage);

@NgModule({
  providers: [
    provideListPage(
      'badges',
      () => import('./user-badges-page').then((m) => m.AddonBadgesUserBadgesPage),
      { ':badgeHash': badgePage },
    ),
    provideMainMenuTabRoutes(() => [
      // Without the list around it.
      {
        path: 'badge/:badgeHash',
        loadComponent: badgePage,
        data: { usesSwipeNavigation: false, backTo: '../../badges' },
      },
      {
        path: 'badgeclass/:badgeId',
        loadComponent: () => import('./badge-class-page').then((m) => m.AddonBadgesBadgeClassPage),
      },
    ]),
    provideUserEntry({
      name: 'AddonBadges',
      icon: 'fas-trophy',
      title: 'addon.badges.badges',
      priority: 50,
      needs: 'core_badges_get_user_badges',
      // Hands on both the user and the course, while the course tab below names no user.
      open: ({ user, courseId }) =>
        CoreNavigator.navigateToSitePath('badges', { params: { userId: user.id, courseId } }),
    }),
    provideCourseTab({
      name: 'AddonBadges',
      page: 'badges',
      title: 'addon.badges.badges',
      icon: 'fas-trophy',
      priority: 50,
      needs: 'core_badges_get_user_badges',
      courseOption: 'badges',
      getData: ({ id: courseId }) => ({
        open: () => CoreNavigator.navigateToSitePath('badges', { params: { courseId } }),
      }),
    }),
    provideLink({
      name: 'AddonBadgesMyBadgesLinkHandler',
      pattern: /\/badges\/mybadges\.php/,
      feature: FEATURE,
      needs: 'core_badges_get_user_badges',
      open: ({ show }) => show('badges'),
    }),
    provideLink({
      name: 'AddonBadgesBadgeLinkHandler',
      pattern: /\/badges\/badge\.php.*[?&]hash=\w+/,
      feature: FEATURE,
      needs: 'core_badges_get_user_badges',
      // The hash becomes one segment of the path. The pattern asks for word characters only at its
      // start, so a value such as "ab/c" can get here; encoded as "ab%2Fc" it stays in one piece.
      open: ({ params, show }) => show(`badge/${encodeURIComponent(params['hash'])}`),
    }),
    provideLink({
      name: 'AddonBadgesBadgeClassLinkHandler',
      pattern: /\/badges\/badgeclass\.php.*[?&]id=\d+/,
      feature: FEATURE,
      needs: 'core_badges_get_badge',
      // The pattern lets id=0 through as well. An id that comes out as 0 or empty turns the link
      // off.
      isEnabled: ({ id }) => !!id('id'),
      open: ({ id, show }) => show(`badgeclass/${id('id')}`),
    }),
  ],
})
export class AddonBadgesModule {}
