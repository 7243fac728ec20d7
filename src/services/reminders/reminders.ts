import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { CoreDb } from '@/services/db/db';
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreTimeHelper } from '@/services/time/time-helper';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { TABLE } from './reminders-table';

/** The units in which people say how long before, in seconds. */
export enum CoreRemindersUnits {
  MINUTE = 60,
  HOUR = 3600,
  DAY = 86_400,
  WEEK = 604_800,
}

/** The date that a reminder is for. */
export interface CoreReminderDate {
  /** Which kind of thing has the date, such as "course", and which one. */
  component: string;
  instanceId: number;
  /** Which of its dates, such as "coursestart". */
  type: string;
}

export interface CoreReminder extends CoreReminderDate {
  id: number;
  /** The date itself, in seconds. */
  time: number;
  /** How long before it the reminder comes, in seconds. */
  timebefore: number;
}

/** How a reminder is shown. */
export interface CoreReminderWords {
  title: string;
  text: string;
  /** The page of the site that a tap opens when nobody listens for the component's reminders. */
  url?: string;
}

declare global {
  interface CoreEventsData {
    /** The person wants to be reminded at another time before events, unless they say so for one. */
    reminders_default_notification_changed: { time: number; siteId: string };
  }
}

/** So long after its date, in seconds, a reminder is kept: the date may be put off. */
export const REMINDERS_KEPT = CoreRemindersUnits.WEEK;

const DEFAULT_TIME = 'CoreRemindersDefaultNotification';

/**
 * Reminders that people set for dates. A tap on one goes to those who have called `registerClick` for its component; the
 * notification's data is the date (`CoreReminderDate`).
 */
@Injectable({ providedIn: 'root' })
export class CoreRemindersService {
  /** In place of a time: no reminder. */
  static readonly DISABLED = -1;
  static readonly DEFAULT_NOTIFICATION_TIME_CHANGED = 'reminders_default_notification_changed';

  /** The largest unit that fits, as in 2 days for 172,800 seconds. */
  static convertSecondsToValueAndUnit(seconds: number): {
    value: number;
    unit: CoreRemindersUnits;
  } {
    const { MINUTE, HOUR, DAY, WEEK } = CoreRemindersUnits;
    if (seconds <= 0) {
      return { value: seconds, unit: MINUTE };
    }
    const unit = [WEEK, DAY, HOUR].find((length) => seconds % length === 0) ?? MINUTE;

    return { value: Math.round(seconds / unit), unit };
  }

  /** Whether this device can remind anybody. */
  isEnabled(): boolean {
    return CoreLocalNotifications.isPluginAvailable();
  }

  /** How long before an event people are reminded who haven't chosen a time for it, in seconds, or `DISABLED`. */
  async getDefaultNotificationTime(siteId?: string): Promise<number> {
    const site = await CoreSites.getSite(siteId);

    return site.getLocalSiteConfig(DEFAULT_TIME, CoreConstants.CONFIG.calendarreminderdefaultvalue);
  }

  async setDefaultNotificationTime(time: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    if (time !== (await this.getDefaultNotificationTime(site.id))) {
      await site.setLocalSiteConfig(DEFAULT_TIME, time);
      const { DEFAULT_NOTIFICATION_TIME_CHANGED } = CoreRemindersService;
      CoreEvents.trigger(DEFAULT_NOTIFICATION_TIME_CHANGED, { time }, site.id);
    }
  }

  /** The reminders for a date; with a component alone, those for all its dates. */
  async getReminders(
    date: Pick<CoreReminderDate, 'component'> & Partial<CoreReminderDate>,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreReminder[]> {
    const { component, instanceId, type } = date;
    const wanted = {
      component,
      ...(instanceId !== undefined && { instanceId }),
      ...(type !== undefined && { type }),
    };

    return CoreDb.site(siteId).getRecords<CoreReminder>(TABLE, wanted);
  }

  /** Keeps the reminder, and has it shown at its time with these words. Those for dates that are long past go. Answers its id. */
  async addReminder(
    reminder: Omit<CoreReminder, 'id'>,
    words: CoreReminderWords,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<number> {
    const { component, instanceId, type, time, timebefore } = reminder;
    const row = { component, instanceId, type, time, timebefore };
    await this.forgetPast(siteId);
    const id = await CoreDb.site(siteId).insertRecord(TABLE, row);
    await this.schedule({ id, ...row }, words, siteId);

    return id;
  }

  /** For a date that has moved or has other words. Without words, the reminder is kept but not shown. */
  async updateReminder(
    { id, ...row }: CoreReminder,
    words: CoreReminderWords | undefined,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await CoreDb.site(siteId).updateRecords(TABLE, row, { id });
    await CoreLocalNotifications.cancel(row.component, id, siteId);
    if (words) {
      await this.schedule({ id, ...row }, words, siteId);
    }
  }

  async removeReminder(id: number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    const db = CoreDb.site(siteId);
    const reminder = await db.getRecord<CoreReminder>(TABLE, { id });
    if (reminder) {
      await CoreLocalNotifications.cancel(reminder.component, id, siteId);
      await db.deleteRecords(TABLE, { id });
    }
  }

  /** Deletes the reminders for dates that are long past. */
  async forgetPast(siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    await CoreDb.site(siteId).execute(`delete from ${TABLE} where time between 1 and ?`, [
      CoreTimeUtils.timestamp() - REMINDERS_KEPT,
    ]);
  }

  /** One whose time has passed would be shown at once, and help nobody. */
  private async schedule(
    { id, component, instanceId, type, time, timebefore }: CoreReminder,
    { title, text, url }: CoreReminderWords,
    siteId: string,
  ): Promise<void> {
    if (isReminderInTime(time, timebefore)) {
      const at = (time - timebefore) * 1000;
      const data = { component, instanceId, type, ...(url && { url }) };
      await CoreLocalNotifications.schedule({ id, component, siteId, title, text, at, data });
    }
  }

  /** As in "12 hours before"; with `isDefault` it says, too, that the person hasn't chosen this time. */
  getUnitValueLabel(value: number, unit: CoreRemindersUnits, isDefault = false): string {
    const label = this.describeTime(value, unit);

    return isDefault ? Translate.instant('core.reminders.defaulttime', { time: label }) : label;
  }

  private describeTime(value: number, unit: CoreRemindersUnits): string {
    if (value === CoreRemindersService.DISABLED) {
      return Translate.instant('core.reminders.none');
    }

    return value === 0
      ? Translate.instant('core.reminders.atthetime')
      : Translate.instant('core.reminders.timebefore', {
          time: CoreTimeHelper.formatTime(value * unit),
        });
  }
}

/** Whether a reminder that long before a date (all in seconds) is still to come. Without a date, any is. */
export const isReminderInTime = (time: number | undefined, timeBefore: number) =>
  !time || (time - timeBefore) * 1000 > CoreTimeUtils.now();

export const CoreReminders = makeSingleton(CoreRemindersService);
