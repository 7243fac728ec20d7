import { ChangeDetectionStrategy, Component, ElementRef, Input, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreLoadings } from '@/services/dialogs/loadings';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreSites } from '@/services/sites/sites';
import { CoreForms } from '@/services/util/forms';
import { CoreAutoFocusDirective } from '../directives/auto-focus';
import { CoreFormatTextComponent } from '../format-text/format-text';
import { CoreShowPasswordComponent } from './show-password';

/** What the modal closes with. */
export interface CorePasswordModalResult {
  password: string;
  validated?: boolean;
  /** A text or its key, shown in the modal; or an error, with which it closes. */
  error?: unknown;
}

/** Asks for a password, and checks it if its opener wants that. */
@Component({
  selector: 'core-password-modal',
  templateUrl: './password-modal.html',
  styleUrl: './password-modal.scss',
  imports: [
    CoreAutoFocusDirective,
    CoreFormatTextComponent,
    CoreShowPasswordComponent,
    FormsModule,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonInput,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CorePasswordModalComponent {
  @Input() title = 'core.login.password';
  @Input() placeholder = 'core.login.password';
  @Input() submit = 'core.submit';
  @Input() validator?: (password: string) => Promise<CorePasswordModalResult>;

  password = '';
  error?: string;

  private readonly form = viewChild.required<ElementRef<HTMLFormElement>>('form');

  async submitPassword(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    if (!this.password) {
      return;
    }
    CoreForms.triggerFormSubmittedEvent(
      this.form().nativeElement,
      false,
      CoreSites.getCurrentSiteId(),
    );

    this.error = undefined;
    const result = await this.validatePassword(this.password);
    if (result.validated ?? true) {
      await UiModals.dismiss(result);
    } else if (typeof result.error === 'string') {
      this.error = result.error;
    } else if (result.error) {
      await UiModals.dismiss(result.error);
    }
  }

  async validatePassword(password: string): Promise<CorePasswordModalResult> {
    if (!this.validator) {
      return { password };
    }

    const loading = await CoreLoadings.show('core.loading', true);
    try {
      return await this.validator(password);
    } catch (error) {
      return { password, validated: false, error };
    } finally {
      await loading.dismiss();
    }
  }

  closeModal(): void {
    CoreForms.triggerFormCancelledEvent(this.form().nativeElement, CoreSites.getCurrentSiteId());
    void UiModals.dismiss();
  }
}
