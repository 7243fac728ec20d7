import { NgModule, provideAppInitializer } from '@angular/core';

import { provideLink } from '@/services/delegates/link';
import { CoreMainMenuHomeDelegate } from '@/services/delegates/main-menu-delegate';
import { CoreMainMenuHomeRoutesModule } from '@/services/navigation/route-registries';
import { CoreMainMenuHomeHandlerService } from '../home/home-handler';
import { CoreDashboardHomeHandler, CoreDashboardHomeHandlerService } from './dashboard-handler';

const PAGE = CoreDashboardHomeHandlerService.PAGE_NAME;

@NgModule({
  imports: [
    CoreMainMenuHomeRoutesModule.forChild({
      children: [
        {
          path: PAGE,
          loadComponent: () => import('./dashboard-page').then((m) => m.CoreCoursesDashboardPage),
        },
      ],
    }),
  ],
  providers: [
    provideAppInitializer(() => CoreMainMenuHomeDelegate.registerHandler(CoreDashboardHomeHandler)),
    provideLink({
      name: 'CoreDashboardLinkHandler',
      pattern: /\/my(\/|\/index\.php)?([?#]|$)/,
      feature: 'CoreMainMenuDelegate_CoreCoursesDashboard',
      open: ({ show }) =>
        show(
          `${CoreMainMenuHomeHandlerService.PAGE_NAME}/${PAGE}`,
          {},
          { preferCurrentTab: false },
        ),
    }),
  ],
})
export class CoreCoursesDashboardModule {}
