import {
  ChangeDetectionStrategy,
  Component,
  importProvidersFrom,
  inject,
  Injector,
  provideEnvironmentInitializer,
  provideZoneChangeDetection,
} from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { IonApp, IonRouterOutlet, provideIonicAngular } from '@ionic/angular';
import { provideTranslateService } from '@ngx-translate/core';

import { setSingletonsInjector } from '@/platform/singleton';
import { CoreNavigator } from '@/services/navigation/navigator';
import { provideCoreNavigation } from '@/services/navigation/provide-navigation';
import { CoreAppRootRoutesModule } from '@/services/navigation/root-routes';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import { CoreSites, CoreSitesProvider } from '@/services/sites/sites';
import { routes, tabRoutes } from './routes';
import { SampleSites } from './sites';

/** A small app with plain pages, on which the tests of e2e/routing.spec.ts try the navigator. */
@Component({
  selector: 'app-root',
  template: '<ion-app><ion-router-outlet /></ion-app>',
  imports: [IonApp, IonRouterOutlet],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class RoutingApp {}

// For the tests.
Object.assign(window, {
  CoreNavigator,
  CoreSites,
});

bootstrapApplication(RoutingApp, {
  providers: [
    provideEnvironmentInitializer(() => setSingletonsInjector(inject(Injector))),
    provideZoneChangeDetection(),
    provideIonicAngular({ mode: 'md' }),
    provideTranslateService(),
    provideCoreNavigation(),
    { provide: CoreSitesProvider, useExisting: SampleSites },
    importProvidersFrom(
      CoreAppRootRoutesModule.forChild(routes),
      CoreMainMenuTabRoutesModule.forChild(tabRoutes),
    ),
  ],
}).catch((error: unknown) => console.error(error));
