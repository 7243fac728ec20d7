import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { AddonMessageOutputDelegate } from '@/services/delegates/message-output-delegate';
import type { CorePushNotificationsNotificationData } from '@/services/delegates/push-notifications-delegate';
import { CorePushNotifications } from '@/services/device/push-notifications';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';
import type {
  AddonNotificationsPreferenceComponent,
  AddonNotificationsPreferenceNotification,
  AddonNotificationsPreferenceProcessor,
  AddonNotificationsProcessor,
  AddonNotificationsSitePreferences,
} from '../notifications.contract';
import { READ_CHANGED_EVENT } from './events';
import { AddonNotifications, type AddonNotificationsNotification } from './notifications';

export interface AddonNotificationsPreferenceKind extends AddonNotificationsPreferenceNotification {
  processorsByName: Record<string, AddonNotificationsPreferenceProcessor>;
}

export interface AddonNotificationsPreferences extends AddonNotificationsSitePreferences {
  /** `supported`: the app has a page for the settings of its own that a processor has. */
  processors: (AddonNotificationsProcessor & { supported: boolean })[];
  components: { displayname: string; notifications: AddonNotificationsPreferenceKind[] }[];
}

/** What the screens of notifications share. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsHelperProvider {
  /** For site plug-ins that change what notifications say. */
  formatNotificationText(text: string): string {
    return text;
  }

  /** Adds what the preferences' screen asks for again and again. */
  formatPreferences(preferences: AddonNotificationsSitePreferences): AddonNotificationsPreferences {
    for (const processor of preferences.processors) {
      const supported = AddonMessageOutputDelegate.hasHandler(processor.name, true);
      Object.assign(processor, { supported });
    }
    for (const kind of preferences.components.flatMap(({ notifications }) => notifications)) {
      const entries = kind.processors.map((processor) => [processor.name, processor]);
      Object.assign(kind, { processorsByName: Object.fromEntries(entries) });
    }

    return preferences as AddonNotificationsPreferences;
  }

  /** The components with the kinds of notifications that a processor can bring. */
  getProcessorComponents<Kind extends AddonNotificationsPreferenceKind>(
    name: string,
    components: (Omit<AddonNotificationsPreferenceComponent, 'notifications'> & {
      notifications: Kind[];
    })[],
  ): { displayname: string; notifications: Kind[] }[] {
    return components
      .map(({ displayname, notifications }) => ({
        displayname,
        notifications: notifications.filter((kind) => kind.processorsByName[name]),
      }))
      .filter(({ notifications }) => notifications.length);
  }

  /** Marks a notification as read, or one that was pushed. Answers false when there is nothing to mark. */
  async markNotificationAsRead(
    notification: AddonNotificationsNotification | CorePushNotificationsNotificationData,
    siteId?: string,
  ): Promise<boolean> {
    const record = 'read' in notification ? notification : undefined;
    const push = notification as Partial<CorePushNotificationsNotificationData>;
    const id = Number(push.savedmessageid) || Number(notification.id);
    if (record?.read || (record && record.timeread > 0) || !id) {
      return false;
    }

    const site = push.site ?? siteId ?? CoreSites.getCurrentSiteId();
    const time = CoreTimeUtils.timestamp();
    if (record) {
      // Nobody waits for a slow site to see that.
      Object.assign(record, { read: true, timeread: time });
    }
    await CoreUtils.ignoreErrors(AddonNotifications.markNotificationRead(id, site));
    await CoreUtils.ignoreErrors(AddonNotifications.invalidateNotificationsList(site));
    CoreEvents.trigger(READ_CHANGED_EVENT, { id, time }, site);
    const isSame = (other: CorePushNotificationsNotificationData) =>
      CoreUtils.isTrueOrOne(other.notif) && Number(other.savedmessageid ?? other.id) === id;
    await CoreUtils.ignoreErrors(CorePushNotifications.closeShown(site, isSame));

    return true;
  }
}

export const AddonNotificationsHelper = makeSingleton(AddonNotificationsHelperProvider);
