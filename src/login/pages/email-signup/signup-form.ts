import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  ElementRef,
  inject,
  input,
  OnInit,
  output,
  viewChild,
} from '@angular/core';
import {
  type AbstractControl,
  FormControl,
  FormGroup,
  ReactiveFormsModule,
  Validators,
} from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';
import { take } from 'rxjs';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import type { CoreSignupSettings } from '@/services/sites/accounts.contract';
import { CoreUserProfileFieldDelegate } from '@/services/user/profile-field-delegate';
import { CoreDom } from '@/services/util/dom';
import { CoreForms } from '@/services/util/forms';
import { CoreKeyboard } from '@/services/util/keyboard';
import type { CoreInputErrorMessages } from '@/ui/form-controls/input-errors';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreShowPasswordComponent } from '@/ui/password/show-password';
import { CoreRecaptchaComponent } from '@/ui/recaptcha/recaptcha';
import { CoreLoginHelper } from '../../login-helper';
import { CoreLoginProfileFieldComponent, makeProfileControl } from './profile-field';
import { CoreLoginSelectFieldComponent, type SelectOption } from './select-field';
import { sendSignup, SignupRefusal, type SignupValues } from './send-signup';

const USERNAME_STRICT_CHARS_PATTERN = '^[A-Z-.@_a-z0-9]*$';
const USERNAME_LOWERCASE_PATTERN = '^[^A-Z]*$';

const required = () => new FormControl('', { nonNullable: true, validators: Validators.required });

/** The form for a new account, with all that the site asks for. */
@Component({
  selector: 'core-login-signup-form',
  templateUrl: './signup-form.html',
  styleUrls: ['../../login-screen.scss', './signup-form.scss'],
  imports: [
    CoreInputErrorsComponent,
    CoreLinkDirective,
    CoreLoginProfileFieldComponent,
    CoreLoginSelectFieldComponent,
    CoreMarkRequiredComponent,
    CoreRecaptchaComponent,
    CoreShowPasswordComponent,
    IonButton,
    IonCheckbox,
    IonInput,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginSignupFormComponent implements OnInit {
  readonly siteUrl = input.required<string>();
  readonly launchUrl = input<string>();
  readonly settings = input.required<CoreSignupSettings>();
  readonly country = input('');
  readonly countries = input.required<SelectOption[]>();

  /** Emits the new user name, and the address to which the site has sent the link that confirms the account. */
  readonly created = output<{ username: string; email: string }>();

  readonly signupForm = new FormGroup<Record<string, AbstractControl>>({});
  protected readonly captcha = { recaptcharesponse: '' };
  protected formSubmitClicked = false;
  /** What the site has refused, until it is changed. */
  protected refusal?: SignupRefusal;
  protected categories: ReturnType<typeof CoreLoginHelper.formatProfileFieldsForSignup> = [];

  protected readonly messages: Record<string, CoreInputErrorMessages> = {
    username: {
      required: 'core.login.usernamerequired',
      pattern: {
        [USERNAME_STRICT_CHARS_PATTERN]: 'core.login.invalidusername',
        [USERNAME_LOWERCASE_PATTERN]: 'core.login.usernamelowercase',
      },
    },
    password: { required: 'core.login.passwordrequired' },
    email: { required: 'core.login.missingemail' },
    email2: { required: 'core.login.missingemail', different: 'core.login.emailnotmatch' },
    firstname: { required: 'core.login.missingfirstname' },
    lastname: { required: 'core.login.missinglastname' },
    policyagreed: { required: 'core.policy.policyagree' },
  };

  private untouched = '';
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly form = viewChild.required<ElementRef<HTMLFormElement>>('form');
  private readonly recaptcha = viewChild(CoreRecaptchaComponent);

  ngOnInit(): void {
    const { namefields, profilefields, sitepolicy, defaultcity = '' } = this.settings();
    this.categories = CoreLoginHelper.formatProfileFieldsForSignup(
      profilefields?.filter((field) => CoreUserProfileFieldDelegate.isSupported(field)),
    );
    const email = required();
    const email2 = required();
    email.addValidators(Validators.email);
    email2.addValidators(({ value }) => (value === email.value ? null : { different: true }));
    email.valueChanges.subscribe(() => email2.updateValueAndValidity());

    const controls = {
      username: this.makeUsername(),
      password: required(),
      email,
      email2,
      ...Object.fromEntries(namefields.map((name) => [name, required()])),
      city: new FormControl(defaultcity),
      country: new FormControl(this.country()),
      ...(sitepolicy && { policyagreed: new FormControl(false, Validators.requiredTrue) }),
    };
    Object.entries(controls).forEach(([name, control]) =>
      this.signupForm.addControl(name, control),
    );
    for (const field of this.categories.flatMap(({ fields }) => fields)) {
      this.signupForm.addControl(this.nameOf(field), makeProfileControl(field));
    }
    this.untouched = this.contents;
  }

  /** Whether something would be lost with the form. */
  get hasInput(): boolean {
    return this.contents !== this.untouched;
  }

  private get contents(): string {
    return JSON.stringify(this.signupForm.getRawValue());
  }

  protected readonly nameOf = CoreUserProfileFieldDelegate.nameOf;

  protected refusalOf(name: string): string | undefined {
    return this.refusal?.field === name ? this.refusal.message : undefined;
  }

  protected control(name: string): FormControl {
    return this.signupForm.controls[name] as FormControl;
  }

  protected async create(): Promise<void> {
    CoreKeyboard.close();
    this.formSubmitClicked = true;
    const lacksCaptcha = this.settings().recaptchapublickey && !this.captcha.recaptcharesponse;
    if (this.signupForm.invalid || lacksCaptcha) {
      await this.showProblems();
      return;
    }

    const loading = await CoreLoadings.show('core.sending', true);
    try {
      const values = { ...this.signupForm.getRawValue(), ...this.captcha } as SignupValues;
      const email = await sendSignup(this.siteUrl(), values, this.settings(), this.launchUrl());
      CoreForms.triggerFormSubmittedEvent(this.form().nativeElement, true);
      this.untouched = this.contents;
      this.created.emit({ username: values.username.trim().toLowerCase(), email });
    } catch (error) {
      this.recaptcha()?.expireRecaptchaAnswer();
      await loading.dismiss();
      await this.showRefused(error);
      void CoreDomUtils.showErrorModalDefault(error, 'core.login.usernotaddederror', true);
    } finally {
      await loading.dismiss();
    }
  }

  /** Shows what is missing or wrong, beginning with the first field. */
  private async showProblems(): Promise<void> {
    Object.values(this.signupForm.controls).forEach((control) => control.markAsDirty());
    this.changeDetector.detectChanges();
    if (!(await CoreDom.scrollToInputError(this.form().nativeElement))) {
      await CoreDomUtils.showErrorModal('core.errorinvalidform', true);
    }
  }

  /** Marks the field that the site has refused. The focus returns there when the message closes. */
  private async showRefused(error: unknown): Promise<void> {
    const name = error instanceof SignupRefusal && error.field;
    const control = name ? this.signupForm.get(name) : null;
    if (!control) {
      return;
    }

    this.refusal = error as SignupRefusal;
    control.valueChanges.pipe(take(1)).subscribe(() => (this.refusal = undefined));
    const field = this.form().nativeElement.querySelector<HTMLElement>(
      `ion-input[name="${name}"], [data-name="${name}"] > *`,
    );
    await (field && CoreDomUtils.focusElement(field));
  }

  private makeUsername(): FormControl<string> {
    const username = required();
    username.addValidators(Validators.pattern(USERNAME_LOWERCASE_PATTERN));
    if (this.settings().extendedusernamechars === false) {
      username.addValidators(Validators.pattern(USERNAME_STRICT_CHARS_PATTERN));
    }

    return username;
  }
}
