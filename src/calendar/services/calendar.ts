import { Injectable } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { makeSingleton } from '@/platform/singleton';
import { CoreError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { isReminderInTime } from '@/services/reminders/reminders';
import { isNotReached } from '@/services/sites/failures';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import {
  CoreOfflineSend,
  type CoreSendOutcome,
  type CoreSendResult,
} from '@/services/sync/offline-send';
import { dayjs } from '@/services/time/dayjs';
import { CorePresent } from '@/services/time/present';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import type {
  AddonCalendarAccessInformation,
  AddonCalendarEventRecord,
  AddonCalendarMonthRecord,
  AddonCalendarSubmittedEvent,
} from '../calendar.contract';
import {
  type AddonCalendarOfflineEvent,
  type AddonCalendarOfflineNames,
  endOf,
  moveTo,
} from '../event';
import { AddonCalendarReminders, REMINDED_PERIOD } from './event-reminders';
import {
  AddonCalendarOffline,
  CALENDAR_GROUP,
  CALENDAR_SYNCED,
  DELETION,
  EVENT,
  type EventInSeries,
} from './offline';
import {
  EVENTS_KEY,
  findStoredDay,
  findStoredEvent,
  findStoredEvents,
  forgetFormerDays,
} from './stored-events';

const FROM_SITE = {
  cacheKey: EVENTS_KEY,
  readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY,
};
const RIGHTS_KEY = 'AddonCalendar:rights';
const TIME_FORMAT = 'calendar_timeformat';
/** For so many weeks an event can take place. */
const MOST_REPEATS = 200;
/** How many months of a series show a change that waits on this device. */
const SERIES_MONTHS = 12;

/** What the user may make in a course, or anywhere. */
export interface AddonCalendarAllowedTypes {
  user: boolean;
  site: boolean;
  category: boolean;
  course: boolean;
  groups: boolean;
}

/** Reads and changes the events of sites. Stored answers about events expire together: a change may touch any of them. */
@Injectable({ providedIn: 'root' })
export class AddonCalendarProvider {
  static readonly NEW_EVENT_EVENT = 'addon_calendar_new_event';
  static readonly EDIT_EVENT_EVENT = 'addon_calendar_edit_event';
  static readonly DELETED_EVENT_EVENT = 'addon_calendar_deleted_event';
  static readonly UNDELETED_EVENT_EVENT = 'addon_calendar_undeleted_event';
  static readonly NEW_EVENT_DISCARDED_EVENT = 'addon_calendar_new_event_discarded';
  static readonly FILTER_CHANGED_EVENT = 'addon_calendar_filter_changed';

  // Reading.

  /** The month as it stands on paper. Months count from 1. */
  async getMonthlyEvents(
    year: number,
    month: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<AddonCalendarMonthRecord> {
    const site = await CoreSites.getSite(options.siteId);
    const params = { year, month, timezone: timezone() };

    return site.read('core_calendar_get_calendar_monthly_view', params, eventPreSets(options));
  }

  /** The events of a day, in order. Without a connection, a month will do. */
  async getDayEvents(
    year: number,
    month: number,
    day: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<{ events: AddonCalendarEventRecord[] }> {
    const site = await CoreSites.getSite(options.siteId);
    const params = { year, month, day, timezone: timezone() };

    return askOrFind(
      options,
      () => site.read('core_calendar_get_calendar_day_view', params, FROM_SITE),
      () => findStoredDay(site, params),
    );
  }

  /**
   * What begins or still goes on in a period, in order; times in seconds, the end excluded. Without a connection, the
   * months that were read before will do.
   */
  async getEvents(
    timestart: number,
    timeend: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<AddonCalendarEventRecord[]> {
    const site = await CoreSites.getSite(options.siteId);
    const params = { timestart, timeend };
    const { CACHE_FIRST, SERVER_ONLY } = CoreSitesReadingStrategy;
    const mustAsk = options.readingStrategy === SERVER_ONLY;
    const find = (mustKnowAll = false) => findStoredEvents(site, params, timezone(), mustKnowAll);
    const isOnline = CoreNetwork.isOnline();
    const known =
      options.readingStrategy === CACHE_FIRST || (!mustAsk && !isOnline)
        ? await find(isOnline)
        : undefined;
    if (known) {
      return known;
    }
    try {
      const preSets = eventPreSets(options);
      const { events } = await site.read('core_calendar_get_events', params, preSets);
      await forgetFormerDays(site, params);
      return events;
    } catch (error) {
      const stored = isNotReached(error) && !mustAsk ? await find() : undefined;

      return stored ?? Promise.reject(error);
    }
  }

  /** Without a connection, what a month or list knows of the event will do. */
  async getEventById(
    eventid: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<AddonCalendarEventRecord> {
    const site = await CoreSites.getSite(options.siteId);

    return askOrFind(
      options,
      () => site.read('core_calendar_get_event', { eventid }, FROM_SITE),
      () => findStoredEvent(site, eventid),
    );
  }

  /** Has all that was read about events expire. */
  async invalidateEvents(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(EVENTS_KEY);
  }

  /** The kinds of events that the user may make in a course; anywhere when the id is 0. */
  async getAllowedEventTypes(courseid = 0, siteId?: string): Promise<AddonCalendarAllowedTypes> {
    const site = await CoreSites.getSite(siteId);
    const { allowedeventtypes: types } = await site.read(
      'core_calendar_get_allowed_event_types',
      { courseid },
      { cacheKey: RIGHTS_KEY },
    );
    const isAllowed = (type: string) => types.includes(type);

    return {
      user: isAllowed('user'),
      site: isAllowed('site'),
      category: isAllowed('category'),
      course: isAllowed('course'),
      groups: isAllowed('group'),
    };
  }

  async getAccessInformation(
    courseid = 0,
    siteId?: string,
  ): Promise<AddonCalendarAccessInformation> {
    const site = await CoreSites.getSite(siteId);

    return site.read(
      'core_calendar_get_access_information',
      { courseid },
      { cacheKey: RIGHTS_KEY },
    );
  }

  /** Has all that was read about the user's rights expire. */
  async invalidateRights(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(RIGHTS_KEY);
  }

  /** Whether the site takes events from the app at all. */
  canEditEventsInSite(site = CoreSites.getCurrentSite()): boolean {
    return !!site?.wsAvailable('core_calendar_create_event');
  }

  // Words.

  /** The format in which the user wants to read times; a text's key when they haven't chosen. */
  async getCalendarTimeFormat(siteId?: string): Promise<string> {
    const chosen = await CoreUtils.ignoreErrors(CoreUser.getUserPreference(TIME_FORMAT, siteId));

    return chosen || 'core.strftimetime';
  }

  /** The seven days of a week from the given one on; 0 is Sunday. */
  getWeekDays(startingDay: number): { shortname: string; fullname: string }[] {
    const names = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'];

    return names.map((_, index) => {
      const name = names[(startingDay + index) % 7];
      return {
        shortname: `addon.calendar.${name}`,
        fullname: `addon.calendar.${name}full`,
      };
    });
  }

  /**
   * When an event happens, in words. With the start of a day (in milliseconds), the day itself isn't named, only those
   * before or after it.
   */
  formatEventTime(
    event: Pick<AddonCalendarEventRecord, 'timestart' | 'timeduration'>,
    timeFormat: string,
    dayStart?: number,
  ): string {
    const start = dayjs(event.timestart * 1000);
    const end = dayjs(endOf(event) * 1000);
    const isMidnight = (time: dayjs.Dayjs) => time.isSame(time.startOf('day'));
    const isWholeDays = event.timeduration > 0 && isMidnight(start) && isMidnight(end);
    const lastDay = isWholeDays ? end.subtract(1, 'minute') : end;
    const inDay = dayStart === undefined ? undefined : dayjs(dayStart);
    const dayOf = (time: dayjs.Dayjs) =>
      inDay && time.isSame(inDay, 'day')
        ? ''
        : nameDay(time.valueOf(), 'core.strftimedatefullshort');
    const timeOf = (time: dayjs.Dayjs) =>
      isWholeDays ? '' : CoreTimeUtils.userDate(time.valueOf(), timeFormat);
    const momentOf = (time: dayjs.Dayjs) =>
      [dayOf(time), timeOf(time)].filter((part) => part).join(', ');

    if (start.isSame(lastDay, 'day')) {
      const times = isWholeDays
        ? Translate.instant('addon.calendar.allday')
        : event.timeduration
          ? `${timeOf(start)} – ${timeOf(end)}`
          : timeOf(start);
      return [dayOf(start), times].filter((part) => part).join(', ');
    }

    const today = Translate.instant('addon.calendar.thisday');
    return `${momentOf(start) || today} – ${momentOf(lastDay) || today}`;
  }

  // Changing.

  /**
   * Saves an event, or keeps it until there is a connection. Negative ids are those of events that the site hasn't seen.
   * `reminders` says for a new event how long before it (in seconds) the person wants to be reminded; an entry without a
   * value is the usual time. Fails when the site refuses it.
   */
  async submitEvent(
    eventId: number,
    event: AddonCalendarSubmittedEvent,
    {
      reminders,
      names = {},
      base,
      siteId = CoreSites.getCurrentSiteId(),
    }: {
      reminders?: (number | undefined)[];
      names?: AddonCalendarOfflineNames;
      /** For an event that the site has. */
      base?: SiteChangeBase;
      siteId?: string;
    } = {},
  ): Promise<CoreSendResult<AddonCalendarEventRecord>> {
    if ((event.repeats ?? 0) > MOST_REPEATS) {
      throw new CoreError(Translate.instant('addon.calendar.invalidrepeats'));
    }
    const date = { id: eventId, name: event.name, timestart: event.timestart };
    const chosen =
      reminders?.map((time) => time ?? null) ??
      (await AddonCalendarOffline.getEvent(eventId, siteId))?.reminders;
    // They take their turn before it is sent: then they go with it to the id that it gets. Storing it waits for nothing.
    const choosing =
      reminders &&
      CoreUtils.ignoreErrors(AddonCalendarReminders.setChosen(date, reminders, siteId));
    try {
      const toSend = {
        siteId,
        id: String(eventId),
        group: CALENDAR_GROUP,
        data: { event, names, reminders: chosen, ...base },
        onNews: (outcome: CoreSendOutcome) => this.hearNews(siteId, outcome),
      };
      const result = await CoreOfflineSend.run(EVENT, toSend).finally(() => choosing);
      if (result.state === 'stored' && !reminders) {
        const unsent = await this.getUnsentEvents(siteId);
        await CoreUtils.ignoreErrors(AddonCalendarReminders.follow(unsent, siteId));
      }
      return result;
    } catch (error) {
      if (reminders) {
        await CoreUtils.ignoreErrors(AddonCalendarReminders.forget(eventId, siteId));
      }
      throw error;
    }
  }

  /** Deletes an event, or its whole series. Answers false when that waits for a connection. */
  async deleteEvent(
    event: Pick<AddonCalendarEventRecord, 'id' | 'name' | 'repeatid'>,
    deleteAll: boolean,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    const { id: eventId, name, repeatid } = event;
    const id = String(eventId);
    const data = { name, repeat: deleteAll, repeatid };
    const { state } = await CoreOfflineSend.run(DELETION, {
      siteId,
      id,
      group: CALENDAR_GROUP,
      data,
      onNews: (outcome) => this.hearNews(siteId, outcome, eventId),
    });
    if (state === 'sent') {
      return true;
    }
    const others = deleteAll ? await this.getOthersOfSeries(event, siteId) : [];
    for (const deleted of [event, ...others]) {
      await CoreUtils.ignoreErrors(AddonCalendarReminders.silence(deleted.id, siteId));
    }

    return false;
  }

  /** Takes back a deletion that the site doesn't know yet: of the event, or of its whole series. */
  async undeleteEvent(event: EventInSeries, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    const findFormer = await AddonCalendarOffline.getDeletions(siteId);
    await AddonCalendarOffline.unmarkDeleted(findFormer(event)?.id ?? event.id, siteId);
    const findDeletion = await AddonCalendarOffline.getDeletions(siteId);
    for (const one of [event, ...(await this.getOthersOfSeries(event, siteId))]) {
      if (findDeletion(one) === undefined) {
        await AddonCalendarReminders.restore(one.id, siteId);
      }
    }
  }

  /** The events with changes that the site doesn't know yet; when a whole series was changed, each event of it. */
  async getUnsentEvents(
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonCalendarOfflineEvent[]> {
    const edited = await AddonCalendarOffline.getAllEditedEvents(siteId);
    const unsent = new Map<number, AddonCalendarOfflineEvent>();
    for (const event of edited.filter(({ repeateditall }) => repeateditall)) {
      const readingStrategy = CoreSitesReadingStrategy.CACHE_FIRST;
      const former = await CoreUtils.ignoreErrors(
        this.getEventById(event.id, { siteId, readingStrategy }),
      );
      const others = former ? await this.getOthersOfSeries(event, siteId) : [];
      others.forEach((other) => unsent.set(other.id, moveAlong(other, event, former!.timestart)));
    }
    edited.forEach((event) => unsent.set(event.id, event));

    return [...unsent.values()];
  }

  private async hearNews(
    siteId: string,
    outcome: CoreSendOutcome,
    deletedId?: number,
  ): Promise<void> {
    const isSent = outcome === 'sent';
    const deleted = isSent && deletedId ? [deletedId] : [];
    if (outcome !== 'waiting') {
      await this.invalidateEvents(siteId);
    }
    const result = { updated: isSent, warnings: [], deleted, offlineIdMap: {}, events: [] };
    CoreEvents.trigger(CALENDAR_SYNCED, result, siteId);
    if (isSent) {
      await this.updateSiteEventReminders(siteId);
    }
  }

  /** The others of an event's series, as far as anybody looks ahead. */
  private async getOthersOfSeries(
    { id, repeatid }: EventInSeries,
    siteId: string,
  ): Promise<AddonCalendarEventRecord[]> {
    if (!repeatid) {
      return [];
    }
    const start = dayjs(CoreTimeUtils.now()).startOf('month');
    const end = start.add(SERIES_MONTHS, 'month');
    const read = this.getEvents(start.unix(), end.unix(), { siteId });
    const events = await CoreUtils.ignoreErrors(read, []);

    return events.filter((other) => other.id !== id && other.repeatid === repeatid);
  }

  // Reminders.

  /** Reminds the person that long before an event, in seconds, and before those of its series that are still to come. */
  async addReminder(
    event: Pick<AddonCalendarEventRecord, 'id' | 'name' | 'timestart' | 'repeatid'>,
    timebefore: number,
    siteId: string,
  ): Promise<void> {
    const others = await this.getOthersOfSeries(event, siteId);
    const coming = others.filter(({ timestart }) => isReminderInTime(timestart, timebefore));
    await AddonCalendarReminders.addToSeries([event, ...coming], timebefore, siteId);
  }

  /** Brings the reminders of an account up to date: events may have been made, moved or deleted elsewhere. */
  async updateSiteEventReminders(siteId: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    if (!isCalendarOn(site)) {
      return;
    }
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY };
    const asked = CoreTimeUtils.now();
    // Should this fail, the next periodic work does it.
    await AddonCalendarReminders.noteLook(siteId, 0);
    const today = CoreTimeUtils.getMidnightForTimestamp();
    // With the last days: without a connection, people still open what they were reminded of.
    const from = dayjs(today * 1000).subtract(1, 'week');
    const [events, edited, deleted, followed] = await Promise.all([
      this.getEvents(from.unix(), today + REMINDED_PERIOD, options),
      this.getUnsentEvents(siteId),
      AddonCalendarOffline.getAllDeletedEventsIds(siteId),
      AddonCalendarReminders.getFollowed(siteId),
    ]);
    const isChangedHere = (id: number) =>
      id < 0 || deleted.includes(id) || edited.some((event) => event.id === id);
    const known = new Set(events.map(({ id }) => id));
    for (const id of followed.filter((one) => !known.has(one) && !isChangedHere(one))) {
      try {
        events.push(await this.getEventById(id, options));
      } catch (error) {
        if (CoreUtils.isWebServiceError(error)) {
          await AddonCalendarReminders.forget(id, siteId);
        }
      }
    }
    await AddonCalendarReminders.follow(
      events.filter(({ id }) => !isChangedHere(id)),
      siteId,
    );
    for (const event of edited.filter(({ id, createdId }) => id < 0 && !createdId)) {
      await AddonCalendarReminders.setMissing(event, event.reminders, siteId);
    }
    await AddonCalendarReminders.noteLook(siteId, asked);
  }
}

export const AddonCalendar = makeSingleton(AddonCalendarProvider);

/** Where the user is: days begin there when it is midnight. */
export const timezone = () => Intl.DateTimeFormat().resolvedOptions().timeZone;

const isCalendarOn = (site: CoreSite) =>
  site.wsAvailable('core_calendar_get_calendar_monthly_view') &&
  !site.isFeatureDisabled('CoreMainMenuDelegate_AddonCalendar');

/** The day in words: today and its neighbours by these names. */
export function nameDay(milliseconds: number, format = 'core.strftimedaydate'): string {
  const day = dayjs(milliseconds).startOf('day');
  const today = dayjs(CorePresent.today() * 1000);
  const near = { today, tomorrow: today.add(1, 'day'), yesterday: today.subtract(1, 'day') };
  const name = Object.entries(near).find(([, other]) => other.isSame(day, 'day'))?.[0];

  return name
    ? Translate.instant(`addon.calendar.${name}`)
    : CoreTimeUtils.userDate(milliseconds, format);
}

/** An event of a series after a change of another one, which began at `former`: they keep their distance in days. */
function moveAlong(
  { id, timestart }: AddonCalendarEventRecord,
  change: AddonCalendarOfflineEvent,
  former: number,
): AddonCalendarOfflineEvent {
  const move = (time: number) => moveTo(timestart, former, time);
  const { timedurationuntil: end } = change;

  return {
    ...change,
    id,
    timestart: move(change.timestart),
    ...(end !== undefined && { timedurationuntil: move(end) }),
    problem: undefined,
  };
}

/** For screens, which show what is stored first. */
export const readingOptions = (siteId: string, usesStored: boolean): CoreSitesCommonWSOptions => ({
  siteId,
  readingStrategy: usesStored ? CoreSitesReadingStrategy.CACHE_FIRST : undefined,
});

/**
 * Several answers of the site tell of one event, and the newest of them is right: what `find` gets out of the stored ones
 * serves while the site can't be reached.
 */
async function askOrFind<Answer>(
  { readingStrategy }: CoreSitesCommonWSOptions,
  ask: () => Promise<Answer>,
  find: () => Promise<Answer | undefined>,
): Promise<Answer> {
  const { CACHE_FIRST, SERVER_ONLY } = CoreSitesReadingStrategy;
  const stored = readingStrategy === CACHE_FIRST ? await find() : undefined;
  if (stored) {
    return stored;
  }
  try {
    return await ask();
  } catch (error) {
    const known = isNotReached(error) && readingStrategy !== SERVER_ONLY ? await find() : undefined;

    return known ?? Promise.reject(error);
  }
}

const eventPreSets = ({ readingStrategy }: CoreSitesCommonWSOptions) => ({
  cacheKey: EVENTS_KEY,
  ...CoreSites.getReadingStrategyPreSets(readingStrategy),
});
