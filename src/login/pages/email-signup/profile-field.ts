import {
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  OnInit,
  type Type,
} from '@angular/core';
import { type AbstractControl, FormControl, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonInput } from '@ionic/angular/ion-input';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreSignupProfileField } from '@/services/sites/accounts.contract';
import { CoreUserProfileFieldDelegate } from '@/services/user/profile-field-delegate';
import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import { CoreDateTimeComponent } from '@/ui/form-controls/date-time';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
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
    CoreDynamicComponent,
    CoreInputErrorsComponent,
    CoreLoginSelectFieldComponent,
    CoreMarkRequiredComponent,
    IonCheckbox,
    IonInput,
    IonTextarea,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginProfileFieldComponent implements OnInit {
  readonly field = input.required<CoreSignupProfileField>();
  readonly control = input.required<FormControl>();
  /** What the site has found wrong with it. */
  readonly errorText = input<string>();

  /** That of the field's kind, when it has one of its own. */
  protected component?: Type<unknown>;

  protected readonly isRequired = computed(() => !!this.field().required);
  protected readonly messages = { years: 'core.login.wrongyears' };
  protected readonly limits = computed(() => limitsOf(this.field()));
  protected readonly options = computed(() =>
    (this.field().param1 ?? '')
      .split('\n')
      .map((line) => line.trim())
      .filter(Boolean)
      .map((line) => ({ value: line, label: line })),
  );

  async ngOnInit(): Promise<void> {
    this.component = await CoreUserProfileFieldDelegate.getComponentFor(this.field().datatype);
  }

  protected get data(): object {
    return {
      field: this.field(),
      edit: true,
      signup: true,
      registerAuth: 'email',
      form: this.control().parent,
    };
  }
}

/** The first and the last moment that a date field takes. The site gives their years. */
function limitsOf({ param1, param2 }: CoreSignupProfileField): { min?: string; max?: string } {
  const yearOf = (param?: string) => (Number(param) > 0 ? param!.trim().padStart(4, '0') : '');
  const [first, last] = [yearOf(param1), yearOf(param2)];

  return {
    min: first ? `${first}-01-01T00:00:00` : undefined,
    max: last ? `${last}-12-31T23:59:59` : undefined,
  };
}

/** The control for a field of the site, with the value that the site suggests. */
export function makeProfileControl(field: CoreSignupProfileField): AbstractControl {
  const { datatype, defaultdata = '', required } = field;
  if (datatype === 'checkbox') {
    const isTicked = defaultdata === '1';
    return new FormControl(isTicked, required ? Validators.requiredTrue : undefined);
  }

  const validators = required ? [Validators.required] : [];
  if (datatype !== 'datetime') {
    return new FormControl(defaultdata, validators);
  }

  // People can also type a date. The one that the site suggests isn't written as fields want it.
  const { min = '', max = '' } = limitsOf(field);
  const years = `${min.slice(0, 4)}–${max.slice(0, 4)}`;
  const isWithin = ({ value }: AbstractControl) =>
    !value || (value >= min.slice(0, value.length) && (!max || value <= max))
      ? null
      : { years: { max: years } };
  return new FormControl(null, [...validators, isWithin]);
}
