import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { Translate } from '@/services/lang/translate';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
import { type AddonModDataFieldKind, AddonModDataFieldInput } from './field-kind';

@Component({
  selector: 'addon-mod-data-menu-input',
  template: `
    <ion-select
      fill="outline"
      labelPlacement="stacked"
      interface="popover"
      [interfaceOptions]="{ alignment: 'start', arrow: false }"
      [helperText]="isSearch() ? '' : field().description"
      [formControl]="control()"
    >
      <span slot="label" [core-mark-required]="field().required && !isSearch()">{{
        field().name
      }}</span>
      <ion-select-option value="">
        {{ (isSearch() ? 'core.all' : 'addon.mod_data.nochoice') | translate }}
      </ion-select-option>
      @for (option of field().options; track option) {
        <ion-select-option [value]="option">{{ option }}</ion-select-option>
      }
    </ion-select>
  `,
  imports: [
    CoreMarkRequiredComponent,
    IonSelect,
    IonSelectOption,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModDataMenuInputComponent extends AddonModDataFieldInput<string> {}

/** One of a list. */
export const MENU: AddonModDataFieldKind<string> = {
  input: AddonModDataMenuInputComponent,
  empty: '',
  isChosen: true,
  textOf: (value) => value,
};

@Component({
  selector: 'addon-mod-data-several-input',
  template: `
    <fieldset>
      <legend [core-mark-required]="field().required && !isSearch()">{{ field().name }}</legend>
      @for (option of field().options; track option) {
        <ion-checkbox
          justify="start"
          labelPlacement="end"
          [checked]="control().value.includes(option)"
          (ionChange)="choose(option, $event.detail.checked)"
          >{{ option }}</ion-checkbox
        >
      }
      @if (field().description && !isSearch()) {
        <p class="help">{{ field().description }}</p>
      }
    </fieldset>
  `,
  styleUrl: './field-input.scss',
  imports: [CoreMarkRequiredComponent, IonCheckbox],
  // The form changes the value, as when it shows a draft.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModDataSeveralInputComponent extends AddonModDataFieldInput<string[]> {
  protected choose(option: string, isChosen: boolean): void {
    const chosen = this.control().value;
    if (chosen.includes(option) !== isChosen) {
      this.control().setValue(
        (this.field().options ?? []).filter((other) =>
          other === option ? isChosen : chosen.includes(other),
        ),
      );
    }
  }
}

/** Several of a list. */
export const SEVERAL: AddonModDataFieldKind<string[]> = {
  input: AddonModDataSeveralInputComponent,
  empty: [],
  isChosen: true,
  textOf: (value) => value.join(', '),
};

@Component({
  selector: 'addon-mod-data-checkbox-input',
  template: `
    <ion-checkbox
      justify="start"
      labelPlacement="end"
      [checked]="!!control().value"
      (ionChange)="control().setValue($event.detail.checked ? '1' : '')"
      ><span [core-mark-required]="field().required && !isSearch()">{{
        field().name
      }}</span></ion-checkbox
    >
    @if (field().description && !isSearch()) {
      <p class="help">{{ field().description }}</p>
    }
  `,
  styleUrl: './field-input.scss',
  imports: [CoreMarkRequiredComponent, IonCheckbox],
  // The form changes the value, as when it shows a draft.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModDataCheckboxInputComponent extends AddonModDataFieldInput<string> {}

export const CHECKBOX: AddonModDataFieldKind<string> = {
  input: AddonModDataCheckboxInputComponent,
  empty: '',
  isChosen: true,
  textOf: (value) => (value ? Translate.instant('core.yes') : ''),
};
