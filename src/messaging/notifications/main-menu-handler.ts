import { Injectable } from '@angular/core';

import { CoreMainMenu, CoreMainMenuProvider } from '@/mainmenu/main-menu';
import { makeSingleton } from '@/platform/singleton';
import type {
  CoreMainMenuDisplayData,
  CoreMainMenuHandler,
} from '@/services/delegates/main-menu-delegate';
import { CorePushNotificationsDelegate } from '@/services/delegates/push-notifications-delegate';
import { CorePushNotifications } from '@/services/device/push-notifications';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { READ_CHANGED_EVENT, READ_CRON_EVENT } from './services/events';

/** Names the badge, whatever a build makes of the class. */
const HANDLER_NAME = 'AddonNotificationsMainMenuHandlerService';

/** The tab of the notifications, with the number of unread ones. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsMainMenuHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = 'notifications';

  readonly name = 'AddonNotifications';
  readonly priority = 600;

  private readonly data: CoreMainMenuDisplayData = {
    icon: 'fas-bell',
    title: 'addon.notifications.notifications',
    page: AddonNotificationsMainMenuHandlerService.PAGE_NAME,
    class: 'addon-notifications-handler',
    showBadge: true,
    badge: '',
    badgeA11yText: 'addon.notifications.unreadnotification',
    loading: true,
  };

  private readonly latest = new CoreLatest();

  /** Part of the start: counts again whenever something has changed. */
  initialize(): void {
    CoreEvents.onMultiple([READ_CHANGED_EVENT, READ_CRON_EVENT], ({ siteId }) =>
      this.updateBadge(siteId),
    );
    CoreEvents.on(CoreEvents.LOGOUT, () => Object.assign(this.data, { badge: '', loading: true }));
    CorePushNotificationsDelegate.on('receive').subscribe(({ notif, site }) => {
      if (CoreUtils.isTrueOrOne(notif)) {
        void this.updateBadge(site);
      }
    });
    CorePushNotificationsDelegate.registerCounterHandler(HANDLER_NAME);
  }

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getDisplayData(): CoreMainMenuDisplayData {
    if (this.data.loading) {
      void CoreMainMenu.firstPage.then(() => this.updateBadge());
    }

    return this.data;
  }

  /** Counts for one account. The tab shows the current one; the app's icon and the list of accounts show all. */
  private async updateBadge(siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    if (!siteId) {
      return;
    }
    const unread = await CoreUtils.ignoreErrors(
      this.latest.run(async () => {
        const { AddonNotifications } = await import('./services/notifications');

        return AddonNotifications.getUnreadNotificationsCount(undefined, siteId);
      }, siteId),
    );
    if (unread) {
      const { count, hasMore } = unread;
      await CoreUtils.ignoreErrors(
        CorePushNotifications.updateAddonCounter(HANDLER_NAME, count, siteId),
      );
      if (CoreSites.isCurrentSite(siteId)) {
        this.data.badge = count ? `${count}${hasMore ? '+' : ''}` : '';
        const change = { handler: HANDLER_NAME, value: count };
        CoreEvents.trigger(CoreMainMenuProvider.MAIN_MENU_HANDLER_BADGE_UPDATED, change, siteId);
      }
    }
    if (CoreSites.isCurrentSite(siteId)) {
      this.data.loading = false;
    }
  }
}

export const AddonNotificationsMainMenuHandler = makeSingleton(
  AddonNotificationsMainMenuHandlerService,
);
