import {
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  signal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CoreCourses } from '@/services/course/courses';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreFile } from '@/services/files/file';
import type { CoreFormFile, CoreSiteFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { type CoreFileLimits, CoreFileUploaderHelper } from '@/services/files/file-uploader-helper';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { type CoreLocalFile, CoreUtils } from '@/services/util/utils';
import { CoreMarkRequiredComponent } from '../form-controls/mark-required';
import { CoreLoadingComponent } from '../loading/loading';
import { CoreFileComponent } from './file';
import { CoreLocalFileComponent } from './local-file';

/**
 * The files of a form: `<core-attachments [files]="files" [maxSize]="0" [maxSubmissions]="3" allowOffline />`. It changes
 * the list in place, and the form sends it with the rest.
 */
@Component({
  selector: 'core-attachments',
  templateUrl: './attachments.html',
  styleUrl: './attachments.scss',
  imports: [
    CoreFileComponent,
    CoreLoadingComponent,
    CoreLocalFileComponent,
    CoreMarkRequiredComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    '[class.is-target]': 'isTarget',
    '(dragover)': 'showTarget($event)',
    '(dragleave)': 'isTarget = false',
    '(drop)': 'dropFiles($event)',
    // Browsers leave the page, with all that was written in it, to show a file that was dropped beside the card.
    '(document:dragover)': 'keepPage($event)',
    '(document:drop)': 'keepPage($event)',
  },
})
export class CoreAttachmentsComponent {
  readonly files = input<CoreFormFile[] | null>();
  /** In bytes. 0: what the course or the site allows; -1: any size. */
  readonly maxSize = input<number | string | null>();
  /** Any number when absent or below 0. */
  readonly maxSubmissions = input<number | null>();
  /** What the files belong to. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();
  /** Whether files can be added without a connection, since the form keeps them until there is one. */
  readonly allowOffline = input(false, { transform: booleanAttribute });
  /** As sites write it: extensions, MIME types and groups. */
  readonly acceptedTypes = input<string | null>();
  readonly required = input(false, { transform: booleanAttribute });
  readonly courseId = input<number | null>();
  readonly title = input<string | null>();

  /** In bytes, with the limit of the course or the site looked up. */
  protected readonly maxBytes = signal<number | undefined>(undefined);
  protected readonly fileTypes = computed(() => {
    const types = this.acceptedTypes()?.trim();

    return types && types !== '*' ? CoreFileUploader.prepareFiletypeList(types) : undefined;
  });
  protected isTarget = false;
  private readonly ownFiles: CoreFormFile[] = [];
  private readonly changes = inject(ChangeDetectorRef);
  private readonly destroyRef = inject(DestroyRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    effect(() => void this.findLimit(Number(this.maxSize() ?? NaN), this.courseId()));
  }

  protected get list(): CoreFormFile[] {
    return this.files() ?? this.ownFiles;
  }

  protected get canAdd(): boolean {
    return this.list.length < this.most;
  }

  private get most(): number {
    const most = this.maxSubmissions() ?? -1;

    return most < 0 ? Infinity : most;
  }

  protected get limits(): string {
    const bytes = this.maxBytes()!;
    const size =
      bytes > 0
        ? CoreText.bytesToSize(bytes, 2)
        : Translate.instant(bytes === -1 ? 'core.unlimited' : 'core.unknown');
    const most = this.maxSubmissions() ?? Translate.instant('core.unknown');

    return typeof most === 'number' && most < 0
      ? Translate.instant('core.maxfilesize', { $a: size })
      : Translate.instant('core.maxsizeandattachments', { $a: { size, attachments: most } });
  }

  protected async add(): Promise<void> {
    await this.take((limits) => CoreFileUploaderHelper.selectFiles(limits, this.allowOffline()));
  }

  protected showTarget(event: DragEvent): void {
    this.isTarget = this.canAdd && !!event.dataTransfer?.types.includes('Files');
  }

  protected keepPage(event: DragEvent): void {
    if (event.dataTransfer?.types.includes('Files')) {
      event.preventDefault();
    }
  }

  protected async dropFiles(event: DragEvent): Promise<void> {
    const files = [...(event.dataTransfer?.files ?? [])];
    this.isTarget = false;
    if (files.length) {
      await this.take((limits) => CoreFileUploaderHelper.takeFiles(files, limits));
    }
  }

  protected async removeSiteFile(file: CoreFormFile): Promise<void> {
    if (await CoreUtils.promiseWorks(CoreDomUtils.showDeleteConfirm('core.confirmdeletefile'))) {
      this.replace(file);
    }
  }

  /** Puts another file in the place of one, or nothing. */
  protected replace(file: CoreFormFile, ...others: CoreFormFile[]): void {
    const index = this.list.indexOf(file);
    if (index >= 0) {
      this.list.splice(index, 1, ...others);
      this.noteChange();
    }
  }

  protected localFile(file: CoreFormFile): CoreLocalFile | undefined {
    return CoreUtils.isFileEntry(file) ? file : undefined;
  }

  protected siteFile(file: CoreFormFile): CoreSiteFile {
    return file as CoreSiteFile;
  }

  /** Adds the files that people give. They are told why others aren't added. */
  private async take(
    getFiles: (limits: CoreFileLimits) => Promise<CoreLocalFile[]>,
  ): Promise<void> {
    if (!this.allowOffline() && !CoreNetwork.isOnline()) {
      await CoreDomUtils.showErrorModal('core.fileuploader.errormustbeonlinetoupload', true);
      return;
    }
    try {
      const files = await getFiles({
        maxSize: this.maxBytes()!,
        mimetypes: this.fileTypes()?.mimetypes,
        most: this.most,
        present: this.list.length,
      });
      this.list.push(...files);
      this.noteChange();
      files.forEach((file) => void this.follow(file));
    } catch (error) {
      await this.tellFailure(error);
    }
  }

  /** The form has a file already while the device reads it. One that can't be read leaves the form. */
  private async follow(file: CoreLocalFile): Promise<void> {
    const arrival = CoreFile.getArrival(file);
    if (!arrival) {
      return;
    }
    try {
      await arrival;
      this.noteChange();
    } catch (error) {
      if (!this.destroyRef.destroyed && this.list.includes(file)) {
        this.replace(file);
        await this.tellFailure(error);
      }
    }
  }

  private async tellFailure(error: unknown): Promise<void> {
    const message = 'core.fileuploader.errorselectingfile';
    await CoreDomUtils.showErrorModalDefault(error, message, true);
  }

  /** The form around hears of it as of a change of any other field. */
  private noteChange(): void {
    this.changes.markForCheck();
    this.element.dispatchEvent(new Event('change', { bubbles: true }));
  }

  private async findLimit(maxSize: number, courseId?: number | null): Promise<void> {
    if (maxSize !== 0) {
      this.maxBytes.set(maxSize);
      return;
    }
    const site = CoreSites.getCurrentSite();
    const course =
      courseId && site
        ? await CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', courseId, site.id))
        : undefined;
    // The form may have got another limit meanwhile.
    if (Number(this.maxSize() ?? NaN) === 0 && this.courseId() === courseId) {
      this.maxBytes.set(course?.maxbytes || site?.getInfo()?.usermaxuploadfilesize || 0);
    }
  }
}
