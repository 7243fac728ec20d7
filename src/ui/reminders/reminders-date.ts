import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  input,
  OnChanges,
  signal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';

import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreReminders, type CoreReminder } from '@/services/reminders/reminders';
import { CoreSites } from '@/services/sites/sites';
import { CorePresent } from '@/services/time/present';
import { nameAction } from '../name-action';
import { CoreDateInCoursePipe } from '../pipes/date-in-course';
import { CoreFormatDatePipe } from '../pipes/format-date';
import { chooseReminder } from './choose-reminder';

/** A date with its name, and a bell with which people have themselves reminded of it while it is still to come. */
@Component({
  selector: 'core-reminders-date',
  templateUrl: './reminders-date.html',
  styleUrl: './reminders-date.scss',
  imports: [CoreDateInCoursePipe, CoreFormatDatePipe, IonButton, IonIcon],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreRemindersDateComponent implements OnChanges {
  /** What has the date. Taps on the reminder go to whoever listens for this component. */
  readonly component = input.required<string>();
  readonly instanceId = input.required<number>();
  /** Which of its dates it is. */
  readonly type = input.required<string>();
  /** The name of the date, such as "Opens:". */
  readonly label = input('');
  /** In seconds. */
  readonly time = input.required<number>();
  /** When the course begins, in seconds, if the date follows from that. */
  readonly relativeTo = input<number>();
  /** Whether the day alone may be meant, when the time is midnight. */
  readonly mayBeDay = input(false, { transform: booleanAttribute });
  /** What the reminder calls the thing. */
  readonly title = input('');
  /** The thing's page on the site, for taps on the reminder when nobody listens for the component. */
  readonly url = input<string>();

  protected readonly reminder = signal<CoreReminder | undefined>(undefined);
  /** Until then, nobody knows whether there is one. */
  protected readonly isRead = signal(false);

  private readonly siteId = CoreSites.getCurrentSiteId();

  async ngOnChanges(): Promise<void> {
    if (!this.canRemind) {
      return;
    }
    await this.load();
    const reminder = this.reminder();
    if (reminder && reminder.time !== this.time()) {
      // The site has moved the date.
      await CoreReminders.removeReminder(reminder.id, this.siteId);
      await this.remind(reminder.timebefore);
    }
  }

  protected get isDay(): boolean {
    const date = new Date(this.time() * 1000);

    return this.mayBeDay() && !date.getHours() && !date.getMinutes();
  }

  protected get canRemind(): boolean {
    return CoreReminders.isEnabled() && this.time() * 1000 > CorePresent.now();
  }

  protected get actionLabel(): string {
    return nameAction(
      this.reminder() ? 'core.reminders.removereminder' : 'core.reminders.setareminder',
      this.label(),
    );
  }

  protected async toggle(event: Event): Promise<void> {
    event.stopPropagation();
    try {
      const reminder = this.reminder();
      if (reminder) {
        await CoreReminders.removeReminder(reminder.id, this.siteId);
        this.reminder.set(undefined);
      } else {
        await this.choose(event);
      }
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  private async choose(event: Event): Promise<void> {
    const choice = await chooseReminder(event, { eventTime: this.time() });
    if (choice?.timeBefore === undefined) {
      return;
    }
    if (!(await CoreLocalNotifications.hasNotificationsPermission())) {
      await CoreLocalNotifications.openNotificationSettings();
    }
    await this.remind(choice.timeBefore);
    await CoreToasts.show({ message: 'core.reminders.reminderset', translateMessage: true });
  }

  private async remind(timebefore: number): Promise<void> {
    const date = this.isDay
      ? new CoreFormatDatePipe().transform(this.time() * 1000, 'strftimedatefullshort')
      : new CoreDateInCoursePipe().transform(this.time());
    await CoreReminders.addReminder(
      {
        component: this.component(),
        instanceId: this.instanceId(),
        type: this.type(),
        time: this.time(),
        timebefore,
      },
      { title: this.title(), text: `${this.label()} ${date}`, url: this.url() },
      this.siteId,
    );
    await this.load();
  }

  private async load(): Promise<void> {
    const date = { component: this.component(), instanceId: this.instanceId(), type: this.type() };
    const [reminder] = await CoreReminders.getReminders(date, this.siteId);
    this.reminder.set(reminder);
    this.isRead.set(true);
  }
}
