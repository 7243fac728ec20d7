import { LocationStrategy } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  EnvironmentProviders,
  inject,
  makeEnvironmentProviders,
  provideAppInitializer,
} from '@angular/core';
import {
  provideRouter,
  RedirectCommand,
  Router,
  RouteReuseStrategy,
  withNavigationErrorHandler,
  withRouterConfig,
} from '@angular/router';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { NavController } from '@ionic/angular/nav-controller';

import { CoreContentLinksHelperProvider } from '@/services/delegates/links/links-helper';
import { CoreAccountPagesProvider, CoreLinkFollowerProvider } from '@/services/sites/screens';
import { isNoSuchRoute } from './framework';
import { CoreLayoutChanges } from './layout-changes';
import { CoreMainMenuRedirect } from './main-menu-redirect';
import { CoreNavController } from './nav-controller';
import { CoreNavigatorService } from './navigator';
import { CoreLocationStrategy } from './own-history';
import { LEAVING_PATH } from './paths';
import { CoreUnsavedInput } from './unsaved-input';

@Component({
  selector: 'page-core-leaving',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
class CoreLeavingPage {}

/** The router, with all that `CoreNavigator` needs. Features add their routes with `CoreAppRootRoutesModule`. */
export function provideCoreNavigation(): EnvironmentProviders {
  return makeEnvironmentProviders([
    provideRouter(
      [{ path: LEAVING_PATH.slice(1), component: CoreLeavingPage }],
      withRouterConfig({
        // Else a refused "back" leaves the browser's history in disorder.
        canceledNavigationResolution: 'computed',
        paramsInheritanceStrategy: 'always',
      }),
      withNavigationErrorHandler(({ error }) => {
        const router = inject(Router);
        // Somebody followed a bad address to the app. A route for all paths would hide from the navigator which tabs
        // have a page.
        return isNoSuchRoute(error) && !router.navigated
          ? new RedirectCommand(router.parseUrl('/'))
          : undefined;
      }),
    ),
    { provide: LocationStrategy, useClass: CoreLocationStrategy },
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    { provide: NavController, useExisting: CoreNavController },
    { provide: CoreAccountPagesProvider, useExisting: CoreNavigatorService },
    { provide: CoreLinkFollowerProvider, useExisting: CoreContentLinksHelperProvider },
    provideAppInitializer(() => {
      inject(CoreNavigatorService);
      inject(CoreMainMenuRedirect);
      inject(CoreLayoutChanges);
      inject(CoreUnsavedInput);
    }),
  ]);
}
