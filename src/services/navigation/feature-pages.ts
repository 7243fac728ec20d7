import type { Provider } from '@angular/core';
import type { Route, Routes } from '@angular/router';

import { canLeaveGuard } from './leave-questions';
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
