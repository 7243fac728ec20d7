import { ChangeDetectionStrategy, Component, forwardRef, input, signal } from '@angular/core';
import { type ControlValueAccessor, NG_VALUE_ACCESSOR } from '@angular/forms';

import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';

export interface SelectOption {
  value: string;
  label: string;
}

/** A choice among many, such as countries. The device's own list can be searched by typing. */
@Component({
  selector: 'core-login-select-field',
  template: `
    <label>
      <span [core-mark-required]="required()">{{ label() }}</span>
      <select
        [required]="required()"
        [value]="value()"
        (change)="choose($event)"
        (blur)="tellFormTouched?.()"
      >
        <option value="">{{ placeholder() }}</option>
        @for (option of options(); track option.value) {
          <option [value]="option.value" [selected]="option.value === value()">
            {{ option.label }}
          </option>
        }
      </select>
    </label>
  `,
  styleUrls: ['../site/site-field.scss', './select-field.scss'],
  providers: [
    {
      provide: NG_VALUE_ACCESSOR,
      useExisting: forwardRef(() => CoreLoginSelectFieldComponent),
      multi: true,
    },
  ],
  imports: [CoreMarkRequiredComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreLoginSelectFieldComponent implements ControlValueAccessor {
  readonly label = input.required<string>();
  readonly placeholder = input('');
  readonly options = input.required<SelectOption[]>();
  readonly required = input(false);

  protected readonly value = signal('');
  protected tellFormTouched?: () => void;
  private tellForm?: (value: string) => void;

  writeValue(value: string | null): void {
    this.value.set(value ?? '');
  }

  registerOnChange(callback: (value: string) => void): void {
    this.tellForm = callback;
  }

  registerOnTouched(callback: () => void): void {
    this.tellFormTouched = callback;
  }

  protected choose({ target }: Event): void {
    this.value.set((target as HTMLSelectElement).value);
    this.tellForm?.(this.value());
  }
}
