import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  forwardRef,
  input,
  model,
  signal,
  ViewEncapsulation,
} from '@angular/core';
import { type ControlValueAccessor, NG_VALUE_ACCESSOR } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';

import { CoreTimeUtils } from '@/services/time/time-utils';

/** How much of a value such as "2026-03-05T09:30:00" the device's own fields take. */
const LENGTHS = { date: 'YYYY-MM-DD'.length, 'date-time': 'YYYY-MM-DDTHH:mm'.length };

/**
 * Chooses a date, or a date and time, with the picker of the device. The value is a text in the form that
 * `CoreTimeUtils.toDatetimeFormat` gives, without the time when only a date is asked for; null while the field is empty.
 */
@Component({
  selector: 'core-date-time',
  template: `
    <ion-input
      fill="outline"
      labelPlacement="stacked"
      [name]="nameless"
      [label]="label()"
      [type]="presentation() === 'date' ? 'date' : 'datetime-local'"
      [min]="shorten(min() ?? earliest)"
      [max]="shorten(max() ?? latest)"
      [disabled]="disabled() || isDisabledByForm()"
      [required]="required()"
      [value]="shorten(value())"
      (ionInput)="change($event.detail.value)"
      (ionBlur)="tellFormTouched?.()"
    />
    @if (written(); as text) {
      <span class="core-date-time-text" aria-hidden="true">{{ text }}</span>
    }
    @if (name(); as fieldName) {
      <input type="hidden" [name]="fieldName" [value]="value() ?? ''" />
    }
  `,
  styles: `
    core-date-time {
      display: grid;
      grid-template-columns: minmax(0, 1fr);

      // With large letters the date takes two lines, and the field grows with it.
      > ion-input.md {
        display: grid;
        grid-template-columns: inherit;
        grid-area: 1 / 1;
      }
    }
    .core-date-time-text {
      grid-area: 1 / 1;
      align-self: center;
      // Clear of the label above and the icon beside it.
      padding-block: var(--text-small);
      padding-inline: var(--space-4) calc(2 * var(--space-4) + 1rem);
      pointer-events: none;
    }
    // The device's own way of writing shows only while people change the date.
    core-date-time:has(.core-date-time-text) {
      &:not(:focus-within) .native-input {
        -webkit-text-fill-color: transparent;
      }
      &:focus-within .core-date-time-text {
        visibility: hidden;
      }
      &:has(:disabled) .core-date-time-text {
        color: var(--text-quiet);
      }
    }
  `,
  encapsulation: ViewEncapsulation.None,
  imports: [IonInput],
  providers: [
    {
      provide: NG_VALUE_ACCESSOR,
      useExisting: forwardRef(() => CoreDateTimeComponent),
      multi: true,
    },
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreDateTimeComponent implements ControlValueAccessor {
  readonly label = input<string>();
  readonly presentation = input<'date' | 'date-time'>('date-time');
  readonly value = model<string | null>(null);
  readonly min = input<string>();
  readonly max = input<string>();
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly required = input(false, { transform: booleanAttribute });
  /** For forms that are read by the names of their fields. */
  readonly name = input('');

  /** The kit would make a name up, and this field has another value than the form is to get. */
  protected readonly nameless = undefined as unknown as string;
  protected readonly earliest = CoreTimeUtils.getDatetimeDefaultMin();
  protected readonly latest = CoreTimeUtils.getDatetimeDefaultMax();
  /** The value as the app writes dates everywhere. */
  protected readonly written = computed(() => {
    const isDay = this.presentation() === 'date';
    // Without a time, it would be midnight in Greenwich.
    const time = this.value()
      ? Date.parse(this.shorten(this.value()) + (isDay ? 'T12:00' : ''))
      : NaN;

    return Number.isNaN(time)
      ? ''
      : CoreTimeUtils.userDate(time, isDay ? 'core.strftimedatefullshort' : undefined);
  });
  protected readonly isDisabledByForm = signal(false);
  protected tellFormTouched?: () => void;
  private tellForm?: (value: string | null) => void;

  writeValue(value: string | null): void {
    this.value.set(value || null);
  }

  registerOnChange(callback: (value: string | null) => void): void {
    this.tellForm = callback;
  }

  registerOnTouched(callback: () => void): void {
    this.tellFormTouched = callback;
  }

  setDisabledState(isDisabled: boolean): void {
    this.isDisabledByForm.set(isDisabled);
  }

  protected shorten(value: string | null): string {
    return value?.slice(0, LENGTHS[this.presentation()]) ?? '';
  }

  protected change(chosen: string | number | null | undefined): void {
    const isTimeAsked = this.presentation() === 'date-time';
    const value = chosen ? `${chosen}${isTimeAsked ? ':00' : ''}` : null;
    this.value.set(value);
    this.tellForm?.(value);
  }
}
