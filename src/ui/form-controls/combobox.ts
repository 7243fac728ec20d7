import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  forwardRef,
  input,
  model,
  output,
  signal,
} from '@angular/core';
import { type ControlValueAccessor, NG_VALUE_ACCESSOR } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';

import { Translate } from '@/services/lang/translate';
import { CoreModals, type CoreModalOptions } from '@/services/dialogs/modals';

/**
 * Chooses one of several values: from a list that drops down, with the `ion-select-option` elements inside the tags, or
 * with `interface="modal"` from a modal of the caller. Works with `selection` and `onChange`, and as a form control.
 */
@Component({
  selector: 'core-combobox',
  templateUrl: './combobox.html',
  styleUrl: './combobox.scss',
  imports: [IonIcon, IonSelect],
  providers: [
    {
      provide: NG_VALUE_ACCESSOR,
      useExisting: forwardRef(() => CoreComboboxComponent),
      multi: true,
    },
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreComboboxComponent implements ControlValueAccessor {
  readonly interface = input<'popover' | 'modal'>('popover');
  readonly label = input<string>(Translate.instant('core.show'));
  readonly disabled = input(false, { transform: booleanAttribute });
  /** In a modal combobox this is also the text that shows; the caller changes it. */
  readonly selection = model<unknown>('');
  /** Shown in place of the chosen text. */
  readonly icon = input<string>();
  readonly modalOptions = input<CoreModalOptions>();
  /** The id that the list in the modal gets. */
  readonly listboxId = input('');
  /** For forms that are read by the names of their fields. */
  readonly name = input('');

  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onChange = output<unknown>();

  protected expanded = false;
  protected readonly isDisabledByForm = signal(false);
  private touched = false;
  private tellForm?: (value: unknown) => void;
  private tellFormTouched?: () => void;

  writeValue(value: unknown): void {
    this.selection.set(value);
  }

  registerOnChange(callback: (value: unknown) => void): void {
    this.tellForm = callback;
  }

  registerOnTouched(callback: () => void): void {
    this.tellFormTouched = callback;
  }

  setDisabledState(isDisabled: boolean): void {
    this.isDisabledByForm.set(isDisabled);
  }

  protected touch(): void {
    if (!this.touched) {
      this.touched = true;
      this.tellFormTouched?.();
    }
  }

  protected choose(value: unknown): void {
    this.selection.set(value);
    this.report(value);
  }

  protected async openModal(): Promise<void> {
    const options = this.modalOptions();
    this.touch();
    if (this.expanded || !options) {
      return;
    }

    this.expanded = true;
    try {
      const id = this.listboxId();
      const value = await CoreModals.openModal<unknown>({ ...options, ...(id && { id }) });
      if (value !== undefined && value !== null && value !== '') {
        this.report(value);
      }
    } finally {
      this.expanded = false;
    }
  }

  private report(value: unknown): void {
    this.touch();
    this.onChange.emit(value);
    this.tellForm?.(value);
  }
}
