import { Injectable, type Type } from '@angular/core';

import { CoreError } from '@/services/errors/errors';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUser } from '@/services/user/user';
import { CoreObject } from '@/services/util/object';
import { CoreUtils } from '@/services/util/utils';
import type { AddonCalendarEventRecord, AddonCalendarSubmittedEvent } from './calendar.contract';
import type { AddonCalendarOfflineEvent } from './event';
import { AddonCalendar, AddonCalendarProvider, timezone } from './services/calendar';
import { AddonCalendarReminders, describeReminder } from './services/event-reminders';
import { AddonCalendarHelperProvider } from './services/helper';
import { AddonCalendarOffline, AddonCalendarOfflineProvider } from './services/offline';

/** The app's own, but for what scripts of site plug-ins call in another way. */
const CalendarBase = AddonCalendarProvider as unknown as Type<
  Omit<AddonCalendarProvider, 'deleteEvent' | 'formatEventTime' | 'submitEvent'>
>;

/** The calendar as scripts of site plug-ins know it. */
@Injectable({ providedIn: 'root' })
export class CalendarForPlugins extends CalendarBase {
  async initialize(): Promise<void> {
    // The calendar starts by itself.
  }

  async updateAllSitesEventReminders(): Promise<void> {
    for (const siteId of await CoreSites.getSitesIds()) {
      await CoreUtils.ignoreErrors(AddonCalendar.updateSiteEventReminders(siteId));
    }
  }

  /** Reminds the person that long before an event, in seconds. */
  addEventReminder(
    event: AddonCalendarEventRecord,
    timebefore: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    return AddonCalendar.addReminder(event, timebefore, siteId);
  }

  invalidateMonthlyEvents(_year: number, _month: number, siteId?: string): Promise<void> {
    return this.invalidateEvents(siteId);
  }

  invalidateDayEvents(_year: number, _month: number, _day: number, siteId?: string): Promise<void> {
    return this.invalidateEvents(siteId);
  }

  invalidateEvent(_eventId: number, siteId?: string): Promise<void> {
    return this.invalidateEvents(siteId);
  }

  invalidateTimeFormat(siteId?: string): Promise<void> {
    return CoreUser.invalidatePreferences(siteId);
  }

  invalidateAllowedEventTypes(_courseId?: number, siteId?: string): Promise<void> {
    return this.invalidateRights(siteId);
  }

  invalidateAccessInformation(_courseId?: number, siteId?: string): Promise<void> {
    return this.invalidateRights(siteId);
  }

  /** With the start of a day (in milliseconds), the day itself isn't named. */
  async formatEventTime(
    event: AddonCalendarEventRecord,
    format: string,
    _useCommonWords?: boolean,
    dayStart?: number,
  ): Promise<string> {
    return AddonCalendar.formatEventTime(event, format || 'core.strftimetime', dayStart);
  }

  /** Without an id it is a new event, of which `reminders` tell how long before it (in seconds) they come. */
  async submitEvent(
    eventId: number | undefined,
    event: Omit<AddonCalendarSubmittedEvent, 'timezone'>,
    { reminders = [] }: { reminders?: { time?: number }[] } = {},
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<{ sent: boolean; event?: AddonCalendarEventRecord | AddonCalendarOfflineEvent }> {
    const id = eventId || AddonCalendarOffline.createId();
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST };
    const former = id > 0 ? await AddonCalendar.getEventById(id, options) : undefined;
    const result = await AddonCalendar.submitEvent(
      id,
      { timezone: timezone(), ...event },
      {
        siteId,
        base: former && { timemodified: former.timemodified ?? 0, editid: crypto.randomUUID() },
        reminders: eventId ? undefined : reminders.map(({ time }) => time),
      },
    );

    return result.state === 'sent'
      ? { sent: true, event: result.answer }
      : { sent: false, event: await AddonCalendarOffline.getEvent(id, siteId) };
  }

  /** Answers false when that waits for a connection. */
  async deleteEvent(
    id: number,
    name: string,
    deleteAll = false,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST };
    const event = await CoreUtils.ignoreErrors(AddonCalendar.getEventById(id, options));

    return AddonCalendar.deleteEvent({ id, name, repeatid: event?.repeatid }, deleteAll, siteId);
  }
}

@Injectable({ providedIn: 'root' })
export class CalendarHelperForPlugins extends AddonCalendarHelperProvider {
  async getEventReminders(
    eventId: number,
    _timestart?: number,
    siteId = CoreSites.getCurrentSiteId(),
  ) {
    return (await AddonCalendarReminders.getReminders(eventId, siteId)).map(describeReminder);
  }

  /** Whether somebody has changed the values of a form since it was opened. */
  hasEventDataChanged(values: unknown, former?: unknown): boolean {
    return !!former && !CoreObject.deepEquals(values, former);
  }
}

@Injectable({ providedIn: 'root' })
export class CalendarOfflineForPlugins extends AddonCalendarOfflineProvider {
  async hasOfflineData(siteId?: string): Promise<boolean> {
    const [edited, deleted] = await Promise.all([
      this.getAllEditedEvents(siteId),
      this.getAllDeletedEventsIds(siteId),
    ]);

    return edited.length + deleted.length > 0;
  }

  async isEventDeleted(eventId: number, siteId?: string): Promise<boolean> {
    return (await this.getAllDeletedEventsIds(siteId)).includes(eventId);
  }

  /** Fails when there are no changes. */
  override async getEvent(eventId: number, siteId?: string): Promise<AddonCalendarOfflineEvent> {
    const event = await super.getEvent(eventId, siteId);
    if (!event) {
      throw new CoreError('The event has no changes on this device');
    }

    return event;
  }
}
