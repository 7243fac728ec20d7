/*
 * Shows the menu for a single file and closes it with the action that was tapped. Whether the file
 * is on the device decides between two entries: removing the copy or downloading it. Deleting from
 * the site and cancelling are offered in both cases. The component carries out nothing itself: the
 * page that opened the sheet acts on the returned status.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';

/**
 * The values that the sheet can return. The page has no branch for 'cancel', so it ends there like
 * a sheet closed without an answer.
 */
export type AddonPrivateFilesFileAction = 'cancel' | 'deleteOnline' | 'deleteOffline' | 'download';

/** What somebody can do with one of their files. */
@Component({
  selector: 'addon-privatefiles-file-actions',
  template: `
    <h2><img [src]="icon" alt="" width="32" height="32" />{{ filename }}</h2>
    @if (isDownloaded) {
      <ion-item button lines="none" [detail]="false" (click)="choose('deleteOffline')">
        <ion-icon slot="start" name="fas-eraser" aria-hidden="true" />
        <ion-label>{{ 'addon.privatefiles.deletecopy' | translate }}</ion-label>
      </ion-item>
    } @else {
      <ion-item button lines="none" [detail]="false" (click)="choose('download')">
        <ion-icon slot="start" name="fas-cloud-arrow-down" aria-hidden="true" />
        <ion-label>{{ 'core.download' | translate }}</ion-label>
      </ion-item>
    }
    <ion-item button lines="none" [detail]="false" (click)="choose('deleteOnline')">
      <ion-icon slot="start" name="fas-trash" color="danger" aria-hidden="true" />
      <ion-label color="danger">{{ 'addon.privatefiles.deletefile' | translate }}</ion-label>
    </ion-item>
    <ion-item button lines="none" [detail]="false" (click)="choose('cancel')">
      <ion-icon slot="start" name="fas-xmark" aria-hidden="true" />
      <ion-label>{{ 'core.cancel' | translate }}</ion-label>
    </ion-item>
  `,
  styles: `
    :host {
      display: block;
      padding-block: var(--space-4);
    }
    h2 {
      display: flex;
      align-items: center;
      gap: var(--space-3);
      margin: 0;
      padding: 0 var(--space-4) var(--space-2);
      font-size: var(--text-lead);
      overflow-wrap: anywhere;
    }
  `,
  imports: [IonIcon, IonItem, IonLabel, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonPrivateFilesFileActionsComponent {
  // The kit sets these fields itself, so they can't be signals.
  @Input() isDownloaded = false;
  /**
   * Shown as the heading through interpolation, so markup in a name appears as text.
   */
  @Input({ required: true }) filename!: string;
  /**
   * The address for the image beside the name. Its alt text is empty because the name already says
   * which file it is.
   */
  @Input({ required: true }) icon!: string;

  /**
   * Wraps the action in an object, the shape that openManagementFileMenu expects as its answer.
   */
  protected async choose(status: AddonPrivateFilesFileAction): Promise<void> {
    await UiModals.dismiss({ status });
  }
}
