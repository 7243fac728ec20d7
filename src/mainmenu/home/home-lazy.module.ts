import { Injector, NgModule } from '@angular/core';
import { type ActivatedRouteSnapshot, ROUTES, type Routes, type UrlTree } from '@angular/router';

import { CoreSitePluginsState } from '@/services/delegates/site-plugins';
import { CoreNavigator } from '@/services/navigation/navigator';
import { collectHomeRoutes, composeTabRoutes } from '@/services/navigation/route-registries';
import { CoreMainMenuHomeHandler, CoreMainMenuHomeHandlerService } from './home-handler';
import { CoreMainMenuHomePage, HOME_PATH } from './home-page';

function buildRoutes(injector: Injector): Routes {
  const { children, siblings } = collectHomeRoutes(injector);
  const tabRoutes = composeTabRoutes(injector, {
    component: CoreMainMenuHomePage,
    data: { mainMenuTabRoot: CoreMainMenuHomeHandlerService.PAGE_NAME },
    children: children.map((route) => ({ ...route, canActivate: [offeredTabGuard] })),
  });

  return [...tabRoutes, ...siblings];
}

/** Leads on to the other tabs when the site has switched this one off: people may come by an older address. */
async function offeredTabGuard({ url }: ActivatedRouteSnapshot): Promise<boolean | UrlTree> {
  const wanted = url.map(({ path }) => path).join('/');
  const isOffered = async () =>
    (await CoreMainMenuHomeHandler.getHomeTabs()).some(({ page }) => page === wanted);

  return (
    (await isOffered()) ||
    (await CoreSitePluginsState.whenStarted().then(isOffered)) ||
    CoreNavigator.redirectTo(HOME_PATH)
  );
}

@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class CoreMainMenuHomeLazyModule {}
