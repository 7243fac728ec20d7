import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import { requireGone } from '@/services/sites/failures';
import { CoreSites } from '@/services/sites/sites';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { CoreUtils } from '@/services/util/utils';
import type {
  AddonCalendarEventRecord,
  AddonCalendarSavedEvent,
  AddonCalendarSubmittedEvent,
} from '../calendar.contract';
import {
  type AddonCalendarOfflineEvent,
  type AddonCalendarOfflineNames,
  durationOf,
  moveTo,
  savedEvents,
} from '../event';
import { AddonCalendarReminders } from './event-reminders';
import { EVENTS_KEY, updateEvents } from './stored-events';

/** All unsent changes of an account are synchronised together. */
export const CALENDAR_GROUP = 'calendar';
export const CALENDAR_SYNCED = 'addon_calendar_autom_synced';

export type EventInSeries = Pick<AddonCalendarEventRecord, 'id' | 'repeatid'>;

interface EventData extends Partial<SiteChangeBase> {
  event: AddonCalendarSubmittedEvent;
  names: AddonCalendarOfflineNames;
  /** What the person has chosen for a new event, in case the app ends before it was set. */
  reminders?: (number | null)[];
}

/** An event that somebody has made (under a negative id) or changed (under its own). */
export const EVENT: CoreOfflineWork<EventData, AddonCalendarSavedEvent> = {
  name: 'addon_calendar_event',
  async updateAnswers({ site, answer }) {
    const saved = savedEvents(answer);
    await updateEvents(site, ({ id }) => saved.some((event) => event.id === id), saved);
    await AddonCalendarReminders.followSeries(saved, site.id);
  },
  getTitle: ({ event }) => event.name,
  getItemId: ({ id }) => id,
  async send({ site, id, data: { event, reminders, timemodified, editid }, write }) {
    const eventid = Number(id);
    if (eventid > 0) {
      return write('core_calendar_update_event', { ...event, eventid, timemodified, editid });
    }
    const answer = await write('core_calendar_create_event', event, {
      change: (former, params) => ({
        function: 'core_calendar_update_event',
        params: { ...params, eventid: former.id, repeateditall: 1 },
      }),
    });
    // The site may have answered to a former version.
    const { name, location, timestart, description } = event;
    const timeduration = durationOf(event);
    const created = {
      ...{ ...answer, name, location, timestart, timeduration, timesort: timestart },
      description: description.text,
      others: answer.others?.map((other) => ({
        ...other,
        timestart: moveTo(other.timestart, answer.timestart, timestart),
      })),
    };
    // The site has it now. What stays on this device must not send it once more.
    await CoreUtils.ignoreErrors(
      AddonCalendarReminders.moveToEvent(eventid, created, site.id, reminders),
    );
    return created;
  },
  takeBack: ({ id: eventid, repeatid }, { write }) =>
    requireGone(write('core_calendar_delete_event', { eventid, repeat: !!repeatid })),
};

/** An event that somebody has deleted; with `repeat`, the whole series. */
interface Deletion {
  name: string;
  repeat: boolean;
  repeatid?: number;
}

export const DELETION: CoreOfflineWork<Deletion> = {
  name: 'addon_calendar_deletion',
  async updateAnswers({ site, id, data }) {
    const gone = new Set([id]);
    await updateEvents(site, (event) => {
      const isGone = isDeletedBy(event, id, data);
      if (isGone) {
        gone.add(event.id);
      }

      return isGone;
    });
    for (const eventId of gone) {
      await AddonCalendarReminders.forget(eventId, site.id);
    }
  },
  getTitle: ({ name }) => name,
  async send({ site, id, data, write }) {
    const deletion = { eventid: Number(id), repeat: data.repeat };
    await requireGone(write('core_calendar_delete_event', deletion));
    await CoreOfflineSend.drop(EVENT, site.id, id);
  },
};

const isDeletedBy = ({ id, repeatid }: EventInSeries, deletedId: number, deletion: Deletion) =>
  id === deletedId || (deletion.repeat && !!repeatid && deletion.repeatid === repeatid);

export interface AddonCalendarDeletion extends Deletion {
  /** The event that somebody has deleted, alone or with its series. */
  id: number;
  /** Why the site refused it. */
  problem?: string;
}

/** A change or a deletion that the site didn't take. */
export interface AddonCalendarRefusedChange {
  /** That of the event. */
  id: number;
  name: string;
  problem: string;
}

export interface AddonCalendarSummary {
  /** Whether anything waits to be sent. */
  waits: boolean;
  refused: AddonCalendarRefusedChange[];
}

export const summaryOf = (
  changes: (AddonCalendarOfflineEvent | AddonCalendarDeletion)[],
): AddonCalendarSummary => ({
  waits: changes.some(({ problem }) => problem === undefined),
  refused: changes.flatMap(({ id, name, problem }) =>
    problem === undefined ? [] : { id, name, problem },
  ),
});

/** What people have changed in the calendar and the site doesn't know yet. */
@Injectable({ providedIn: 'root' })
export class AddonCalendarOfflineProvider {
  /** A new id for an event that the site hasn't seen. */
  createId(): number {
    return -Date.now();
  }

  async getAllEditedEvents(
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonCalendarOfflineEvent[]> {
    return (await CoreOfflineSend.getEntries(EVENT, siteId)).map(toEvent);
  }

  /** New events that were given up while the site may have them. */
  async getGivenUpEvents(siteId: string): Promise<AddonCalendarOfflineEvent[]> {
    return (await CoreOfflineSend.getGivenUp(EVENT, siteId)).map(toEvent);
  }

  async getAllDeletedEventsIds(siteId = CoreSites.getCurrentSiteId()): Promise<number[]> {
    return (await CoreOfflineSend.getEntries(DELETION, siteId)).map(({ id }) => Number(id));
  }

  /** Whether anything waits to be sent, and what the site has refused. */
  async getSummary(siteId = CoreSites.getCurrentSiteId()): Promise<AddonCalendarSummary> {
    const [edited, deleted] = await Promise.all([
      this.getAllEditedEvents(siteId),
      CoreOfflineSend.getEntries(DELETION, siteId),
    ]);

    return summaryOf([...edited, ...deleted.map(toDeletion)]);
  }

  /** Finds out of an event whether it will be deleted, alone or with its series. */
  async getDeletions(
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<(event: EventInSeries) => AddonCalendarDeletion | undefined> {
    const deletions = (await CoreOfflineSend.getEntries(DELETION, siteId)).map(toDeletion);

    return (event) => deletions.find((deletion) => isDeletedBy(event, deletion.id, deletion));
  }

  /** The changes of an event; nothing when there are none. */
  async getEvent(
    eventId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonCalendarOfflineEvent | undefined> {
    const entry = await CoreOfflineSend.getEntry(EVENT, siteId, String(eventId));

    return entry && toEvent(entry);
  }

  /** Gives up the changes of an event. One that the site has never seen is gone with them. */
  async discardChanges(
    eventId: number,
    siteId = CoreSites.getCurrentSiteId(),
    deletes = false,
  ): Promise<void> {
    const onNews = async () => {
      await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(EVENTS_KEY);
      const nothing = { warnings: [], deleted: [], offlineIdMap: {}, events: [] };
      CoreEvents.trigger(CALENDAR_SYNCED, { updated: true, ...nothing }, siteId);
    };
    await CoreOfflineSend.discard(EVENT, siteId, String(eventId), onNews, deletes);
  }

  /** Deletes a new event. The site may have had it already, and deletes it then. */
  deleteEvent(eventId: number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    return this.discardChanges(eventId, siteId, true);
  }

  /** The event won't be deleted after all. */
  async unmarkDeleted(eventId: number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    await CoreOfflineSend.discard(DELETION, siteId, String(eventId));
  }

  /** The id under which the site has an event that was written without a connection. */
  async getServerId(
    offlineId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<number | undefined> {
    const outcome = await CoreOfflineSend.getOutcome(EVENT, siteId, String(offlineId));

    return outcome?.answer.id;
  }
}

export const AddonCalendarOffline = makeSingleton(AddonCalendarOfflineProvider);

const toDeletion = ({ id, data, problem }: CoreOfflineEntry<Deletion>): AddonCalendarDeletion => ({
  ...data,
  id: Number(id),
  problem: problem ?? undefined,
});

const toEvent = ({
  id,
  data,
  problem,
  isUncertain,
  onItsWay,
  isBeingSent,
  formerAnswer,
}: CoreOfflineEntry<EventData>): AddonCalendarOfflineEvent => ({
  ...data.event,
  id: Number(id),
  names: data.names,
  reminders: data.reminders,
  problem: problem ?? undefined,
  onItsWay: isUncertain ? (onItsWay?.data ?? data).event : undefined,
  isBeingSent,
  createdId: (formerAnswer as AddonCalendarEventRecord | undefined)?.id,
});
