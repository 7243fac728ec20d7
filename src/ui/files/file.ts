import {
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  ElementRef,
  inject,
  input,
  OnChanges,
  OnDestroy,
  output,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';

import { CorePlatform } from '@/platform/platform';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { tellReaders } from '@/services/dialogs/read-failure';
import { CoreToasts } from '@/services/dialogs/toasts';
import { type CoreEventObserver, CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreFileHelper, type CoreSiteFile } from '@/services/files/file-helper';
import { CoreFilepool, type CoreFileProgress } from '@/services/files/filepool';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils, OpenFileAction } from '@/services/util/utils';
import { CoreDownloadRefreshComponent } from '../download-refresh/download-refresh';
import { onByDefault } from '../flag-input';
import { nameAction } from '../name-action';
import { FileRowComponent } from './file-row';

/** A file of a site. It opens at a tap, and can be kept on this device. */
@Component({
  selector: 'core-file',
  templateUrl: './file.html',
  styles: ':host { display: block }',
  imports: [CoreDownloadRefreshComponent, FileRowComponent, IonButton, IonIcon],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreFileComponent implements OnChanges, OnDestroy {
  readonly file = input.required<CoreSiteFile>();
  /** What the file belongs to, so that its copy on this device is deleted with its owner. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();
  readonly canDelete = input(false, { transform: booleanAttribute });
  readonly canDownload = input(true, { transform: onByDefault });
  /** Whether the file may have changed on the site though its date says otherwise: it can always be refreshed. */
  readonly alwaysDownload = input(false, { transform: booleanAttribute });
  readonly showSize = input(true, { transform: onByDefault });
  readonly showTime = input(true, { transform: onByDefault });
  readonly showDownloadStatus = input(true, { transform: onByDefault });

  /** The button for deleting was tapped. Whoever shows the file asks and deletes. */
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onDelete = output<void>();

  fileName = '';
  fileIcon = '';
  fileSizeReadable = '';
  /** In seconds; 0 when unknown. */
  timemodified = 0;
  /** Nothing for files that can't be kept on this device. */
  state?: DownloadStatus;
  protected isStateKnown = false;

  protected details: string[] = [];
  protected readonly isIOS = CorePlatform.isIOS();
  protected readonly nameAction = nameAction;
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly openAction = CoreFileHelper.defaultIsOpenWithPicker()
    ? OpenFileAction.OPEN
    : OpenFileAction.OPEN_WITH;
  private progress?: CoreFileProgress;
  private observedUrl?: string;
  private readonly changes = inject(ChangeDetectorRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private observers: CoreEventObserver[] = [];

  get isDownloaded(): boolean {
    return this.state === DownloadStatus.DOWNLOADED || this.state === DownloadStatus.OUTDATED;
  }

  get isDownloading(): boolean {
    return this.state === DownloadStatus.DOWNLOADING;
  }

  get openButtonLabel(): string {
    return this.openAction === OpenFileAction.OPEN ? 'core.openfile' : 'core.openwith';
  }

  get openButtonIcon(): string {
    return this.openAction === OpenFileAction.OPEN ? 'fas-file' : 'fas-share-from-square';
  }

  async ngOnChanges(): Promise<void> {
    this.describe();
    const { fileurl } = this.file();
    if (fileurl !== this.observedUrl) {
      this.observedUrl = fileurl;
      await this.observe(fileurl);
    }
    await this.updateState();
  }

  ngOnDestroy(): void {
    this.observedUrl = undefined;
    this.stopObserving();
  }

  /** Keeps the file on this device, in its present version, and opens it when asked to. */
  async download(event?: Event, opensAfterwards = false): Promise<void> {
    if (opensAfterwards) {
      return this.openFile(event);
    }
    event?.preventDefault();
    event?.stopPropagation();
    const { fileurl, filesize = 0, timemodified } = this.file();
    // Only the site knows whether such a file has changed, so that any copy made before now is old.
    const changed = this.alwaysDownload() ? Math.floor(Date.now() / 1000) : timemodified;
    try {
      await CoreDomUtils.confirmDownloadSize({ size: filesize, total: true });
      await CoreFilepool.addToQueueByUrl(
        this.siteId,
        fileurl,
        this.component(),
        this.componentId(),
        { timemodified: changed, filesize },
      );
      void CoreToasts.announce('core.downloaded');
    } catch (error) {
      await CoreDomUtils.showErrorModalDefault(error, 'core.errordownloading', true);
    }
  }

  /** Opens the file, which is downloaded first when it isn't here. */
  async openFile(event?: Event, isOpenButtonClicked = false): Promise<void> {
    event?.preventDefault();
    event?.stopPropagation();
    if (this.isDownloading) {
      return;
    }
    const file = this.file();
    // The list may be drawn anew while the file comes.
    const page = this.element.closest('.ion-page') ?? this.element;
    try {
      if (!CoreFileHelper.isOpenableInApp(file)) {
        await CoreFileHelper.showConfirmOpenUnsupportedFile(false, file);
      }
      if (this.state === DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED) {
        await CoreDomUtils.confirmDownloadSize({ size: file.filesize ?? 0, total: true });
      }
      await CoreFileHelper.downloadAndOpenFile(
        file,
        this.component(),
        this.componentId(),
        this.siteId,
        {
          iOSOpenFileAction: isOpenButtonClicked ? this.openAction : undefined,
          isWanted: () => CoreNavigator.isInSight(page),
        },
      );
    } catch (error) {
      await tellReaders(page, error, 'core.errordownloading');
    }
  }

  private describe(): void {
    const file = this.file();
    const { filesize, mimetype } = file;
    this.fileName = CoreFileHelper.getFilenameFromPath(file) ?? '';
    const extension = CoreMimetypeUtils.getFileExtension(this.fileName);
    this.fileIcon =
      mimetype && !CoreMimetypeUtils.getMimeType(extension)
        ? CoreMimetypeUtils.getMimetypeIcon(mimetype)
        : CoreMimetypeUtils.getFileIcon(this.fileName);
    this.fileSizeReadable = this.showSize() && filesize ? CoreText.bytesToSize(filesize, 2) : '';
    this.timemodified = CoreFileHelper.getFileTimemodified(file);
    this.showDetails();
  }

  /** While the file comes in, how far that is stands in place of its date. */
  private showDetails(): void {
    const time =
      this.showTime() && this.timemodified
        ? CoreTimeUtils.userDate(this.timemodified * 1000, 'core.strftimedatetimeshort')
        : '';
    const details = [this.fileSizeReadable, this.isDownloading ? this.progressText : time];
    this.details = details.filter(Boolean);
    this.changes.markForCheck();
  }

  private get progressText(): string {
    const { loaded, total } = this.progress ?? { loaded: 0, total: 0 };
    const size = total || this.file().filesize;
    const $a = size && Math.min(Math.floor((loaded / size) * 100), 100);

    return size ? Translate.instant('core.percentagenumber', { $a }) : '';
  }

  private async observe(url: string): Promise<void> {
    this.stopObserving();
    if (!this.siteId || !url) {
      return;
    }
    const event = await CoreFilepool.getFileEventNameByUrl(this.siteId, url);
    const progress = await CoreFilepool.watchProgress(this.siteId, url, (current) => {
      this.progress = current;
      this.showDetails();
    });
    if (url !== this.observedUrl) {
      progress.off();
      return;
    }
    this.observers = [progress, CoreEvents.on(event, () => this.updateState(), this.siteId)];
  }

  private stopObserving(): void {
    this.observers.forEach((observer) => observer.off());
    this.observers = [];
    this.progress = undefined;
  }

  private async updateState(): Promise<void> {
    const { fileurl, timemodified } = this.file();
    const state =
      this.siteId && fileurl
        ? await CoreUtils.ignoreErrors(
            CoreFilepool.getFileStateByUrl(this.siteId, fileurl, timemodified),
          )
        : undefined;
    if (fileurl === this.observedUrl) {
      this.state = state;
      this.isStateKnown = true;
      this.showDetails();
    }
  }
}
