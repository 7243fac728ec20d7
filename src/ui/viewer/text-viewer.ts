import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreText } from '@/services/text/text';
import { CoreFilesComponent } from '../files/files';
import { CoreFormatTextComponent } from '../format-text/format-text';
import { toCopiedText } from '../message/copied-text';

/** A long text in a modal. `CoreContentViewer.viewText` opens it. */
@Component({
  selector: 'page-core-viewer-text',
  templateUrl: './text-viewer.html',
  styleUrl: './text-viewer.scss',
  imports: [
    CoreFilesComponent,
    CoreFormatTextComponent,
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
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: 'ion-page' },
})
export class CoreViewerTextComponent {
  // The kit sets these fields itself, so they can't be signals.
  @Input() title = '';
  @Input() content = '';
  @Input() component?: string;
  @Input() componentId?: string | number;
  /** Whether the site's text filters apply, in this context. */
  @Input() filter?: boolean;
  /** Plug-ins may say it. It does nothing. */
  @Input() contextLevel?: string;
  /** Plug-ins may say it. It does nothing. */
  @Input() instanceId?: number;
  /** Plug-ins may say it. It does nothing. */
  @Input() courseId?: number;
  @Input() displayCopyButton = false;
  /** Listed under the text. */
  @Input() files: CoreFormFile[] = [];

  protected closeModal(): void {
    void UiModals.dismiss();
  }

  protected async copyText(): Promise<void> {
    await CoreText.copyToClipboard(toCopiedText(this.content));
  }
}
