import type { Provider } from '@angular/core';
import type { Route } from '@angular/router';

import { backToCourse } from '@/services/course/back-to-course';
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
import { type CoreWayBack, countSegments } from '@/services/navigation/way-back';

const inCourse = `${CORE_COURSE_INDEX_PAGE_NAME}/${CORE_COURSE_CONTENTS_PAGE_NAME}`;

/**
 * The routes of an activity that is a list, and of its items: in every tab, inside a course that is this one activity, and
 * without their list for those who come by a link.
 */
export function provideItemRoutes(
  pageName: string,
  list: Route & { path: string },
  items: FeaturePages,
  linkPath = Object.keys(items).at(-1)!,
): Provider[] {
  const item = Object.values(items).at(-1)!;
  const routes = pageRoutes(items).map((route) => ({
    ...route,
    loadComponent: () => {
      // Saving leads there, also without a connection.
      Promise.resolve(item()).catch(() => undefined);

      return route.loadComponent!();
    },
  }));
  const inContents = routes.map((route) => ({
    ...route,
    path: `${pageName}/${route.path}`,
    data: { stepsToItems: countSegments(route.path!) },
  }));
  const backToList: CoreWayBack = ({ courseId, cmId }) =>
    courseId && cmId
      ? `${'../'.repeat(countSegments(linkPath))}${courseId}/${cmId}`
      : backToCourse({ courseId });

  return [
    provideMainMenuTabRoutes(() => [
      ...pageRoutes({ [`${pageName}/${linkPath}`]: item }).map((route) => ({
        ...route,
        data: { isAlone: true, backTo: backToList },
      })),
      ...listRoutes(list, routes),
    ]),
    provideCourseContentsRoutes(() => itemsBesideList(inContents)),
    providePagesOnCourses(() => itemsOnTopOfList(inContents, inCourse)),
  ];
}
