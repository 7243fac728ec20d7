import type { Provider } from '@angular/core';
import type { Route, Routes } from '@angular/router';

import { canLeaveGuard } from './leave-questions';
import { listRoutes } from './route-helpers';
import { provideMainMenuTabRoutes } from './route-registries';
import { type CoreWayBack, countSegments, withWayUp } from './way-back';

/** Pages by their paths, each with what loads it: `{ 'entry/:id': () => import(…).then(…) }`. */
export type FeaturePages = Record<string, NonNullable<Route['loadComponent']>>;

/** The routes of pages, which may ask before they are left. */
export const pageRoutes = (pages: FeaturePages): Routes =>
  Object.entries(pages).map(([path, loadComponent]) => ({
    path,
    loadComponent,
    canDeactivate: [canLeaveGuard],
  }));

/** The same for pages that belong to another one, below whose path they are. */
export const pageRoutesBelow = (parent: string, pages: FeaturePages): Routes =>
  pageRoutes(pages).map((route) =>
    withWayUp(
      { ...route, path: parent ? `${parent}/${route.path}` : route.path },
      countSegments(route.path!),
    ),
  );

/**
 * Pages that open in the tab where somebody is. `CoreNavigator.navigateToSitePath` leads there. A page whose path is one
 * segment below that of another, as "reports/:id" is below "reports", belongs to it; others may say what they belong to.
 */
export const providePages = (pages: FeaturePages, backTo?: CoreWayBack): Provider =>
  provideMainMenuTabRoutes(() =>
    pageRoutes(pages).map((route) => {
      const hasParent = route.path!.replace(/\/?[^/]*$/, '') in pages;

      return hasParent ? withWayUp(route, 1) : { ...route, data: { backTo } };
    }),
  );

/**
 * A list that opens in the tab where somebody is, with the pages of its items: beside the list where there is room, else on
 * top of it. The list's page builds on `CoreListPage`:
 *
 *     provideListPage('badges', () => import('./badges-page').then((m) => m.AddonBadgesPage), {
 *       ':badgeHash': () => import('./badge-page').then((m) => m.AddonBadgesBadgePage),
 *     })
 */
export const provideListPage = (
  path: string,
  loadComponent: FeaturePages[string],
  items: FeaturePages,
): Provider =>
  provideMainMenuTabRoutes(() => listRoutes({ path, loadComponent }, pageRoutes(items)));
