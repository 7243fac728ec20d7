import { Injectable } from '@angular/core';
import { filter } from 'rxjs';

import { CorePlatform } from '@/platform/platform';
import { makeSingleton } from '@/platform/singleton';
import { SystemNotifications } from '@/platform/system-notifications';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import type { CoreDbSchema } from '@/services/db/schema';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { CoreFeatures } from '@/services/features/features';
import { Translate } from '@/services/lang/translate';
import { CORE_REMINDER_TAPS } from '@/services/reminders/reminder-tap';
import { CoreSites } from '@/services/sites/sites';
import { CoreStartup } from '@/services/startup';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreLogger } from '@/services/util/logger';
import { CoreTaskQueue } from '@/services/util/task-queue';

export interface CoreLocalNotification {
  /** Names the notification together with its component and site. */
  id: number;
  component: string;
  siteId: string;
  title: string;
  text: string;
  /** When to show it, in milliseconds. */
  at: number;
  /** For the component, when the user taps the notification. When none listens, its `url` opens. */
  data?: Record<string, unknown>;
}

export type CoreTappedNotification = Omit<CoreLocalNotification, 'title' | 'text' | 'at'>;

type NotificationRow = Omit<CoreLocalNotification, 'data'> & { data: string };

const TABLE = 'local_notifications';
const SCHEMA: CoreDbSchema = {
  name: 'CoreLocalNotificationsProvider',
  version: 1,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'siteId', type: 'TEXT', notNull: true },
        { name: 'component', type: 'TEXT', notNull: true },
        { name: 'id', type: 'INTEGER', notNull: true },
        { name: 'title', type: 'TEXT', notNull: true },
        { name: 'text', type: 'TEXT', notNull: true },
        { name: 'at', type: 'INTEGER', notNull: true },
        { name: 'data', type: 'TEXT', notNull: true },
      ],
      primaryKeys: ['siteId', 'component', 'id'],
      indexes: [['at']],
    },
  ],
};

/** After this time a reminder that couldn't be shown helps nobody. */
const TOO_LATE = CoreConstants.MILLISECONDS_WEEK;
/** Timers can't wait longer than about 24 days. */
const LONGEST_TIMER = 20 * CoreConstants.MILLISECONDS_DAY;

/**
 * Notifications that the app shows at a certain time. A browser can't wake the app for them: they are kept in the
 * database, and appear when they are due while the app runs, else when it next starts or comes back.
 */
@Injectable({ providedIn: 'root' })
export class CoreLocalNotificationsProvider {
  private readonly logger = CoreLogger.getInstance('CoreLocalNotificationsProvider');
  private readonly work = new CoreTaskQueue();
  private readonly clickHandlers = new Map<
    string,
    (notification: CoreTappedNotification) => void
  >();
  private nextLook = Infinity;
  private timer?: ReturnType<typeof setTimeout>;

  async initializeDatabase(): Promise<void> {
    await this.database();
  }

  async initialize(): Promise<void> {
    CorePlatform.resume.subscribe(() => void this.showDue());
    SystemNotifications.taps
      .pipe(filter((tapped): tapped is CoreTappedNotification => 'siteId' in (tapped as object)))
      .subscribe((tapped) =>
        this.openTapped(tapped).catch((error) => CoreDomUtils.showErrorModal(error)),
      );
    void this.showDue();
  }

  /** Whether this device can show notifications at all. */
  isPluginAvailable(): boolean {
    return SystemNotifications.isAvailable();
  }

  /** Whether the user lets the app show notifications. */
  async hasNotificationsPermission(): Promise<boolean> {
    return SystemNotifications.isAllowed();
  }

  /** Lets the user turn notifications on. Fails with what to do where the app may not ask (again). */
  async openNotificationSettings(): Promise<void> {
    if (!(await SystemNotifications.askPermission())) {
      throw new CoreError(Translate.instant('core.notificationsblocked'));
    }
    CoreEvents.trigger(CoreEvents.NOTIFICATIONS_ALLOWED);
    await this.showDue();
  }

  /** Whether notifications can come at their exact time. No browser has a switch for it. */
  async canScheduleExactAlarms(): Promise<boolean> {
    return true;
  }

  /** Opens the device's setting for exact times, where there is one. */
  async openAlarmSettings(): Promise<void> {}

  /** Whether the app can make its notifications silent. */
  canDisableSound(): boolean {
    return this.isPluginAvailable();
  }

  /** Shows the notification at its time, in place of an earlier one with the same id, component and site. */
  async schedule({ data = {}, ...notification }: CoreLocalNotification): Promise<void> {
    const row: NotificationRow = { ...notification, data: JSON.stringify(data) };
    const database = await this.database();
    if (!CoreDb.isRemoved(notification.siteId)) {
      await database.insertRecord(TABLE, row);
      this.lookAgainAt(notification.at);
    }
  }

  /** Forgets a notification that hasn't been shown. */
  async cancel(component: string, id: number, siteId: string): Promise<void> {
    await (await this.database()).deleteRecords(TABLE, { component, id, siteId });
  }

  /** The same for all notifications of a site. */
  async cancelSiteNotifications(siteId: string): Promise<void> {
    await (await this.database()).deleteRecords(TABLE, { siteId });
  }

  /** Plans all pending notifications again. Whether they make a sound is read when they are shown. */
  async rescheduleAll(): Promise<void> {
    await this.showDue();
  }

  /** Calls back when the user taps a notification of the component. Features say so in data, with `provideReminderTap`. */
  registerClick(component: string, callback: (notification: CoreTappedNotification) => void): void {
    this.clickHandlers.set(component, callback);
  }

  private async showDue(): Promise<void> {
    try {
      await this.work.run(() => this.showDueNow());
    } catch (error) {
      this.logger.warn('Notifications have to wait', error);
    }
  }

  private async showDueNow(): Promise<void> {
    this.nextLook = Infinity;
    const db = await this.database();
    const now = CoreTimeUtils.now();
    await db.execute(`delete from ${TABLE} where at < ?`, [now - TOO_LATE]);

    const [next] = await db.select<{ at: number | null }>(
      `select min(at) as at from ${TABLE} where at > ?`,
      [now],
    );
    this.lookAgainAt(next.at ?? Infinity);

    if (SystemNotifications.isAllowed()) {
      const isSilent = !(await CoreConfig.get(CoreConstants.SETTINGS_NOTIFICATION_SOUND, true));
      const readNext = () =>
        db.select<NotificationRow>(`select * from ${TABLE} where at <= ? order by at limit 1`, [
          now,
        ]);
      // Each is read anew: another tab may have had the databases meanwhile, and shown it.
      for (let [row] = await readNext(); row; [row] = await readNext()) {
        await this.show(row, isSilent);
        // It may have got a new time meanwhile.
        const { siteId, component, id, at } = row;
        await db.deleteRecords(TABLE, { siteId, component, id, at });
      }
    }
  }

  private async show(
    { siteId, component, id, title, text, data }: NotificationRow,
    isSilent: boolean,
  ): Promise<void> {
    const tapped: CoreTappedNotification = { siteId, component, id, data: JSON.parse(data) };

    await SystemNotifications.show({
      title,
      text,
      tag: [siteId, component, id].join('|'),
      isSilent,
      data: tapped,
    });
  }

  private lookAgainAt(time: number): void {
    if (time >= this.nextLook) {
      return;
    }
    this.nextLook = time;
    clearTimeout(this.timer);
    this.timer = setTimeout(
      () => this.showDue(),
      Math.min(time - CoreTimeUtils.now(), LONGEST_TIMER),
    );
  }

  private async openTapped(tapped: CoreTappedNotification): Promise<void> {
    await CoreStartup.donePromise;
    // Whoever listens may not be loaded yet, as when nobody is signed in.
    await CoreFeatures.load();
    const { component } = tapped;
    const announced = CoreFeatures.collect(CORE_REMINDER_TAPS).find(
      (tap) => tap.component === component,
    );
    const open = this.clickHandlers.get(component) ?? announced?.open;
    if (open) {
      open(tapped);
    } else if (typeof tapped.data?.['url'] === 'string') {
      await CoreSites.visitLink(tapped.data['url'], { siteId: tapped.siteId });
    }
  }

  private database(): Promise<CoreDatabase> {
    return CoreDb.applySchemas(CoreDb.app(), [SCHEMA]);
  }
}

export const CoreLocalNotifications = makeSingleton(CoreLocalNotificationsProvider);
