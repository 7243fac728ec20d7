import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { CoreDb } from '@/services/db/db';
import {
  type CoreReminder,
  CoreReminders,
  CoreRemindersService,
  type CoreReminderWords,
  isReminderInTime,
  REMINDERS_KEPT,
} from '@/services/reminders/reminders';
import { SyncTimes } from '@/services/sync/sync-times';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreTaskQueue } from '@/services/util/task-queue';
import type { AddonCalendarEventRecord } from '../calendar.contract';
import { REMINDED_EVENTS_TABLE } from '../calendar-tables';
import { ADDON_CALENDAR_COMPONENT, nameOnOneLine, readName } from '../event';

type EventDate = Pick<AddonCalendarEventRecord, 'id' | 'name' | 'timestart' | 'repeatid'>;

/** What is known of an event whose reminders follow it. */
interface RemindedEvent {
  id: number;
  name: string;
  /** In seconds; 0 until it has all reminders that were chosen. Whoever finds it so adds the rest. */
  timestart: number;
  /** Whether it has the usual reminder, or will get it; 0 once the person has decided otherwise. */
  isUsual: 0 | 1;
  /** The usual reminder, unless its time was over from the start. */
  reminderId: number | null;
  /**
   * What the person chose when they made the event, or for its series since, as JSON: seconds before it, null for the usual time. It counts for all
   * events of its series, whatever becomes of this one's reminders.
   */
  chosen?: string | null;
}

/** How long before an event somebody wants to be reminded, in seconds; nothing is the usual time. */
type Times = (number | null | undefined)[];

const { DISABLED } = CoreRemindersService;
/** How far ahead reminders are set, in seconds: longer than anybody stays away from the app, we hope. */
export const REMINDED_PERIOD = 8 * CoreConstants.SECONDS_WEEK;
const TYPE = 'event';
/** How often the site is asked for what has changed elsewhere, in seconds: while people look, and while nobody does. */
const LOOK_EVERY = { seen: CoreConstants.SECONDS_HOUR, unseen: 4 * CoreConstants.SECONDS_HOUR };
/** It is asked once more so many seconds before a reminder comes, which may be about a former date. */
const LAST_LOOK = 10 * CoreConstants.SECONDS_MINUTE;
const LOOKS = 'reminders';

/**
 * Keeps the reminders of events: everyone gets the usual one, once, and all of them go with their event when it moves, has
 * another name, gets its id from the site or is deleted.
 */
@Injectable({ providedIn: 'root' })
export class AddonCalendarRemindersProvider {
  /** Two that look at once would both set the usual reminder. */
  private readonly turns = new CoreTaskQueue();

  getReminders(eventId: number, siteId: string): Promise<CoreReminder[]> {
    return CoreReminders.getReminders(dateOf(eventId), siteId);
  }

  /** Reminds the person that long before the event, in seconds; once, however often they choose that time. */
  async addReminder(event: EventDate, timebefore: number, siteId: string): Promise<number> {
    const reminders = await this.getReminders(event.id, siteId);
    const same = reminders.find((reminder) => reminder.timebefore === timebefore);
    if (same) {
      return same.id;
    }
    const date = { ...dateOf(event.id), time: event.timestart, timebefore };

    return CoreReminders.addReminder(date, wordsOf(event), siteId);
  }

  /** The same for the events of a series that are known; the others get it when they come in sight. */
  async addToSeries(events: EventDate[], timebefore: number, siteId: string): Promise<void> {
    const [{ id, repeatid }] = events;
    await this.turns.run(async () => {
      await this.followInTurn(events, siteId);
      for (const event of events) {
        await this.addReminder(event, timebefore, siteId);
      }
      const conditions = { id: repeatid || id };
      const first = await CoreDb.site(siteId).getRecord<RemindedEvent>(
        REMINDED_EVENTS_TABLE,
        conditions,
      );
      const chosen = JSON.stringify([...JSON.parse(first?.chosen ?? '[null]'), timebefore]);
      // The first one may be long past.
      const unknown = {
        ...conditions,
        name: '',
        timestart: 0,
        isUsual: 1 as const,
        reminderId: null,
      };
      await this.keep({ ...(first ?? unknown), chosen }, siteId);
    });
  }

  /** Sets what the person has chosen for a new event; without a time, the usual one. */
  async setChosen(event: EventDate, times: Times, siteId: string): Promise<void> {
    await this.turns.run(() => this.setInTurn(event, times, siteId));
  }

  /** The same where the app has ended before it could be done. */
  async setMissing(event: EventDate, times: Times | undefined, siteId: string): Promise<void> {
    await this.turns.run(async () => {
      if (times && !(await this.getRow(event.id, siteId))) {
        await this.setInTurn(event, times, siteId);
      }
    });
  }

  private async setInTurn(event: EventDate, times: Times, siteId: string): Promise<void> {
    await this.keep(toUnfinishedRow(event, JSON.stringify(times)), siteId);
    await this.followInTurn([event], siteId);
  }

  /** Brings the reminders in line with events as they are now. */
  async follow(events: EventDate[], siteId: string): Promise<void> {
    await this.turns.run(() => this.followInTurn(events, siteId));
  }

  /** The same for a whole series. Those that are far away have time, unless somebody is to be reminded of them already. */
  async followSeries(events: EventDate[], siteId: string): Promise<void> {
    const followed = await this.getFollowed(siteId);
    const end = CoreTimeUtils.timestamp() + REMINDED_PERIOD;
    const wanted = events.filter(({ id, timestart }) => timestart < end || followed.includes(id));
    await this.follow(wanted, siteId);
  }

  private async followInTurn(events: EventDate[], siteId: string): Promise<void> {
    // An event that was put off after so long gets a new reminder.
    await this.forgetPast(siteId);
    if (!CoreReminders.isEnabled()) {
      return;
    }
    const usualTime = await CoreReminders.getDefaultNotificationTime(siteId);
    const db = CoreDb.site(siteId);
    const [rows, all] = await Promise.all([
      db.getRecords<RemindedEvent>(REMINDED_EVENTS_TABLE),
      CoreReminders.getReminders({ component: ADDON_CALENDAR_COMPONENT }, siteId),
    ]);
    const known = new Map(rows.map((row) => [row.id, row]));
    const now = CoreTimeUtils.timestamp();
    // Nobody has to be reminded of what has begun. Known ones may have moved there.
    for (const event of events.filter(({ id, timestart }) => timestart > now || known.has(id))) {
      const reminders = all.filter(({ instanceId }) => instanceId === event.id);
      let former = known.get(event.id);
      // The person may have chosen for the series.
      const chosenForSeries = event.repeatid ? known.get(event.repeatid)?.chosen : undefined;
      if (!former && chosenForSeries) {
        former = toUnfinishedRow(event, chosenForSeries);
      }
      if (former?.timestart === 0) {
        for (const time of JSON.parse(former.chosen ?? '[]') as (number | null)[]) {
          if (time !== null) {
            await this.addReminder(event, time, siteId);
          }
        }
      }
      await this.followEvent(event, former, reminders, usualTime, siteId);
    }
  }

  /**
   * The site has taken an event that was written here under another id. `times` were chosen for it, and may not have been set
   * yet when the app ended.
   */
  async moveToEvent(
    offlineId: number,
    created: EventDate,
    siteId: string,
    times?: Times,
  ): Promise<void> {
    await this.turns.run(async () => {
      const event = await this.getRow(offlineId, siteId);
      const own = await this.getRow(created.id, siteId);
      const isDone = !!own?.chosen;
      if (own?.reminderId && !isDone && own.reminderId !== event?.reminderId) {
        // Somebody has found the event on the site before, and given it the usual one.
        await CoreReminders.removeReminder(own.reminderId, siteId);
      }
      if (!event) {
        if (times && !isDone) {
          await this.setInTurn(created, times, siteId);
        }
        return;
      }
      if (!isDone) {
        await this.keep({ ...event, id: created.id }, siteId);
      }
      const known = (await this.getReminders(created.id, siteId)).map(
        ({ timebefore }) => timebefore,
      );
      for (const reminder of await this.getReminders(offlineId, siteId)) {
        const moved = { ...reminder, instanceId: created.id };
        await (known.includes(reminder.timebefore)
          ? CoreReminders.removeReminder(reminder.id, siteId)
          : CoreReminders.updateReminder(moved, wordsOf(event), siteId));
      }
      // Last of all: whoever is interrupted finds by it what is left to do.
      await CoreDb.site(siteId).deleteRecords(REMINDED_EVENTS_TABLE, { id: offlineId });
    });
  }

  /** The event will be deleted: nobody has to be reminded of it, unless it is restored. */
  async silence(eventId: number, siteId: string): Promise<void> {
    for (const reminder of await this.getReminders(eventId, siteId)) {
      await CoreReminders.updateReminder(reminder, undefined, siteId);
    }
  }

  async restore(eventId: number, siteId: string): Promise<void> {
    const event = await this.getRow(eventId, siteId);
    for (const reminder of event ? await this.getReminders(eventId, siteId) : []) {
      await CoreReminders.updateReminder(reminder, wordsOf(event!), siteId);
    }
  }

  /** The event is gone. */
  async forget(eventId: number, siteId: string): Promise<void> {
    for (const { id } of await this.getReminders(eventId, siteId)) {
      await CoreReminders.removeReminder(id, siteId);
    }
    await CoreDb.site(siteId).deleteRecords(REMINDED_EVENTS_TABLE, { id: eventId });
  }

  /** The events that are long past need no reminders, but those to come of their series may go by what was chosen for them. */
  private async forgetPast(siteId: string): Promise<void> {
    const db = CoreDb.site(siteId);
    const latest = [CoreTimeUtils.timestamp() - REMINDERS_KEPT];
    await CoreReminders.forgetPast(siteId);
    await db.execute(
      `delete from ${REMINDED_EVENTS_TABLE} where timestart between 1 and ? and coalesce(chosen, '[null]') = '[null]'`,
      latest,
    );
    await db.execute(
      `update ${REMINDED_EVENTS_TABLE} set reminderId = null where timestart between 1 and ?`,
      latest,
    );
  }

  /** Whether it is time to ask the site which events were made, moved or deleted elsewhere. */
  async isLookDue(siteId: string): Promise<boolean> {
    const last = (await SyncTimes.get(siteId, ADDON_CALENDAR_COMPONENT, LOOKS)) / 1000;
    const now = CoreTimeUtils.timestamp();
    // The clock may have been set back since.
    if (last > now || now - last >= LOOK_EVERY[document.hidden ? 'unseen' : 'seen']) {
      return true;
    }
    const all = await CoreReminders.getReminders({ component: ADDON_CALENDAR_COMPONENT }, siteId);

    return all
      .map(({ time, timebefore }) => time - timebefore)
      .some((time) => time > now && time - LAST_LOOK <= now && time - LAST_LOOK > last);
  }

  /** When the site was asked, in milliseconds; 0 while nobody knows whether it answers. */
  async noteLook(siteId: string, time: number): Promise<void> {
    await SyncTimes.set(siteId, ADDON_CALENDAR_COMPONENT, LOOKS, time);
  }

  /** The events that are still to come and whose reminders follow them. */
  async getFollowed(siteId: string): Promise<number[]> {
    const now = CoreTimeUtils.timestamp();
    const rows = await CoreDb.site(siteId).getRecords<RemindedEvent>(REMINDED_EVENTS_TABLE);

    return rows.filter(({ timestart }) => timestart > now).map(({ id }) => id);
  }

  private async followEvent(
    event: EventDate,
    former: RemindedEvent | undefined,
    reminders: CoreReminder[],
    usualTime: number,
    siteId: string,
  ): Promise<void> {
    const { reminderId = null, chosen = null } = former ?? {};
    const row = { ...toRow(event), isUsual: 1 as const, reminderId, chosen };
    const usual = reminders.find(({ id }) => id === row.reminderId);
    const isUsual = former ? !!former.isUsual && !(row.reminderId && !usual) : true;
    let current = reminders;

    if (isUsual && usual?.timebefore !== usualTime) {
      if (usual) {
        await CoreReminders.removeReminder(usual.id, siteId);
        current = reminders.filter((reminder) => reminder !== usual);
      }
      const isWanted =
        usualTime !== DISABLED &&
        isReminderInTime(event.timestart, usualTime) &&
        !current.some(({ timebefore }) => timebefore === usualTime);
      row.reminderId = isWanted ? await this.addReminder(event, usualTime, siteId) : null;
    }

    const hasChanged = former?.timestart !== row.timestart || former.name !== row.name;
    if (hasChanged) {
      for (const reminder of current) {
        const moved = { ...reminder, time: event.timestart };
        await CoreReminders.updateReminder(moved, wordsOf(event), siteId);
      }
    }
    if (hasChanged || row.reminderId !== former?.reminderId || isUsual !== !!former.isUsual) {
      await this.keep({ ...row, isUsual: isUsual ? 1 : 0 }, siteId);
    }
  }

  private getRow(id: number, siteId: string): Promise<RemindedEvent | undefined> {
    return CoreDb.site(siteId).getRecord<RemindedEvent>(REMINDED_EVENTS_TABLE, { id });
  }

  private async keep(row: RemindedEvent, siteId: string): Promise<void> {
    await CoreDb.site(siteId).insertRecord(REMINDED_EVENTS_TABLE, row);
  }
}

export const AddonCalendarReminders = makeSingleton(AddonCalendarRemindersProvider);

/** When a reminder comes, in seconds and in words. */
export function describeReminder({ id, time, timebefore }: CoreReminder) {
  const { value, unit } = CoreRemindersService.convertSecondsToValueAndUnit(timebefore);
  const timestamp = time - timebefore;

  return {
    id,
    timestamp,
    label: CoreReminders.getUnitValueLabel(value, unit),
    sublabel: CoreTimeUtils.userDate(timestamp * 1000, 'core.strftimedatetime'),
  };
}

const dateOf = (eventId: number) => ({
  component: ADDON_CALENDAR_COMPONENT,
  instanceId: eventId,
  type: TYPE,
});
const toRow = ({ id, name, timestart }: EventDate) => ({ id, name, timestart });
const toUnfinishedRow = (event: EventDate, chosen: string): RemindedEvent => ({
  ...toRow(event),
  timestart: 0,
  isUsual: (JSON.parse(chosen) as (number | null)[]).includes(null) ? 1 : 0,
  reminderId: null,
  chosen,
});
const wordsOf = ({
  name,
  timestart,
}: Pick<EventDate, 'name' | 'timestart'>): CoreReminderWords => ({
  title: nameOnOneLine(readName(name)),
  text: CoreTimeUtils.userDate(timestart * 1000, 'core.strftimedatetime'),
});
