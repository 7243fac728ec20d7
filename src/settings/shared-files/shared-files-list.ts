import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  effect,
  input,
  output,
  signal,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreFileUploader } from '@/services/files/file-uploader';
import { CoreSites } from '@/services/sites/sites';
import { type CoreLocalFile, CoreUtils } from '@/services/util/utils';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLocalFileComponent } from '@/ui/files/local-file';
import { CoreSitePickerComponent } from '@/ui/site-picker/site-picker';
import { CoreSharedFiles } from './shared-files';

/** The files that other apps have shared with an account: to look after them, or to choose one. */
@Component({
  selector: 'core-shared-files-list',
  template: `
    @if (showSitePicker()) {
      <core-site-picker [initialSite]="siteId()" (siteSelected)="chosenSite.set($event)" />
    }
    @for (file of files(); track file.fullPath) {
      <core-local-file
        [file]="file"
        [manage]="manage()"
        [overrideClick]="pick()"
        (onClick)="picked.emit(file)"
        (onDelete)="read()"
        (onRename)="read()"
      />
    } @empty {
      @if (files()) {
        <core-empty-box
          icon="fas-folder"
          [message]="'core.sharedfiles.nosharedfiles' | translate"
        />
      }
    }
  `,
  imports: [CoreEmptyBoxComponent, CoreLocalFileComponent, CoreSitePickerComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreSharedFilesListComponent {
  /** The current account when absent. */
  readonly siteId = input<string>();
  /** Any when empty. */
  readonly mimetypes = input<string[]>([]);
  readonly manage = input(false, { transform: booleanAttribute });
  /** Whether a tap chooses a file instead of opening it. */
  readonly pick = input(false, { transform: booleanAttribute });
  readonly showSitePicker = input(false, { transform: booleanAttribute });

  readonly picked = output<CoreLocalFile>();

  protected readonly chosenSite = signal<string | undefined>(undefined);
  protected readonly files = signal<CoreLocalFile[] | undefined>(undefined);

  constructor() {
    effect(() => {
      this.chosenSite();
      void this.read();
    });
  }

  protected async read(): Promise<void> {
    const mimetypes = this.mimetypes();
    const siteId = this.chosenSite() ?? this.siteId() ?? CoreSites.getCurrentSiteId();
    const files = siteId
      ? await CoreUtils.ignoreErrors(CoreSharedFiles.getSiteSharedFiles(siteId), [])
      : [];
    this.files.set(
      files.filter(({ name }) => !CoreFileUploader.isInvalidMimetype(mimetypes, name)),
    );
  }
}
