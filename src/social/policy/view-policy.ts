import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreModals } from '@/services/dialogs/modals';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import type { CorePolicySitePolicy } from './policy.contract';

/** One policy in full. */
@Component({
  selector: 'core-policy-view-policy-modal',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>
          <h1>{{ policy?.name }}</h1>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'core.close' | translate" (click)="close()">
            <ion-icon slot="icon-only" name="fas-xmark" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <div class="reading-width">
        <core-format-text [text]="policy?.summary" />
        <core-format-text [text]="policy?.content" />
      </div>
    </ion-content>
  `,
  styles: '.reading-width { padding: var(--space-4) }',
  imports: [
    CoreFormatTextComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CorePolicyViewPolicyModalComponent {
  @Input() policy?: CorePolicySitePolicy;

  protected async close(): Promise<void> {
    await UiModals.dismiss();
  }
}

export async function viewPolicy(policy: CorePolicySitePolicy): Promise<void> {
  await CoreModals.openModal({
    component: CorePolicyViewPolicyModalComponent,
    componentProps: { policy },
  });
}
