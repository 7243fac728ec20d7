/*
 * Makes the routes of the site preferences: the page itself at the empty path, combined with those
 * collected from the registry.
 */
import { Injector, NgModule } from '@angular/core';
import { ROUTES, type Routes } from '@angular/router';

import { listRoutes } from '@/services/navigation/route-helpers';
import { collectSitePreferencesRoutes } from '@/services/navigation/route-registries';
import { CoreSitePreferencesPage } from './preferences-page';

const buildRoutes = (injector: Injector): Routes =>
  listRoutes(
    { path: '', component: CoreSitePreferencesPage },
    collectSitePreferencesRoutes(injector),
  );

/**
 * A factory builds the routes because collecting them needs the injector.
 */
@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class CoreettingsSiteLazyModule {}
