import { Injector, NgModule } from '@angular/core';
import { ROUTES, type Routes } from '@angular/router';

import { collectHomeRoutes, composeTabRoutes } from '@/services/navigation/route-registries';
import { CoreMainMenuHomeHandlerService } from './home-handler';
import { CoreMainMenuHomePage } from './home-page';

function buildRoutes(injector: Injector): Routes {
  const { children, siblings } = collectHomeRoutes(injector);
  const tabRoutes = composeTabRoutes(injector, {
    component: CoreMainMenuHomePage,
    data: { mainMenuTabRoot: CoreMainMenuHomeHandlerService.PAGE_NAME },
    children,
  });

  return [...tabRoutes, ...siblings];
}

@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class CoreMainMenuHomeLazyModule {}
