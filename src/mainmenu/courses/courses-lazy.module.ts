/*
 * Maps the paths of the course pages to code that is loaded when a path is first visited. The
 * routes come from a factory because the tab routes at the end need the injector.
 */
import { Injector, NgModule } from '@angular/core';
import { type Params, ROUTES, type Routes } from '@angular/router';

import { CoreCoursesHelper } from '@/services/course/courses-helper';
import { composeTabRoutes } from '@/services/navigation/route-registries';

function buildRoutes(injector: Injector): Routes {
  return [
    {
      path: 'my',
      data: { mainMenuTabRoot: 'courses' },
      loadChildren: () => CoreCoursesHelper.getMyRouteModule(),
    },
    { path: 'categories', pathMatch: 'full', redirectTo: 'categories/root' },
    {
      path: 'categories/:id',
      data: { backTo: ({ id }: Params) => (id === 'root' ? undefined : '../root') },
      // The plain path "categories" redirects to the id "root", the one id for which backTo gives
      // nothing; from "categories/7" it leads to "../root".
      loadComponent: () => import('./categories-page').then((m) => m.CoreCoursesCategoriesPage),
    },
    {
      path: 'list',
      loadComponent: () => import('./list-page').then((m) => m.CoreCoursesListPage),
    },
    ...composeTabRoutes(injector, { pathMatch: 'full', redirectTo: 'my' }),
  ];
}

/** All pages with lists of courses, below the path "courses". */
@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class CoreCoursesLazyModule {}
