import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  DoCheck,
  input,
} from '@angular/core';

import { CoreFileHelper, type CoreFormFile, type CoreSiteFile } from '@/services/files/file-helper';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import { type CoreLocalFile, CoreUtils } from '@/services/util/utils';
import { onByDefault } from '../flag-input';
import { CoreFormatTextComponent } from '../format-text/format-text';
import { CoreFileComponent } from './file';
import { CoreLocalFileComponent } from './local-file';

/** The files of a post or the like, for opening. Pictures, sounds and videos can be shown above them. */
@Component({
  selector: 'core-files',
  templateUrl: './files.html',
  styles: ':host { display: block } .extra { padding: var(--space-2) var(--space-4) }',
  imports: [CoreFileComponent, CoreFormatTextComponent, CoreLocalFileComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreFilesComponent implements DoCheck {
  readonly files = input<(CoreFormFile & { embedType?: string })[] | null>([]);
  readonly component = input<string>();
  readonly componentId = input<string | number>();
  readonly alwaysDownload = input(false, { transform: booleanAttribute });
  readonly canDownload = input(true, { transform: onByDefault });
  readonly showSize = input(true, { transform: onByDefault });
  readonly showTime = input(true, { transform: onByDefault });
  readonly showInline = input(false, { transform: booleanAttribute });
  /** What to show after the file at the same place in the list. */
  readonly extraHtml = input<(string | undefined)[] | null>();

  protected contentText = '';
  protected siteFiles: CoreSiteFile[] = [];
  private shownInline: CoreFormFile[] = [];

  /** Callers change the list in place. Playing sounds and videos go on unless it has other files. */
  ngDoCheck(): void {
    const files = (this.showInline() && this.files()) || [];
    const { shownInline } = this;
    if (
      files.length !== shownInline.length ||
      files.some((file, index) => file !== shownInline[index])
    ) {
      this.shownInline = [...files];
      this.siteFiles = files.filter((file) => 'fileurl' in file);
      this.contentText = files
        .map((file) => embed(file))
        .filter(Boolean)
        .map((html) => `<br><span class="core-attached">${html}</span>`)
        .join('');
    }
  }

  protected localFile(file: CoreFormFile): CoreLocalFile | undefined {
    return CoreUtils.isFileEntry(file) ? file : undefined;
  }

  protected siteFile(file: CoreFormFile): CoreSiteFile {
    return file as CoreSiteFile;
  }
}

function embed(file: CoreFormFile): string {
  return CoreMimetypeUtils.getEmbeddedHtml(
    CoreUtils.isFileEntry(file)
      ? file
      : { ...file, filename: CoreFileHelper.getFilenameFromPath(file) ?? '' },
  );
}
