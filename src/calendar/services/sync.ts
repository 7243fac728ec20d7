import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreSyncBaseProvider, type CoreSyncResult } from '@/services/sync/sync-base';
import { CoreUtils } from '@/services/util/utils';
import { ADDON_CALENDAR_COMPONENT } from '../event';
import { AddonCalendar } from './calendar';
import { AddonCalendarReminders } from './event-reminders';
import { AddonCalendarOffline, CALENDAR_GROUP, CALENDAR_SYNCED, DELETION, EVENT } from './offline';

export interface AddonCalendarSyncResult extends CoreSyncResult {
  /** The events that are gone from the site. */
  deleted: number[];
  /** The ids that the site gave to events written without a connection. */
  offlineIdMap: Record<number, number>;
  /** The ids of the events that were sent, as they are on the site. */
  events: number[];
  /** The screen that has asked for it. */
  source?: string;
}

declare global {
  interface CoreEventsData {
    addon_calendar_autom_synced: AddonCalendarSyncResult & { siteId: string };
    addon_calendar_manual_synced: AddonCalendarSyncResult & { siteId: string };
  }
}

/** Sends what was changed in the calendar without a connection. */
@Injectable({ providedIn: 'root' })
export class AddonCalendarSyncProvider extends CoreSyncBaseProvider {
  /** All changes of an account are one thing to synchronise. */
  static readonly SYNC_ID = CALENDAR_GROUP;
  static readonly AUTO_SYNCED = CALENDAR_SYNCED;
  static readonly MANUAL_SYNCED = 'addon_calendar_manual_synced';

  constructor() {
    super(ADDON_CALENDAR_COMPONENT);
  }

  /** With `force`, also what the site has refused before. */
  async syncEvents(
    siteId = CoreSites.getCurrentSiteId(),
    force = false,
  ): Promise<AddonCalendarSyncResult> {
    const before = await this.getWaiting(siteId);
    const result = await this.syncItem(
      AddonCalendarSyncProvider.SYNC_ID,
      siteId,
      [EVENT, DELETION],
      force,
    );
    const after = await this.getWaiting(siteId);
    const deleted = before.deleted.filter((id) => !after.deleted.includes(id));
    const offlineIdMap: Record<number, number> = {};
    const events: number[] = [];
    for (const id of before.edited.filter((one) => !after.edited.includes(one))) {
      const serverId = id < 0 ? await AddonCalendarOffline.getServerId(id, siteId) : id;
      if (serverId) {
        events.push(serverId);
        offlineIdMap[id] = serverId;
      }
    }

    return { ...result, deleted, offlineIdMap, events };
  }

  getInterval(): number {
    return this.syncInterval;
  }

  /** The periodic work for one account. */
  async execute(siteId: string, force = false): Promise<void> {
    const result = await this.syncEvents(siteId, force);
    if (result.updated || result.warnings.length) {
      CoreEvents.trigger(AddonCalendarSyncProvider.AUTO_SYNCED, result, siteId);
    }
    if (force || (await AddonCalendarReminders.isLookDue(siteId))) {
      await AddonCalendar.updateSiteEventReminders(siteId);
    }
  }

  /** For when somebody has left an event that waits: a connection may have come back meanwhile. */
  async syncUnsent(_place: number, siteId: string): Promise<void> {
    await CoreUtils.ignoreErrors(this.execute(siteId));
  }

  protected override async invalidate(_id: string, siteId: string): Promise<void> {
    await AddonCalendar.invalidateEvents(siteId);
  }

  private async getWaiting(siteId: string): Promise<{ edited: number[]; deleted: number[] }> {
    const [edited, deleted] = await Promise.all([
      AddonCalendarOffline.getAllEditedEvents(siteId),
      AddonCalendarOffline.getAllDeletedEventsIds(siteId),
    ]);

    return { edited: edited.map(({ id }) => id), deleted };
  }
}

export const AddonCalendarSync = makeSingleton(AddonCalendarSyncProvider);
