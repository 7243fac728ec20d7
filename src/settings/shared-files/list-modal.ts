/*
 * Wraps the list of shared files in a modal with a button to close it. The opener sets both inputs
 * through the modal's properties, and they go on to the list. A picked file comes back through the
 * list's event and becomes the result of the modal. The button closes it without a file, which
 * `pickSharedFile` turns into a cancellation.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';
import type { CoreLocalFile } from '@/services/util/utils';
import { CoreSharedFilesListComponent } from './shared-files-list';

/** Lets people choose one of the shared files. It closes with that file. */
@Component({
  selector: 'core-shared-files-list-modal',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>
          <h1>{{ 'core.sharedfiles.sharedfiles' | translate }}</h1>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'core.close' | translate" (click)="close()">
            <ion-icon slot="icon-only" name="fas-xmark" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <core-shared-files-list [mimetypes]="mimetypes" [pick]="pick" (picked)="close($event)" />
    </ion-content>
  `,
  imports: [
    CoreSharedFilesListComponent,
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
export class CoreSharedFilesListModalComponent {
  // The kit sets these fields itself, so they can't be signals.
  @Input() mimetypes: string[] = [];
  /**
   * Off unless the opener sets it, as `pickSharedFile` does.
   */
  @Input() pick = false;

  /**
   * Serves the button and the list alike: the button passes no argument, so `file` is undefined
   * there.
   */
  protected async close(file?: CoreLocalFile): Promise<void> {
    await UiModals.dismiss(file);
  }
}
