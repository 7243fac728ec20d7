import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreMainMenuHomeDelegate } from '@/services/delegates/main-menu-delegate';
import { CoreMainMenuHomeRoutesModule } from '@/services/navigation/route-registries';
import { CoreDashboardHomeHandler, CoreDashboardHomeHandlerService } from './dashboard-handler';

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
    provideAppInitializer(() => CoreMainMenuHomeDelegate.registerHandler(CoreDashboardHomeHandler)),
  ],
})
export class CoreCoursesDashboardModule {}
