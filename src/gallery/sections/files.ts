import { ChangeDetectionStrategy, Component } from '@angular/core';

import type { CoreFormFile, CoreSiteFile } from '@/services/files/file-helper';
import { CoreSites } from '@/services/sites/sites';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { CoreFilesComponent } from '@/ui/files/files';

const MEGABYTE = 1024 * 1024;

/** Files to open, and those of forms: with limits, full and empty. */
@Component({
  selector: 'gallery-files',
  template: `
    <core-files [files]="files" [extraHtml]="['', 'Similarity: <strong>12%</strong>']" />
    <form (submit)="sent = true">
      <core-attachments
        required
        allowOffline
        acceptedTypes=".pdf, image/*, .txt"
        [files]="attached"
        [maxSize]="maxSize"
        [maxSubmissions]="3"
      />
    </form>
    @if (sent) {
      <p>The form was sent.</p>
    }
    <core-attachments
      title="Slides for the presentation on the last day of the course"
      [maxSize]="-1"
      [maxSubmissions]="-1"
    />
  `,
  styles: 'core-attachments { margin-block-start: var(--space-6) }',
  imports: [CoreAttachmentsComponent, CoreFilesComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryFilesComponent {
  sent = false;
  readonly maxSize = 2 * MEGABYTE;
  readonly files = [
    siteFile('Mangroves.pdf', 1.4 * MEGABYTE),
    siteFile(
      'Laporan_kunjungan_lapangan_ke_hutan_bakau_Pantai_Indah_Kapuk_kelas_XI_IPA_3.docx',
      84_000,
    ),
    siteFile('Field recording.mp3', 31 * MEGABYTE),
    siteFile('measurements', 0),
  ];
  readonly attached: CoreFormFile[] = [siteFile('Draft.pdf', 310_000)];
}

function siteFile(filename: string, filesize: number): CoreSiteFile {
  const site = CoreSites.getCurrentSite()?.getURL() ?? 'https://school.example';

  return {
    filename,
    filesize: Math.round(filesize),
    fileurl: `${site}/pluginfile/1/gallery/${encodeURIComponent(filename)}`,
    timemodified: 1_760_000_000,
  };
}
