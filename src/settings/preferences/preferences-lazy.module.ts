import { Injector, NgModule } from '@angular/core';
import { ROUTES, type Routes } from '@angular/router';

import { CoreScreen } from '@/platform/screen';
import { screenConditionalRoutes } from '@/services/navigation/route-helpers';
import { collectSitePreferencesRoutes } from '@/services/navigation/route-registries';
import { CoreSitePreferencesPage } from './preferences-page';

function buildRoutes(injector: Injector): Routes {
  const pages = collectSitePreferencesRoutes(injector);
  const list = { path: '', component: CoreSitePreferencesPage };

  return [
    ...screenConditionalRoutes(
      [{ ...list, pathMatch: 'full' }, ...pages],
      () => CoreScreen.isMobile,
    ),
    ...screenConditionalRoutes([{ ...list, children: pages }], () => CoreScreen.isTablet),
  ];
}

@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class CoreettingsSiteLazyModule {}
