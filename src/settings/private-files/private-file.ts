/*
 * Extends the general file component with a checkbox and a menu button. The parent list owns the
 * selection: it passes the state in through inputs, and the row reports wishes through outputs
 * without keeping a state of its own. The row is highlighted only while checkboxes are shown and
 * it is selected.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';

import { DownloadStatus } from '@/services/files/download-status';
import { CoreDownloadRefreshComponent } from '@/ui/download-refresh/download-refresh';
import { CoreFileComponent } from '@/ui/files/file';
import { FileRowComponent } from '@/ui/files/file-row';

/** A file of a list in which people can choose several, and have a menu for each. */
@Component({
  selector: 'addon-privatefiles-file',
  templateUrl: './private-file.html',
  styleUrl: './private-file.scss',
  imports: [CoreDownloadRefreshComponent, FileRowComponent, IonButton, IonCheckbox, IonIcon],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '[class.is-selected]': 'showCheckbox() && selected()' },
})
export class AddonPrivateFilesFileComponent extends CoreFileComponent {
  /** Whether people choose files now. */
  readonly showCheckbox = input(true, { transform: booleanAttribute });
  /**
   * With booleanAttribute the bare attribute counts as true, and the string 'false' as false.
   */
  readonly selected = input(false, { transform: booleanAttribute });

  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onSelectedFileChange = output<boolean>();
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onOpenMenuClick = output<AddonPrivateFilesFileComponent>();

  /**
   * Templates reach only members of the class, so the constant is repeated here.
   */
  protected readonly statusDownloaded = DownloadStatus.DOWNLOADED;
}
