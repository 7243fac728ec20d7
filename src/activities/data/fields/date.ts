import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';

import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreDateTimeComponent } from '@/ui/form-controls/date-time';
import { type AddonModDataFieldKind, AddonModDataFieldInput } from './field-kind';

@Component({
  selector: 'addon-mod-data-date-input',
  template: `
    <core-date-time
      presentation="date"
      [label]="field().name"
      [formControl]="control()"
      [required]="field().required && !isSearch()"
    />
    @if (field().description && !isSearch()) {
      <p class="help">{{ field().description }}</p>
    }
  `,
  styleUrl: './field-input.scss',
  imports: [CoreDateTimeComponent, ReactiveFormsModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModDataDateInputComponent extends AddonModDataFieldInput<string> {}

export const DATE: AddonModDataFieldKind<string> = {
  input: AddonModDataDateInputComponent,
  empty: '',
  isChosen: true,
  // The day is the same everywhere, whatever the time there.
  textOf: (value) =>
    value &&
    CoreTimeUtils.userDate(new Date(`${value}T12:00`).getTime(), 'core.strftimedatefullshort'),
};
