import { Injector, NgModule } from '@angular/core';
import { ROUTES, type Routes } from '@angular/router';

import { listRoutes } from '@/services/navigation/route-helpers';
import { composeTabRoutes } from '@/services/navigation/route-registries';
import { CORE_TAG_PAGE_NAME } from './tag';

const index = {
  path: 'index',
  data: { backTo: '../search' },
  loadComponent: () => import('./index/index-page').then((m) => m.CoreTagIndexPage),
};
const area = {
  path: 'index-area',
  loadComponent: () => import('./index/area-page').then((m) => m.CoreTagIndexAreaPage),
};

function buildRoutes(injector: Injector): Routes {
  return [
    ...listRoutes(index, [area]),
    {
      path: 'search',
      data: { mainMenuTabRoot: CORE_TAG_PAGE_NAME },
      loadComponent: () => import('./search/search-page').then((m) => m.CoreTagSearchPage),
    },
    { ...area, data: { backTo: '../search' } },
    ...composeTabRoutes(injector, { pathMatch: 'full', redirectTo: 'search' }),
  ];
}

/** All pages on tags, below the path "tag". */
@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class CoreTagLazyModule {}
