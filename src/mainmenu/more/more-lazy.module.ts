import { Injector, NgModule } from '@angular/core';
import { ROUTES, type Routes } from '@angular/router';

import { composeTabRoutes } from '@/services/navigation/route-registries';
import { CoreMainMenuProvider } from '../main-menu';
import { CoreMainMenuMorePage } from './more-page';

function buildRoutes(injector: Injector): Routes {
  return composeTabRoutes(injector, {
    component: CoreMainMenuMorePage,
    data: { mainMenuTabRoot: CoreMainMenuProvider.MORE_PAGE_NAME },
  });
}

@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class CoreMainMenuMoreLazyModule {}
