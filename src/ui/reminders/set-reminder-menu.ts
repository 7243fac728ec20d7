import { ChangeDetectionStrategy, Component, Input, OnInit } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';

import { CorePopovers } from '@/services/dialogs/popovers';
import { UiPopovers } from '@/services/dialogs/ui-overlays';
import { Translate } from '@/services/lang/translate';
import {
  CoreReminders,
  CoreRemindersService,
  CoreRemindersUnits,
  isReminderInTime,
} from '@/services/reminders/reminders';
import { CoreWait } from '@/services/util/wait';
import type { CoreReminderCustomTime } from './set-reminder-custom';

/** What the menu closes with. */
export interface CoreReminderChoice {
  /** In seconds; nothing for no reminder. */
  timeBefore?: number;
}

export type CoreReminderChoiceInputs = Partial<
  Pick<CoreRemindersSetReminderMenuComponent, 'initialValue' | 'eventTime' | 'noReminderLabel'>
>;

const { DISABLED } = CoreRemindersService;
const { HOUR, MINUTE, DAY } = CoreRemindersUnits;
const PRESETS = [
  { radioValue: '0m', value: 0, unit: MINUTE },
  { radioValue: '1h', value: 1, unit: HOUR },
  { radioValue: '12h', value: 12, unit: HOUR },
  { radioValue: '1d', value: 1, unit: DAY },
];

/** Asks how long before a date somebody wants to be reminded. */
@Component({
  selector: 'core-reminders-set-reminder-menu',
  templateUrl: './set-reminder-menu.html',
  styles: 'h2 { padding: var(--space-4) var(--space-4) 0 }',
  imports: [IonIcon, IonItem, IonLabel, IonList, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreRemindersSetReminderMenuComponent implements OnInit {
  /** The time chosen before, in seconds, or `DISABLED`. Without it, nothing shows as chosen. */
  @Input() initialValue?: number;
  /** The date, in seconds. Reminders that would come too late aren't offered. */
  @Input() eventTime?: number;
  /** The key of the text for "no reminder"; without it there is no such choice. */
  @Input() noReminderLabel = '';

  currentValue?: string;
  customValue = 10;
  customUnits = MINUTE;
  customLabel = '';
  presetOptions: { radioValue: string; label: string; enabled: boolean }[] = [];

  ngOnInit(): void {
    this.presetOptions = PRESETS.map(({ radioValue, value, unit }) => ({
      radioValue,
      label: CoreReminders.getUnitValueLabel(value, unit),
      enabled: isReminderInTime(this.eventTime, unit * value),
    }));
    if (this.initialValue === undefined) {
      return;
    }

    const { value, unit } = CoreRemindersService.convertSecondsToValueAndUnit(this.initialValue);
    const preset = PRESETS.find((option) => option.value === value && option.unit === unit);
    if (value === DISABLED) {
      this.currentValue = 'disabled';
    } else if (preset) {
      this.currentValue = preset.radioValue;
    } else {
      this.showCustom({ value, unit });
    }
  }

  protected setReminder(radioValue: string): void {
    const preset = PRESETS.find((option) => option.radioValue === radioValue);
    void UiPopovers.dismiss(preset && { timeBefore: preset.unit * preset.value });
  }

  protected disableReminder(): void {
    void UiPopovers.dismiss({ timeBefore: undefined });
  }

  protected async setCustom(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const { customValue, customUnits } = this;
    const { CoreRemindersSetReminderCustomComponent } = await import('./set-reminder-custom');
    const chosen = await CorePopovers.open<CoreReminderCustomTime>({
      component: CoreRemindersSetReminderCustomComponent,
      componentProps: { customValue, customUnits, eventTime: this.eventTime },
      label: Translate.instant('core.reminders.customreminder'),
      waitForDismissCompleted: true,
    });
    if (chosen) {
      this.showCustom(chosen);
      await CoreWait.nextTick();
      await UiPopovers.dismiss({ timeBefore: Math.round(chosen.value * chosen.unit) });
    }
  }

  private showCustom({ value, unit }: CoreReminderCustomTime): void {
    this.currentValue = 'custom';
    this.customValue = value;
    this.customUnits = unit;
    this.customLabel = CoreReminders.getUnitValueLabel(value, unit);
  }
}
