import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreSyncBaseProvider, type CoreSyncResult } from '@/services/sync/sync-base';
import { AddonMessagesOffline, exchangeOf, MESSAGE, MESSAGES_SYNCED } from './offline';

/** Sends the messages that wait on this device, exchange by exchange. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesSyncProvider extends CoreSyncBaseProvider {
  static readonly AUTO_SYNCED = MESSAGES_SYNCED;

  constructor() {
    super('AddonMessages');
  }

  /** Sends what was written to a person or group. What the site refused before is only tried again with `force`. */
  async syncDiscussion(
    conversationId?: number,
    userId?: number,
    siteId = CoreSites.getCurrentSiteId(),
    force = false,
  ): Promise<CoreSyncResult> {
    const receiver = await AddonMessagesOffline.getReceiver(conversationId, userId, siteId);

    return this.syncItem(exchangeOf(receiver), siteId, [MESSAGE], force);
  }

  async waitForSyncConversation(
    conversationId?: number,
    userId?: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const receiver = await AddonMessagesOffline.getReceiver(conversationId, userId, siteId);
    await this.waitForSync(exchangeOf(receiver), siteId);
  }

  async syncAllDiscussions(siteId: string, force = false): Promise<void> {
    await this.syncAll(siteId, [MESSAGE], async (exchange) => {
      const result = await this.syncItem(exchange, siteId, [MESSAGE], force);
      if (result.updated || result.warnings.length) {
        const { warnings } = result;
        CoreEvents.trigger(AddonMessagesSyncProvider.AUTO_SYNCED, { exchange, warnings }, siteId);
      }
      return result;
    });
  }
}

export const AddonMessagesSync = makeSingleton(AddonMessagesSyncProvider);
