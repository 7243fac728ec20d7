import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
} from '@/services/delegates/links/link-handler';
import type { CoreSettingsHandler } from '@/services/delegates/settings-delegate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';

const FEATURE = 'CoreMainMenuDelegate_AddonNotifications';

/** The entry in the preferences of the account. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsSettingsHandlerService implements CoreSettingsHandler {
  static readonly PAGE_NAME = 'notifications';

  readonly name = 'AddonNotifications';
  readonly priority = 500;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getDisplayData() {
    return {
      icon: 'fas-bell',
      title: 'addon.notifications.notifications',
      page: AddonNotificationsSettingsHandlerService.PAGE_NAME,
      class: 'addon-notifications-settings-handler',
    };
  }
}

export const AddonNotificationsSettingsHandler = makeSingleton(
  AddonNotificationsSettingsHandlerService,
);

/** Links to all notifications. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'AddonNotificationsLinkHandler';
  pattern = /\/message\/output\/popup\/notifications\.php/;
  override featureName = FEATURE;

  getActions(): CoreContentLinksActionData[] {
    return [
      {
        action: (siteId) =>
          CoreNavigator.navigateToSitePath('notifications', { siteId, preferCurrentTab: false }),
      },
    ];
  }
}

export const AddonNotificationsLinkHandler = makeSingleton(AddonNotificationsLinkHandlerService);

/** Links to one's own preferences. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsPreferencesLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'AddonNotificationsPreferencesLinkHandler';
  pattern = /\/message\/notificationpreferences\.php/;
  override featureName = FEATURE;
  override checkAllUsers = true;

  override async isEnabled(
    siteId: string,
    _url: string,
    { userid }: Record<string, string>,
  ): Promise<boolean> {
    return !userid || Number(userid) === (await CoreSites.getSite(siteId)).getUserId();
  }

  getActions(): CoreContentLinksActionData[] {
    const path = `preferences/${AddonNotificationsSettingsHandlerService.PAGE_NAME}`;

    return [{ action: (siteId) => CoreNavigator.navigateToSitePath(path, { siteId }) }];
  }
}

export const AddonNotificationsPreferencesLinkHandler = makeSingleton(
  AddonNotificationsPreferencesLinkHandlerService,
);
