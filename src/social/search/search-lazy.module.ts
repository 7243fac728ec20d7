import { Injector, NgModule } from '@angular/core';
import { ROUTES, type Routes } from '@angular/router';

import { composeTabRoutes } from '@/services/navigation/route-registries';
import { CORE_SEARCH_PAGE_NAME } from './global-search';

const buildRoutes = (injector: Injector): Routes =>
  composeTabRoutes(injector, {
    data: { mainMenuTabRoot: CORE_SEARCH_PAGE_NAME },
    loadComponent: () =>
      import('./page/global-search-page').then((m) => m.CoreSearchGlobalSearchPage),
  });

@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class CoreSearchLazyModule {}
