import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { UiPopovers } from '@/services/dialogs/ui-overlays';
import { CoreRemindersUnits, isReminderInTime } from '@/services/reminders/reminders';
import { CoreInputErrorsComponent } from '../form-controls/input-errors';

/** What the popover closes with. */
export interface CoreReminderCustomTime {
  value: number;
  unit: CoreRemindersUnits;
}

/** Asks for a time before a date, as a number and its unit. */
@Component({
  selector: 'core-reminders-set-reminder-custom',
  templateUrl: './set-reminder-custom.html',
  styles: `
    form {
      display: grid;
      gap: var(--space-4);
      padding: var(--space-4);
    }
    div {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: var(--space-3);
      align-items: center;
    }
    ion-button {
      margin: 0;
    }
  `,
  imports: [
    CoreInputErrorsComponent,
    FormsModule,
    IonButton,
    IonInput,
    IonSelect,
    IonSelectOption,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreRemindersSetReminderCustomComponent {
  @Input() customValue = 10;
  @Input() customUnits = CoreRemindersUnits.MINUTE;
  /** The date, in seconds. A reminder that would come too late can't be set. */
  @Input() eventTime?: number;

  protected problem?: string;

  protected readonly units = [
    { value: CoreRemindersUnits.MINUTE, label: 'core.minutes' },
    { value: CoreRemindersUnits.HOUR, label: 'core.hours' },
    { value: CoreRemindersUnits.DAY, label: 'core.days' },
    { value: CoreRemindersUnits.WEEK, label: 'core.weeks' },
  ];

  protected set(): void {
    // The field gives a text, or null when it is empty.
    const value = Math.abs(parseFloat(String(this.customValue)));
    if (!Number.isFinite(value)) {
      this.problem = 'core.reminders.novalue';
    } else if (!isReminderInTime(this.eventTime, value * this.customUnits)) {
      this.problem = 'core.reminders.toolate';
    } else {
      void UiPopovers.dismiss({ value, unit: this.customUnits });
    }
  }

  protected cancel(): void {
    void UiPopovers.dismiss();
  }
}
