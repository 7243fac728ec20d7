import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreDb } from '@/services/db/db';
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreTimeHelper } from '@/services/time/time-helper';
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

/** Reminders that people set for dates. A tap on one opens the thing that has the date: see `registerClick`. */
@Injectable({ providedIn: 'root' })
export class CoreRemindersService {
  /** In place of a time: no reminder. */
  static readonly DISABLED = -1;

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

  async getReminders(
    { component, instanceId, type }: CoreReminderDate,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreReminder[]> {
    return CoreDb.site(siteId).getRecords<CoreReminder>(TABLE, { component, instanceId, type });
  }

  /** Keeps the reminder, and has it shown at its time with these words. */
  async addReminder(
    reminder: Omit<CoreReminder, 'id'>,
    { title, text }: { title: string; text: string },
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const { component, instanceId, type, time, timebefore } = reminder;
    const row = { component, instanceId, type, time, timebefore };
    const id = await CoreDb.site(siteId).insertRecord(TABLE, row);
    const at = (time - timebefore) * 1000;
    const data = { cmId: instanceId };
    await CoreLocalNotifications.schedule({ id, component, siteId, title, text, at, data });
  }

  async removeReminder(
    { id, component }: Pick<CoreReminder, 'id' | 'component'>,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await CoreLocalNotifications.cancel(component, id, siteId);
    await CoreDb.site(siteId).deleteRecords(TABLE, { id });
  }

  /** As in "12 hours before". */
  getUnitValueLabel(value: number, unit: CoreRemindersUnits): string {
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

export const CoreReminders = makeSingleton(CoreRemindersService);
