import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';

import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreMainMenuDelegate } from '@/services/delegates/main-menu-delegate';
import { CorePushNotificationsDelegate } from '@/services/delegates/push-notifications-delegate';
import { CoreSettingsDelegate } from '@/services/delegates/settings-delegate';
import {
  CoreMainMenuChildRoutesModule,
  CoreMainMenuTabRoutesModule,
  CoreSitePreferencesRoutesModule,
} from '@/services/navigation/route-registries';
import { notificationsCronHandler, notificationsSyncCronHandler } from './cron-handlers';
import {
  AddonNotificationsMainMenuHandler,
  AddonNotificationsMainMenuHandlerService,
} from './main-menu-handler';
import { AddonNotificationsPushClickHandler } from './push-click-handler';
import {
  AddonNotificationsLinkHandler,
  AddonNotificationsPreferencesLinkHandler,
  AddonNotificationsSettingsHandler,
  AddonNotificationsSettingsHandlerService,
} from './ways-in';

const routes: Routes = [
  {
    path: AddonNotificationsMainMenuHandlerService.PAGE_NAME,
    loadChildren: () =>
      import('./notifications-lazy.module').then((m) => m.AddonNotificationsLazyModule),
  },
];
const preferencesRoutes: Routes = [
  {
    path: AddonNotificationsSettingsHandlerService.PAGE_NAME,
    loadChildren: () =>
      import('./settings/settings-lazy.module').then((m) => m.AddonNotificationsSettingsLazyModule),
  },
];

@NgModule({
  imports: [
    CoreMainMenuChildRoutesModule.forChild({ children: routes }),
    CoreMainMenuTabRoutesModule.forChild(routes),
    CoreSitePreferencesRoutesModule.forChild(preferencesRoutes),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreMainMenuDelegate.registerHandler(AddonNotificationsMainMenuHandler);
      CoreCronDelegate.register(notificationsCronHandler);
      CoreCronDelegate.register(notificationsSyncCronHandler);
      CorePushNotificationsDelegate.registerClickHandler(AddonNotificationsPushClickHandler);
      CoreSettingsDelegate.registerHandler(AddonNotificationsSettingsHandler);
      CoreContentLinksDelegate.registerHandler(AddonNotificationsLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonNotificationsPreferencesLinkHandler);
      AddonNotificationsMainMenuHandler.initialize();
      AddonNotificationsPushClickHandler.initialize();
    }),
  ],
})
export class AddonNotificationsModule {}
