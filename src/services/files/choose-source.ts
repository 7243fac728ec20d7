import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';
import type { CoreFileSource } from './file-sources';

/** Asks where to take a file from: the device, or what features offer beside it. */
@Component({
  selector: 'core-choose-file-source',
  template: `
    <ion-item button lines="none" [detail]="false" (click)="choose('device')">
      <ion-icon slot="start" name="fas-mobile-screen" aria-hidden="true" />
      <ion-label>{{ 'core.fileuploader.thisdevice' | translate }}</ion-label>
    </ion-item>
    @for (source of sources; track source.title) {
      <ion-item button lines="none" [detail]="false" (click)="choose(source)">
        <ion-icon slot="start" [name]="source.icon" aria-hidden="true" />
        <ion-label>{{ source.title | translate }}</ion-label>
      </ion-item>
    }
  `,
  styles: `
    :host {
      display: block;
      padding-block: var(--space-4);
    }
  `,
  imports: [IonIcon, IonItem, IonLabel, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreChooseFileSourceComponent {
  // The kit sets this field itself, so it can't be a signal.
  @Input({ required: true }) sources!: CoreFileSource[];

  protected async choose(source: CoreFileSource | 'device'): Promise<void> {
    await UiModals.dismiss(source);
  }
}
