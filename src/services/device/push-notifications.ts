import { Injectable } from '@angular/core';

import { PushMessages } from '@/platform/push-messages';
import { makeSingleton } from '@/platform/singleton';
import { SystemNotifications } from '@/platform/system-notifications';
import type { CoreDatabase, CoreDbConditions } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import type { CoreDbSchema } from '@/services/db/schema';
import {
  CorePushNotificationsDelegate,
  type CorePushNotificationsNotificationData,
} from '@/services/delegates/push-notifications-delegate';
import { CoreEvents } from '@/services/events/events';

const TABLE = 'push_counters';
const SCHEMA: CoreDbSchema = {
  name: 'CorePushNotificationsProvider',
  version: 1,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'siteId', type: 'TEXT', notNull: true },
        { name: 'handler', type: 'TEXT', notNull: true },
        { name: 'count', type: 'INTEGER', notNull: true },
      ],
      primaryKeys: ['siteId', 'handler'],
    },
  ],
};

/** How many unread things each account has, and the device's registration for push messages. */
@Injectable({ providedIn: 'root' })
export class CorePushNotificationsProvider {
  /** The accounts whose people have left. What was counted for them may come late. */
  private readonly left = new Set<string>();

  constructor() {
    CoreEvents.on(CoreEvents.LOGIN, ({ siteId }) => this.left.delete(siteId));
  }

  async initializeDatabase(): Promise<void> {
    await this.database();
  }

  /** The device's registration, once a push service has given it an address. */
  getPushId(): string | undefined {
    return PushMessages.getAddress()?.id;
  }

  /** The key with which sites encrypt what they push to this device. */
  async getPublicKey(): Promise<string | undefined> {
    return PushMessages.getAddress()?.publicKey;
  }

  /** Takes back what was shown of an account's pushes, once people have read it. */
  async closeShown(
    siteId: string,
    isRead: (push: CorePushNotificationsNotificationData) => boolean,
  ): Promise<void> {
    await SystemNotifications.close((data) => {
      const push = (data as { push?: CorePushNotificationsNotificationData } | null)?.push;

      return push?.site === siteId && isRead(push);
    });
  }

  /** Remembers the unread count of one handler, such as the messages tab. */
  async updateAddonCounter(handler: string, count: number, siteId: string): Promise<void> {
    const database = await this.database();
    if (!this.left.has(siteId)) {
      await database.insertRecord(TABLE, { siteId, handler, count });
      await this.showTotal();
    }
  }

  /**
   * The sum of a site's counts, of the handlers that `CorePushNotificationsDelegate` knows. It knows none until the features
   * have loaded, as in the first list of accounts: then all counts are taken.
   */
  async getSiteCounter(siteId: string): Promise<number> {
    const handler = CorePushNotificationsDelegate.getCounterHandlers();
    const conditions: CoreDbConditions = handler.length ? { siteId, handler } : { siteId };
    const rows = await (await this.database()).getRecords<{ count: number }>(TABLE, conditions);

    return rows.reduce((total, { count }) => total + count, 0);
  }

  /** Forgets the counts of an account whose person has left the device. */
  async deleteSiteCounters(siteId: string): Promise<void> {
    this.left.add(siteId);
    await (await this.database()).deleteRecords(TABLE, { siteId });
    await this.showTotal();
  }

  /** The app's icon counts for all accounts. */
  private async showTotal(): Promise<void> {
    const handler = CorePushNotificationsDelegate.getCounterHandlers();
    const rows = await (
      await this.database()
    ).getRecords<{ count: number }>(TABLE, handler.length ? { handler } : {});
    const total = rows.reduce((sum, { count }) => sum + count, 0);
    await SystemNotifications.setBadge(total).catch(() => undefined);
  }

  private database(): Promise<CoreDatabase> {
    return CoreDb.applySchemas(CoreDb.app(), [SCHEMA]);
  }
}

export const CorePushNotifications = makeSingleton(CorePushNotificationsProvider);
