import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  input,
  OnDestroy,
  OnInit,
  output,
  viewChild,
} from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';
import { debounceTime, Subscription } from 'rxjs';

import { CorePlatform } from '@/platform/platform';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreForms } from '@/services/util/forms';
import { CoreAutoFocusDirective } from '@/ui/directives/auto-focus';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreShowPasswordComponent } from '@/ui/password/show-password';

export type CoreCredentialsForm = FormGroup<{
  username: FormControl<string>;
  password: FormControl<string>;
}>;

/** Asks for user name and password, or for the password alone when the user is known. */
@Component({
  selector: 'core-sign-in-form',
  templateUrl: './sign-in-form.html',
  styleUrl: './sign-in-form.scss',
  imports: [
    CoreAutoFocusDirective,
    CoreInputErrorsComponent,
    CoreShowPasswordComponent,
    IonButton,
    IonInput,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '(window:resize)': 'showButton()' },
})
export class CoreSignInFormComponent implements OnInit, OnDestroy {
  readonly credForm = input.required<CoreCredentialsForm>();
  readonly isKnownUser = input(false);
  readonly canRecoverPassword = input(true);

  readonly signIn = output<void>();
  readonly forgottenPassword = output<void>();

  /** On phones the keyboard would cover what people want to see first. */
  protected readonly hasKeyboard = !CorePlatform.isMobile();
  protected isAutofilled = false;

  private readonly form = viewChild.required<ElementRef<HTMLFormElement>>('form');
  private readonly button = viewChild.required('button', { read: ElementRef });
  private changes?: Subscription;

  /** The form's element, for the signals about forms. */
  get element(): HTMLFormElement {
    return this.form().nativeElement;
  }

  ngOnInit(): void {
    // Some password managers fill in a field without telling the form.
    this.changes = this.credForm()
      .valueChanges.pipe(debounceTime(1000))
      .subscribe(() => this.readFields());
  }

  ngOnDestroy(): void {
    this.changes?.unsubscribe();
  }

  /** Puts the keyboard's focus on a field. */
  async focus(field: 'username' | 'password'): Promise<void> {
    const element = this.element.querySelector<HTMLElement>(`ion-input[name=${field}]`);
    if (element) {
      await CoreDomUtils.focusElement(element);
    }
  }

  protected submit(): void {
    this.readFields();
    this.signIn.emit();
  }

  protected goToPassword(event: Event): void {
    this.readFields();
    if (!this.credForm().value.password) {
      event.preventDefault();
      void this.focus('password');
    }
  }

  protected noteAutofill({ target }: Event): void {
    this.isAutofilled ||= (target as Element).matches('input');
  }

  /** The keyboard of a phone takes half of the window when it opens. */
  protected showButton(): void {
    if (this.element.contains(document.activeElement)) {
      this.button().nativeElement.scrollIntoView({ block: 'nearest' });
    }
  }

  private readFields(): void {
    this.credForm().patchValue(CoreForms.getDataFromForm(this.element), { emitEvent: false });
  }
}
