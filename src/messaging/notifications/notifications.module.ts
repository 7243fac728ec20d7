import { NgModule, provideAppInitializer } from '@angular/core';

import { providePeriodicWork } from '@/services/delegates/cron/provide-periodic-work';
import { provideLink } from '@/services/delegates/link';
import { CoreMainMenuDelegate } from '@/services/delegates/main-menu-delegate';
import { provideMenuPageRoutes } from '@/services/delegates/menu-page';
import { CorePushNotificationsDelegate } from '@/services/delegates/push-notifications-delegate';
import { provideSettingsPage } from '@/services/delegates/settings-page';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { notificationsCronHandler, notificationsSyncCronHandler } from './cron-handlers';
import {
  AddonNotificationsMainMenuHandler,
  AddonNotificationsMainMenuHandlerService,
} from './main-menu-handler';

const PAGE = AddonNotificationsMainMenuHandlerService.PAGE_NAME;
const FEATURE = 'CoreMainMenuDelegate_AddonNotifications';

@NgModule({
  providers: [
    provideMenuPageRoutes({
      page: PAGE,
      routes: () =>
        import('./notifications-lazy.module').then((m) => m.AddonNotificationsLazyModule),
    }),
    providePeriodicWork(notificationsCronHandler),
    providePeriodicWork(notificationsSyncCronHandler),
    provideSettingsPage({
      name: 'AddonNotifications',
      page: PAGE,
      icon: 'fas-bell',
      title: 'addon.notifications.notifications',
      priority: 500,
      class: 'addon-notifications-settings-handler',
      routes: () =>
        import('./settings/settings-lazy.module').then(
          (m) => m.AddonNotificationsSettingsLazyModule,
        ),
    }),
    provideLink({
      name: 'AddonNotificationsLinkHandler',
      pattern: /\/message\/output\/popup\/notifications\.php/,
      feature: FEATURE,
      open: ({ show }) => show(PAGE, {}, { preferCurrentTab: false }),
    }),
    provideLink({
      name: 'AddonNotificationsPreferencesLinkHandler',
      pattern: /\/message\/notificationpreferences\.php/,
      feature: FEATURE,
      checkAllUsers: true,
      // One's own preferences.
      isEnabled: async ({ params: { userid }, siteId }) =>
        !userid || Number(userid) === (await CoreSites.getSite(siteId)).getUserId(),
      open: ({ show }) => show(`preferences/${PAGE}`),
    }),
    provideAppInitializer(() => {
      CoreMainMenuDelegate.registerHandler(AddonNotificationsMainMenuHandler);
      AddonNotificationsMainMenuHandler.initialize();
      // Features that know better come first.
      CorePushNotificationsDelegate.registerClickHandler({
        name: 'AddonNotificationsPushClickHandler',
        priority: 0,
        featureName: FEATURE,
        handles: ({ notif, tavrekcomponent }) => !tavrekcomponent || CoreUtils.isTrueOrOne(notif),
        handleClick: async (notification) =>
          (await import('./open-notification')).openNotification(notification),
      });
      // What was tapped has been read, whoever opens it.
      CorePushNotificationsDelegate.on('click').subscribe(async (notification) => {
        if (CoreUtils.isTrueOrOne(notification.notif)) {
          const { AddonNotificationsHelper } = await import('./services/notifications-helper');
          await CoreUtils.ignoreErrors(
            AddonNotificationsHelper.markNotificationAsRead(notification),
          );
        }
      });
    }),
  ],
})
export class AddonNotificationsModule {}
