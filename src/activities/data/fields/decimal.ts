import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  input,
  linkedSignal,
  model,
} from '@angular/core';
import { IonInput } from '@ionic/angular/ion-input';

import { formatDecimal, parseDecimal } from '@/services/util/numbers';
import { numberKeyboard } from '@/ui/form-controls/number-keyboard';

/** Takes a number as people write it in their language. The value has a point, or is what can't be read as a number. */
@Component({
  selector: 'addon-mod-data-decimal',
  template: `
    <ion-input
      fill="outline"
      labelPlacement="stacked"
      [inputmode]="keyboard"
      [label]="label()"
      [helperText]="help()"
      [required]="required()"
      [value]="written()"
      (ionInput)="read($event.detail.value)"
    />
  `,
  imports: [IonInput],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModDataDecimalComponent {
  readonly label = input.required<string>();
  readonly help = input('');
  readonly required = input(false, { transform: booleanAttribute });
  readonly value = model('');

  protected readonly keyboard = numberKeyboard();

  /** What somebody types stays as it is. */
  protected readonly written = linkedSignal<string, string>({
    source: this.value,
    computation: (value, former) =>
      former && readDecimal(former.value) === value ? former.value : writeDecimal(value),
  });

  protected read(text: string | number | null | undefined): void {
    this.written.set(String(text ?? ''));
    this.value.set(readDecimal(this.written()));
  }
}

export const isDecimal = (value: string): boolean => Number.isFinite(Number(value));

export function writeDecimal(value: string): string {
  return value && isDecimal(value) ? formatDecimal(Number(value)) : value;
}

function readDecimal(text: string): string {
  return String(parseDecimal(text) ?? text.trim());
}
