import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  OnInit,
  output,
  viewChild,
} from '@angular/core';
import { FormBuilder, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import type {} from '@/services/sites/accounts.contract';
import { CoreWS } from '@/services/sites/ws';
import { CoreForms } from '@/services/util/forms';
import { CoreLoginSelectFieldComponent, type SelectOption } from './select-field';

/** Asks for age and country, where the law wants somebody else's consent for the young. */
@Component({
  selector: 'core-login-age-form',
  templateUrl: './age-form.html',
  styleUrls: ['../../login-screen.scss', './signup-form.scss'],
  imports: [CoreLoginSelectFieldComponent, IonButton, IonInput, ReactiveFormsModule, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginAgeFormComponent implements OnInit {
  readonly siteUrl = input.required<string>();
  readonly country = input('');
  readonly countries = input.required<SelectOption[]>();

  /** What the site says to the answers. */
  readonly verified = output<{ isMinor: boolean; country: string }>();

  protected readonly ageVerificationForm = inject(FormBuilder).nonNullable.group({
    age: ['', [Validators.required, Validators.min(1), Validators.max(150)]],
    country: ['', Validators.required],
  });

  private readonly form = viewChild.required<ElementRef<HTMLFormElement>>('form');

  ngOnInit(): void {
    this.ageVerificationForm.patchValue({ country: this.country() });
  }

  protected async verifyAge(): Promise<void> {
    if (this.ageVerificationForm.invalid) {
      await CoreDomUtils.showErrorModal('core.errorinvalidform', true);
      return;
    }

    const loading = await CoreLoadings.show('core.sending', true);
    try {
      const { age, country } = this.ageVerificationForm.getRawValue();
      const answer = await CoreWS.callAjax(
        'core_auth_is_minor',
        { age: parseInt(age, 10), country },
        { siteUrl: this.siteUrl() },
      );
      CoreForms.triggerFormSubmittedEvent(this.form().nativeElement, true);
      this.verified.emit({ isMinor: answer.status, country });
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.login.errorverifyage', true);
    } finally {
      await loading.dismiss();
    }
  }
}
