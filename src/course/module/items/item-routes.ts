import type { Provider } from '@angular/core';
import type { Route } from '@angular/router';

import {
  CORE_COURSE_CONTENTS_PAGE_NAME,
  CORE_COURSE_INDEX_PAGE_NAME,
} from '@/services/course/course';
import { type FeaturePages, pageRoutes } from '@/services/navigation/feature-pages';
import { itemsBesideList, itemsOnTopOfList, listRoutes } from '@/services/navigation/route-helpers';
import {
  provideCourseContentsRoutes,
  provideMainMenuTabRoutes,
  providePagesOnCourses,
} from '@/services/navigation/route-registries';

const inCourse = `${CORE_COURSE_INDEX_PAGE_NAME}/${CORE_COURSE_CONTENTS_PAGE_NAME}`;

/**
 * The routes of an activity that is a list, and of its items: in every tab, inside a course that is this one activity, and
 * without their list for those who come by a link.
 */
export function provideItemRoutes(
  pageName: string,
  list: Route & { path: string },
  items: FeaturePages,
  linkPath = Object.keys(items)[0],
): Provider[] {
  const item = items[linkPath] ?? Object.values(items)[0];
  const routes = pageRoutes(items);
  const inContents = routes.map((route) => ({
    ...route,
    path: `${pageName}/${route.path}`,
    data: { stepsToItems: route.path!.split('/').length },
  }));

  return [
    provideMainMenuTabRoutes(() => [
      ...pageRoutes({ [linkPath]: item }, pageName).map((route) => ({
        ...route,
        data: { isAlone: true },
      })),
      ...listRoutes(list, routes),
    ]),
    provideCourseContentsRoutes(() => itemsBesideList(inContents)),
    providePagesOnCourses(() => itemsOnTopOfList(inContents, inCourse)),
  ];
}
