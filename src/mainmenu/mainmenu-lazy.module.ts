import { Injector, NgModule } from '@angular/core';
import { ROUTES, type Routes } from '@angular/router';

import { composeTabRoutes } from '@/services/navigation/route-registries';
import { CoreMainMenuPage } from './mainmenu-page';

/** One tab, in which the pages of all features open. */
function buildRoutes(injector: Injector): Routes {
  return [
    { path: '', pathMatch: 'full', redirectTo: 'home' },
    {
      path: 'home',
      children: composeTabRoutes(injector, {
        component: CoreMainMenuPage,
        data: { mainMenuTabRoot: 'home' },
      }),
    },
  ];
}

@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class CoreMainMenuLazyModule {}
