import type { Provider } from '@angular/core';
import type { Route, Routes } from '@angular/router';

import { canLeaveGuard } from './leave-questions';
import { listRoutes } from './route-helpers';
import { provideMainMenuTabRoutes } from './route-registries';

/** Pages by their paths, each with what loads it: `{ 'entry/:id': () => import(…).then(…) }`. */
export type FeaturePages = Record<string, NonNullable<Route['loadComponent']>>;

/** The routes of pages, which may ask before they are left. */
export const pageRoutes = (pages: FeaturePages, below?: string): Routes =>
  Object.entries(pages).map(([path, loadComponent]) => ({
    path: below ? `${below}/${path}` : path,
    loadComponent,
    canDeactivate: [canLeaveGuard],
  }));

/** Pages that open in the tab where somebody is. `CoreNavigator.navigateToSitePath` leads there. */
export const providePages = (pages: FeaturePages): Provider =>
  provideMainMenuTabRoutes(() => pageRoutes(pages));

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
