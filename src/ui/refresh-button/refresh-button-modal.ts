import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';

/** Offers to refresh the page below it. Opened with the class "core-modal-transparent-no-filter"; a tap closes it. */
@Component({
  selector: 'core-refresh-button-modal',
  template: `
    <button type="button" (click)="closeModal()">
      <ion-icon name="fas-arrows-rotate" aria-hidden="true" />
      {{ 'core.refresh' | translate }}
    </button>
  `,
  styleUrl: './refresh-button-modal.scss',
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreRefreshButtonModalComponent {
  protected closeModal(): void {
    void UiModals.dismiss();
  }
}
