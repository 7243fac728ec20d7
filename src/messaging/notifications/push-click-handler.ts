import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreContentLinksHelper } from '@/services/delegates/links/links-helper';
import {
  type CorePushNotificationsClickHandler,
  CorePushNotificationsDelegate,
  type CorePushNotificationsNotificationData,
} from '@/services/delegates/push-notifications-delegate';
import { CoreContentViewer } from '@/services/dialogs/content-viewer';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { AddonNotificationsMainMenuHandlerService } from './main-menu-handler';

/** Opens what a pushed notification is about, unless a feature does it that knows better. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsPushClickHandlerService implements CorePushNotificationsClickHandler {
  readonly name = 'AddonNotificationsPushClickHandler';
  readonly priority = 0;
  readonly featureName = 'CoreMainMenuDelegate_AddonNotifications';

  /** Part of the start: what was tapped has been read, whoever opens it. */
  initialize(): void {
    CorePushNotificationsDelegate.on('click').subscribe(async (notification) => {
      if (CoreUtils.isTrueOrOne(notification.notif)) {
        const { AddonNotificationsHelper } = await import('./services/notifications-helper');
        await CoreUtils.ignoreErrors(AddonNotificationsHelper.markNotificationAsRead(notification));
      }
    });
  }

  handles({ notif, tavrekcomponent }: CorePushNotificationsNotificationData): boolean {
    return !tavrekcomponent || CoreUtils.isTrueOrOne(notif);
  }

  async handleClick(notification: CorePushNotificationsNotificationData): Promise<void> {
    const { site: siteId, title = '', contexturl, customdata } = notification;
    const { extendedtext, appurl, appurlopenin } = customdata ?? {};
    if (extendedtext) {
      await CoreContentViewer.viewText(title, String(extendedtext), {
        displayCopyButton: true,
        modalOptions: { cssClass: 'core-modal-fullscreen' },
      });
      return;
    }

    const isPage = typeof appurl === 'string' && CoreUrl.isHttpURL(appurl);
    if (isPage && appurlopenin === 'inapp') {
      await CoreUtils.openInApp(appurl);
      return;
    }
    if (isPage && appurlopenin === 'browser') {
      await CoreUtils.openInBrowser(appurl);
      return;
    }
    // A site has no say in what other accounts on this device open.
    const site = await CoreSites.getSite(siteId);
    const openLink = (url: string, openBrowserRoot: boolean) =>
      site.containsUrl(url) &&
      CoreContentLinksHelper.handleLink(url, undefined, false, openBrowserRoot, siteId);
    if (
      (isPage && (await openLink(appurl, true))) ||
      (contexturl && (await openLink(contexturl, false)))
    ) {
      return;
    }

    const { AddonNotifications } = await import('./services/notifications');
    await CoreUtils.ignoreErrors(AddonNotifications.invalidateNotificationsList(siteId));
    const list = `${AddonNotificationsMainMenuHandlerService.PAGE_NAME}/list`;
    await CoreNavigator.navigateToSitePath(list, {
      siteId,
      preferCurrentTab: false,
      nextNavigation: { path: '../notification', options: { params: { notification } } },
    });
  }
}

export const AddonNotificationsPushClickHandler = makeSingleton(
  AddonNotificationsPushClickHandlerService,
);
