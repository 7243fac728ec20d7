import {
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  input,
  OnChanges,
  output,
  Output,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import { CorePlatform } from '@/platform/platform';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreFile } from '@/services/files/file';
import { CoreFileHelper } from '@/services/files/file-helper';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreForms } from '@/services/util/forms';
import { type CoreLocalFile, CoreUtils, OpenFileAction } from '@/services/util/utils';
import { CoreAutoFocusDirective } from '../directives/auto-focus';
import { nameAction } from '../name-action';
import { FileRowComponent } from './file-row';

/** A file on this device. With `manage` it can be renamed and deleted. */
@Component({
  selector: 'core-local-file',
  templateUrl: './local-file.html',
  styleUrl: './local-file.scss',
  imports: [
    CoreAutoFocusDirective,
    FileRowComponent,
    IonButton,
    IonIcon,
    IonSpinner,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLocalFileComponent implements OnChanges {
  readonly file = input<CoreLocalFile>();
  readonly manage = input(false, { transform: booleanAttribute });
  /** Whether a tap only fires `onClick`, when somebody listens to that. */
  readonly overrideClick = input(false, { transform: booleanAttribute });

  /* eslint-disable @angular-eslint/no-output-on-prefix */
  readonly onDelete = output<void>();
  readonly onRename = output<{ file: CoreLocalFile }>();
  @Output() readonly onClick = new EventEmitter<void>();
  /* eslint-enable @angular-eslint/no-output-on-prefix */

  protected editMode = false;
  /** The file as it is now: a renamed one is another than the input, until the list has taken it. */
  protected current?: CoreLocalFile;
  protected details: string[] = [];
  /** Whether the device is still reading it. */
  protected isArriving = false;

  protected readonly isIOS = CorePlatform.isIOS();
  protected readonly defaultIsOpenWithPicker = CoreFileHelper.defaultIsOpenWithPicker();
  protected readonly openButtonIcon = this.defaultIsOpenWithPicker
    ? 'fas-file'
    : 'fas-share-from-square';
  protected readonly openButtonLabel = this.defaultIsOpenWithPicker
    ? 'core.openfile'
    : 'core.openwith';
  protected readonly nameAction = nameAction;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly changes = inject(ChangeDetectorRef);

  protected get fileIcon(): string {
    return CoreMimetypeUtils.getFileIcon(this.current?.name ?? '');
  }

  async ngOnChanges(): Promise<void> {
    const file = this.file();
    if (file?.fullPath !== this.current?.fullPath) {
      this.editMode = false;
      await this.show(file);
    }
  }

  protected async openFile(event: Event, isOpenButtonClicked = false): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const file = this.current;
    if (!file || this.editMode) {
      return;
    }
    if (!isOpenButtonClicked && this.overrideClick() && this.onClick.observed) {
      this.onClick.emit();
      return;
    }

    const action = this.defaultIsOpenWithPicker ? OpenFileAction.OPEN : OpenFileAction.OPEN_WITH;
    try {
      if (!CoreFileHelper.isOpenableInApp(file)) {
        await CoreFileHelper.showConfirmOpenUnsupportedFile(false, file);
      }
      await CoreUtils.openFile(CoreFile.getFileEntryURL(file), {
        iOSOpenFileAction: isOpenButtonClicked ? action : undefined,
      });
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  /** The form may stand inside another one, which must not be sent with it. */
  protected async saveName(event: Event, typedName: string): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const file = this.current!;
    const form = this.element.querySelector('form');
    const siteId = CoreSites.getCurrentSiteId();
    if (typedName.trim() === file.name) {
      this.editMode = false;
      CoreForms.triggerFormCancelledEvent(form, siteId);
      return;
    }

    const loading = await CoreLoadings.show();
    try {
      const renamed = await CoreFile.renameFile(file, typedName);
      CoreForms.triggerFormSubmittedEvent(form, false, siteId);
      this.editMode = false;
      await this.show(renamed);
      this.onRename.emit({ file: renamed });
    } catch (error) {
      await CoreDomUtils.showErrorModalDefault(error, 'core.errorrenamefile', true);
    } finally {
      await loading.dismiss();
    }
  }

  protected cancelRename(event: Event): void {
    event.stopPropagation();
    this.editMode = false;
  }

  protected async deleteFile(): Promise<void> {
    try {
      await CoreDomUtils.showDeleteConfirm('core.confirmdeletefile');
      const loading = await CoreLoadings.show('core.deleting', true);
      try {
        await CoreFile.removeFileByFileEntry(this.current!);
        this.onDelete.emit();
      } finally {
        await loading.dismiss();
      }
    } catch (error) {
      await CoreDomUtils.showErrorModalDefault(error, 'core.errordeletefile', true);
    }
  }

  private async show(file?: CoreLocalFile): Promise<void> {
    this.current = file;
    this.isArriving = !!file && !!CoreFile.getArrival(file);
    this.details = this.isArriving ? [Translate.instant('core.fileuploader.readingfile')] : [];
    const metadata = file && (await CoreUtils.ignoreErrors(CoreFile.getMetadata(file)));
    if (file !== this.current) {
      return;
    }
    const { size = 0, modificationTime } = metadata ?? {};
    this.isArriving = false;
    this.details = modificationTime
      ? [
          CoreText.bytesToSize(size, 2),
          CoreTimeUtils.userDate(modificationTime.getTime(), 'core.strftimedatetimeshort'),
        ].filter(Boolean)
      : [];
    this.changes.markForCheck();
  }
}
