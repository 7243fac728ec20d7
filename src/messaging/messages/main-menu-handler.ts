import { Injectable } from '@angular/core';

import { CoreMainMenu, CoreMainMenuProvider } from '@/mainmenu/main-menu';
import { makeSingleton } from '@/platform/singleton';
import type { CoreCronHandler } from '@/services/delegates/cron/cron-delegate';
import type {
  CoreMainMenuDisplayData,
  CoreMainMenuHandler,
} from '@/services/delegates/main-menu-delegate';
import { CorePushNotificationsDelegate } from '@/services/delegates/push-notifications-delegate';
import { CorePushNotifications } from '@/services/device/push-notifications';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import type { AddonMessagesFollower } from './services/changes';
import {
  type AddonMessagesUnreadCounts,
  CONTACT_REQUESTS_COUNT_EVENT,
  UNREAD_CONVERSATION_COUNTS_EVENT,
} from './services/events';

/** Names the badge, whatever a build makes of the class. */
const HANDLER_NAME = 'AddonMessagesMainMenuHandlerService';
const REFRESH_INTERVAL = 300_000;
/** Milliseconds after which the site is asked for changes while no screen of messages is open. */
const LOOK_INTERVAL = 60_000;

/** The tab of the messages, with the number of unread conversations and requests. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesMainMenuHandlerService implements CoreMainMenuHandler, CoreCronHandler {
  static readonly PAGE_NAME = 'messages';

  readonly name = 'AddonMessages';
  readonly priority = 700;

  private readonly data: CoreMainMenuDisplayData = {
    icon: 'fas-comments',
    title: 'addon.messages.messages',
    page: AddonMessagesMainMenuHandlerService.PAGE_NAME,
    class: 'addon-messages-handler',
    showBadge: true,
    badge: '',
    badgeA11yText: 'addon.messages.unreadconversations',
    loading: true,
  };
  private counts = noCounts();
  private follower?: AddonMessagesFollower;

  constructor() {
    CoreEvents.on(UNREAD_CONVERSATION_COUNTS_EVENT, ({ siteId, ...counts }) => {
      if (CoreSites.isCurrentSite(siteId)) {
        this.counts.unread = sumOf(counts);
        this.counts.orMore = counts.orMore;
        this.updateBadge(siteId);
      }
    });
    CoreEvents.on(CONTACT_REQUESTS_COUNT_EVENT, ({ count, siteId }) => {
      if (CoreSites.isCurrentSite(siteId)) {
        this.counts.requests = count;
        this.updateBadge(siteId);
      }
    });
    CoreEvents.on(CoreEvents.LOGOUT, () => {
      this.follower?.stop();
      this.follower = undefined;
      this.counts = noCounts();
      Object.assign(this.data, { badge: '', loading: true });
    });
    CorePushNotificationsDelegate.on('receive').subscribe(({ notif, name, site }) => {
      const isOurs = CoreUtils.isFalseOrZero(notif) || name === 'messagecontactrequests';
      if (isOurs) {
        void CoreUtils.ignoreErrors(this.refreshBadge(site));
      }
    });
    CorePushNotificationsDelegate.registerCounterHandler(HANDLER_NAME);
  }

  async isEnabled(): Promise<boolean> {
    return CoreSites.getRequiredCurrentSite().canUseAdvancedFeature('messaging');
  }

  getDisplayData(): CoreMainMenuDisplayData {
    if (this.data.loading && !this.follower) {
      // Nobody waits for it.
      void CoreUtils.ignoreErrors(this.watch(CoreSites.getCurrentSiteId()));
    }

    return this.data;
  }

  /**
   * Reads the counts anew, or only that of the conversations. The tab shows those of the current account; the app's icon
   * and the list of accounts show all.
   */
  async refreshBadge(siteId = CoreSites.getCurrentSiteId(), unreadOnly = false): Promise<void> {
    if (!siteId) {
      return;
    }
    const { AddonMessages } = await import('./services/messages');
    const site = await CoreSites.getSite(siteId);
    const readRequests = !unreadOnly && AddonMessages.isGroupMessagingEnabled(site);
    const [unread, requests] = await Promise.allSettled([
      AddonMessages.refreshUnreadConversationCounts(siteId),
      readRequests ? AddonMessages.refreshContactRequestsCount(siteId) : undefined,
    ]);
    if (!CoreSites.isCurrentSite(siteId)) {
      if (unread.status === 'fulfilled' && requests.status === 'fulfilled') {
        const total = sumOf(unread.value) + (requests.value ?? 0);
        await CorePushNotifications.updateAddonCounter(HANDLER_NAME, total, siteId);
      }
      return;
    }
    if (unread.status === 'rejected') {
      this.counts.unread = 0;
      this.counts.orMore = false;
    }
    if (requests.status === 'rejected') {
      this.counts.requests = 0;
    }
    this.updateBadge(siteId);
    this.data.loading = false;
  }

  updateBadge(siteId: string): void {
    const total = this.counts.unread + this.counts.requests;
    this.data.badge = total ? `${total}${this.counts.orMore ? '+' : ''}` : '';
    if (total !== this.counts.lastTotal) {
      this.counts.lastTotal = total;
      void CorePushNotifications.updateAddonCounter(HANDLER_NAME, total, siteId);
      const change = { handler: HANDLER_NAME, value: total };
      CoreEvents.trigger(CoreMainMenuProvider.MAIN_MENU_HANDLER_BADGE_UPDATED, change, siteId);
    }
  }

  // The periodic work, for devices that get no pushes.

  async execute(siteId: string): Promise<void> {
    const site = CoreSites.getCurrentSite();
    const isOn =
      !site?.isFeatureDisabled('CoreMainMenuDelegate_AddonMessages') &&
      site?.canUseAdvancedFeature('messaging');
    if (isOn && CoreSites.isCurrentSite(siteId)) {
      await this.refreshBadge(siteId);
    }
  }

  getInterval(): number {
    return REFRESH_INTERVAL;
  }

  isSync(): boolean {
    return false;
  }

  canManualSync(): boolean {
    return true;
  }

  /** Counts now, and whenever something changes while the account is in use. */
  private async watch(siteId: string): Promise<void> {
    await CoreMainMenu.firstPage;
    void CoreUtils.ignoreErrors(this.refreshBadge(siteId));
    const { AddonMessagesFollower } = await import('./services/changes');
    if (CoreSites.isCurrentSite(siteId)) {
      this.follower?.stop();
      this.follower = new AddonMessagesFollower(siteId, LOOK_INTERVAL, () =>
        this.refreshBadge(siteId),
      );
      void this.follower.start();
    }
  }
}

export const AddonMessagesMainMenuHandler = makeSingleton(AddonMessagesMainMenuHandlerService);

/** What the tab counts, anew for each account. */
const noCounts = (): { unread: number; requests: number; orMore: boolean; lastTotal?: number } => ({
  unread: 0,
  requests: 0,
  orMore: false,
});

const sumOf = ({ favourites, individual, group, self }: AddonMessagesUnreadCounts) =>
  favourites + individual + group + self;
