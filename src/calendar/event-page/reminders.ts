import {
  ChangeDetectionStrategy,
  Component,
  input,
  OnChanges,
  OnDestroy,
  OnInit,
  SimpleChanges,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CorePlatform } from '@/platform/platform';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { listen } from '@/services/events/events';
import { CoreReminders, CoreRemindersService } from '@/services/reminders/reminders';
import { CoreSites } from '@/services/sites/sites';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { chooseReminder } from '@/ui/reminders/choose-reminder';
import type { AddonCalendarEvent } from '../event';
import { AddonCalendar } from '../services/calendar';
import { AddonCalendarReminders, describeReminder } from '../services/event-reminders';

const CLOCK = 5000;

/** When the person wants to be reminded of an event. */
@Component({
  selector: 'addon-calendar-event-reminders',
  templateUrl: './reminders.html',
  styleUrl: './reminders.scss',
  imports: [CoreNoticeComponent, IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonCalendarEventRemindersComponent implements OnInit, OnChanges, OnDestroy {
  readonly event = input.required<AddonCalendarEvent>();

  /** Nothing until they were read. */
  protected reminders?: { id: number; timestamp: number; label: string; sublabel: string }[];
  protected currentTime = CoreTimeUtils.timestamp();
  protected isEnabled = CoreReminders.isEnabled();
  protected isAllowed = true;
  protected canScheduleExactAlarms = true;
  protected isWarningHidden = false;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly clock = setInterval(() => (this.currentTime = CoreTimeUtils.timestamp()), CLOCK);

  constructor() {
    listen(
      CoreRemindersService.DEFAULT_NOTIFICATION_TIME_CHANGED,
      () => void this.load(),
      this.siteId,
    );
    CorePlatform.resume.pipe(takeUntilDestroyed()).subscribe(() => void this.checkAlarms());
  }

  async ngOnInit(): Promise<void> {
    await this.checkAlarms();
  }

  async ngOnChanges({ event }: SimpleChanges<this>): Promise<void> {
    if (event?.previousValue?.id !== this.event().id) {
      this.reminders = undefined;
    }
    await this.load();
  }

  ngOnDestroy(): void {
    clearInterval(this.clock);
  }

  protected async addReminder(tap: Event): Promise<void> {
    const event = this.event();
    const choice = await chooseReminder(tap, {
      // Those of a series are for its later events, too.
      eventTime: event.repeatid ? undefined : event.timestart,
    });
    if (choice?.timeBefore === undefined) {
      return;
    }
    await this.change(async () => {
      await AddonCalendar.addReminder(event, choice.timeBefore!, this.siteId);
      await this.allow();
    });
  }

  protected async deleteReminder(id: number): Promise<void> {
    try {
      await CoreDomUtils.showDeleteConfirm();
    } catch {
      return;
    }
    await this.change(() => CoreReminders.removeReminder(id, this.siteId));
  }

  /** Asks the browser for its permission, where it can still be had. */
  protected async allow(): Promise<void> {
    if (!(await CoreLocalNotifications.hasNotificationsPermission())) {
      await CoreLocalNotifications.openNotificationSettings();
    }
    this.isAllowed = await CoreLocalNotifications.hasNotificationsPermission();
  }

  protected async turnOn(): Promise<void> {
    await this.change(() => this.allow());
  }

  protected async hideWarning(): Promise<void> {
    this.isWarningHidden = true;
    await CoreConfig.set(CoreConstants.DONT_SHOW_EXACT_ALARMS_WARNING, 1);
  }

  protected async openAlarmSettings(): Promise<void> {
    await CoreLocalNotifications.openAlarmSettings();
  }

  private async change(action: () => Promise<void>): Promise<void> {
    try {
      await action();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
    await this.load();
  }

  private async load(): Promise<void> {
    if (!this.isEnabled) {
      return;
    }
    const event = this.event();
    // The first look at an event gives it the usual reminder.
    if (!event.deleted) {
      await CoreUtils.ignoreErrors(AddonCalendarReminders.follow([event], this.siteId));
    }
    const reminders = await AddonCalendarReminders.getReminders(event.id, this.siteId);
    if (event === this.event()) {
      this.reminders = reminders.map(describeReminder).sort((a, b) => a.timestamp - b.timestamp);
    }
  }

  private async checkAlarms(): Promise<void> {
    const { DONT_SHOW_EXACT_ALARMS_WARNING } = CoreConstants;
    [this.isAllowed, this.canScheduleExactAlarms, this.isWarningHidden] = await Promise.all([
      CoreLocalNotifications.hasNotificationsPermission(),
      CoreLocalNotifications.canScheduleExactAlarms(),
      CoreConfig.get(DONT_SHOW_EXACT_ALARMS_WARNING, 0).then((value) => !!value),
    ]);
  }
}
