import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { type AbstractControl, FormControl, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonInput } from '@ionic/angular/ion-input';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreSignupProfileField } from '@/services/sites/accounts.contract';
import { CoreDateTimeComponent } from '@/ui/form-controls/date-time';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreLoginSelectFieldComponent } from './select-field';

/** Asks for what a site wants to know beside the usual. */
@Component({
  selector: 'core-login-profile-field',
  templateUrl: './profile-field.html',
  styles: `
    :host {
      display: block;
    }
    ion-checkbox::part(label) {
      white-space: normal;
    }
  `,
  imports: [
    CoreDateTimeComponent,
    CoreInputErrorsComponent,
    CoreLoginSelectFieldComponent,
    IonCheckbox,
    IonInput,
    IonTextarea,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginProfileFieldComponent {
  readonly field = input.required<CoreSignupProfileField>();
  readonly control = input.required<FormControl>();

  protected readonly label = computed(
    () => this.field().name + (this.field().required ? ' *' : ''),
  );
  protected readonly options = computed(() =>
    (this.field().param1 ?? '')
      .split('\n')
      .map((line) => line.trim())
      .filter(Boolean)
      .map((line) => ({ value: line, label: line })),
  );
}

/** The control for a field of the site, with the value that the site suggests. */
export function makeProfileControl(field: CoreSignupProfileField): AbstractControl {
  const { datatype, defaultdata = '', required } = field;
  if (datatype === 'checkbox') {
    const isTicked = defaultdata === '1';
    return new FormControl(isTicked, required ? Validators.requiredTrue : undefined);
  }

  // A date as the site writes it is no date for a field.
  const value = datatype === 'datetime' ? null : defaultdata;
  return new FormControl(value, required ? Validators.required : undefined);
}
