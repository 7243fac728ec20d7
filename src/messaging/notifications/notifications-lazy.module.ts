import { Injector, NgModule } from '@angular/core';
import { ROUTES, type Routes } from '@angular/router';

import { listRoutes } from '@/services/navigation/route-helpers';
import { composeTabRoutes } from '@/services/navigation/route-registries';
import { AddonNotificationsListPage } from './list/list-page';
import { AddonNotificationsMainMenuHandlerService } from './main-menu-handler';
import { AddonNotificationsNotificationPage } from './notification/notification-page';

function buildRoutes(injector: Injector): Routes {
  const list = {
    path: 'list',
    component: AddonNotificationsListPage,
    data: { mainMenuTabRoot: AddonNotificationsMainMenuHandlerService.PAGE_NAME },
  };
  const item = { path: ':id', component: AddonNotificationsNotificationPage };

  return [
    ...listRoutes(list, [item]),
    { path: 'notification', component: AddonNotificationsNotificationPage },
    ...composeTabRoutes(injector, { pathMatch: 'full', redirectTo: 'list' }),
  ];
}

@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class AddonNotificationsLazyModule {}
