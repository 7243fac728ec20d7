import {
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  inject,
  input,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreModals } from '@/services/dialogs/modals';
import { CoreSites } from '@/services/sites/sites';
import { CoreInputErrorsComponent } from '../form-controls/input-errors';

/** The question with which a site tells people from programs. The answer goes into a field of `model`. */
@Component({
  selector: 'core-recaptcha',
  templateUrl: './recaptcha.html',
  styles: `
    :host {
      display: block;
      padding: var(--space-4);
    }
    p {
      color: var(--text-quiet);
    }
  `,
  imports: [CoreInputErrorsComponent, IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreRecaptchaComponent {
  /** The site's key at the service that asks the question. */
  readonly publicKey = input.required<string>();
  /** The site that asks; the current one when absent. */
  readonly siteUrl = input<string>();
  readonly model = input<Record<string, unknown>>({});
  /** The field of `model` that gets the answer. */
  readonly modelValueName = input('recaptcharesponse');
  /** Says that an answer is needed, while there is none. */
  readonly showRequiredError = input(false, { transform: booleanAttribute });

  private readonly changeDetector = inject(ChangeDetectorRef);

  protected get isAnswered(): boolean {
    return !!this.model()[this.modelValueName()];
  }

  /** Takes the answer away: each one serves for one try. */
  expireRecaptchaAnswer(): void {
    this.model()[this.modelValueName()] = '';
    this.changeDetector.markForCheck();
  }

  protected async ask(): Promise<void> {
    const { RecaptchaModalComponent } = await import('./recaptcha-modal');
    const siteUrl = this.siteUrl() ?? CoreSites.getRequiredCurrentSite().getURL();
    const answer = await CoreModals.openModal<string>({
      component: RecaptchaModalComponent,
      componentProps: { siteUrl, publicKey: this.publicKey() },
    });
    if (answer) {
      this.model()[this.modelValueName()] = answer;
    }
  }
}
