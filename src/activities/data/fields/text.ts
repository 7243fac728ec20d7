import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';

import { type AddonModDataFieldKind, AddonModDataFieldInput } from './field-kind';

@Component({
  selector: 'addon-mod-data-text-input',
  template: `
    <ion-input
      fill="outline"
      labelPlacement="stacked"
      [label]="field().name"
      [helperText]="isSearch() ? '' : field().description"
      [formControl]="control()"
      [required]="field().required && !isSearch()"
    />
  `,
  imports: [IonInput, ReactiveFormsModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModDataTextInputComponent extends AddonModDataFieldInput<string> {}

export const TEXT: AddonModDataFieldKind<string> = {
  input: AddonModDataTextInputComponent,
  empty: '',
  textOf: (value) => value,
};
