import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreMainMenuHomeDelegate } from '@/services/delegates/main-menu-delegate';
import { CoreMainMenuHomeRoutesModule } from '@/services/navigation/route-registries';
import { CoreDashboardHomeHandler, CoreDashboardHomeHandlerService } from './dashboard-handler';
import { CoreDashboardLinkHandler } from './dashboard-link-handler';

@NgModule({
  imports: [
    CoreMainMenuHomeRoutesModule.forChild({
      children: [
        {
          path: CoreDashboardHomeHandlerService.PAGE_NAME,
          loadComponent: () => import('./dashboard-page').then((m) => m.CoreCoursesDashboardPage),
        },
      ],
    }),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreMainMenuHomeDelegate.registerHandler(CoreDashboardHomeHandler);
      CoreContentLinksDelegate.registerHandler(CoreDashboardLinkHandler);
    }),
  ],
})
export class CoreCoursesDashboardModule {}
