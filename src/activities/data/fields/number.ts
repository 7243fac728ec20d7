import { ChangeDetectionStrategy, Component } from '@angular/core';

import { AddonModDataDecimalComponent, isDecimal, writeDecimal } from './decimal';
import { type AddonModDataFieldKind, AddonModDataFieldInput } from './field-kind';

@Component({
  selector: 'addon-mod-data-number-input',
  template: `
    <addon-mod-data-decimal
      [label]="field().name"
      [help]="isSearch() ? '' : field().description"
      [required]="field().required && !isSearch()"
      [value]="control().value"
      (valueChange)="control().setValue($event)"
    />
  `,
  imports: [AddonModDataDecimalComponent],
  // The form changes the value, as when it shows a draft.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModDataNumberInputComponent extends AddonModDataFieldInput<string> {}

export const NUMBER: AddonModDataFieldKind<string> = {
  input: AddonModDataNumberInputComponent,
  empty: '',
  isChosen: true,
  textOf: writeDecimal,
  findProblem: (value) => (isDecimal(value) ? undefined : 'addon.mod_data.notanumber'),
};
