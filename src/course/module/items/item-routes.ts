import type { Provider } from '@angular/core';
import type { Route, Routes } from '@angular/router';

import {
  CORE_COURSE_CONTENTS_PAGE_NAME,
  CORE_COURSE_INDEX_PAGE_NAME,
} from '@/services/course/course';
import { canLeaveGuard } from '@/services/navigation/leave-questions';
import { itemsBesideList, itemsOnTopOfList, listRoutes } from '@/services/navigation/route-helpers';
import {
  provideCourseContentsRoutes,
  provideMainMenuTabRoutes,
  providePagesOnCourses,
} from '@/services/navigation/route-registries';

/** Pages by their paths, which go on from that of the activity: `{ 'entry/:id': () => import(…).then(…) }`. */
export type ActivityPages = Record<string, NonNullable<Route['loadComponent']>>;

const inCourse = `${CORE_COURSE_INDEX_PAGE_NAME}/${CORE_COURSE_CONTENTS_PAGE_NAME}`;

/** The routes of pages, which may ask before they are left. */
export const pageRoutes = (pages: ActivityPages, below?: string): Routes =>
  Object.entries(pages).map(([path, loadComponent]) => ({
    path: below ? `${below}/${path}` : path,
    loadComponent,
    canDeactivate: [canLeaveGuard],
  }));

/**
 * The routes of an activity that is a list, and of its items: in every tab, inside a course that is this one activity, and
 * without their list for those who come by a link.
 */
export function provideItemRoutes(
  getPageName: () => string,
  getListRoute: () => Route & { path: string },
  items: ActivityPages,
  linkPath = Object.keys(items)[0],
): Provider[] {
  const [first] = Object.values(items);
  const routes = pageRoutes(items);

  return [
    provideMainMenuTabRoutes(() => [
      ...pageRoutes({ [linkPath]: first }, getPageName()).map((route) => ({
        ...route,
        data: { isAlone: true },
      })),
      ...listRoutes(getListRoute(), routes),
    ]),
    provideCourseContentsRoutes(() => itemsBesideList(pageRoutes(items, getPageName()))),
    providePagesOnCourses(() => itemsOnTopOfList(pageRoutes(items, getPageName()), inCourse)),
  ];
}
