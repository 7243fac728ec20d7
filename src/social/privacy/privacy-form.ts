import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreToasts, ToastDuration } from '@/services/dialogs/toasts';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';

/** The frame of a modal in which somebody writes about their data. The fields stand inside it. */
@Component({
  selector: 'core-data-privacy-form',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>
          <h1>{{ heading() | translate }}</h1>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'core.close' | translate" (click)="close()">
            <ion-icon slot="icon-only" name="fas-xmark" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <div class="reading-width"><ng-content /></div>
    </ion-content>
    <ion-footer>
      <div class="core-form-buttons">
        <ion-button expand="block" [disabled]="!canSend()" (click)="send.emit()">
          {{ 'core.dataprivacy.send' | translate }}
        </ion-button>
      </div>
    </ion-footer>
  `,
  styles: `
    :host {
      display: contents;
    }
    .reading-width {
      padding: var(--space-4);
    }
  `,
  imports: [
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreDataPrivacyFormComponent {
  /** The key of a text. */
  readonly heading = input.required<string>();
  readonly canSend = input.required<boolean>();

  readonly send = output();

  /** As a tap beside it does: what somebody has written isn't thrown away without a question. */
  protected close(): void {
    void UiModals.dismiss(undefined, 'backdrop');
  }
}

/** Sends what is in a form, and closes it once the site has it. Else the form keeps everything, and people read why. */
export async function sendPrivacyForm(sending: () => Promise<boolean>): Promise<void> {
  const loading = await CoreLoadings.show('core.sending', true);
  try {
    if (!(await sending())) {
      throw new CoreError(Translate.instant('core.dataprivacy.nottaken'));
    }
    void CoreToasts.show({
      message: 'core.dataprivacy.requestsubmitted',
      translateMessage: true,
      duration: ToastDuration.LONG,
    });
    await UiModals.dismiss(true);
  } catch (error) {
    void CoreDomUtils.showErrorModalDefault(error, 'Error sending data privacy request');
  } finally {
    await loading.dismiss();
  }
}
