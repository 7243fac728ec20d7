import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  effect,
  inject,
  input,
  untracked,
} from '@angular/core';

import type { CoreCourseSectionData } from '@/services/course/course-data';
import { sectionDownload } from '@/services/downloads/buttons';
import { CoreDownloadStateComponent } from '@/ui/download-refresh/download-state';

/** Tells whether a section is on this device, and downloads what is missing of it. */
@Component({
  selector: 'core-course-section-download',
  template: `<core-download-state [download]="download" [subject]="section().name" />`,
  imports: [CoreDownloadStateComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCourseSectionDownloadComponent {
  readonly section = input.required<CoreCourseSectionData>();

  protected readonly download = sectionDownload(this.section);

  constructor() {
    effect(() => {
      this.section();
      untracked(() => this.download.follow());
    });
    inject(DestroyRef).onDestroy(() => this.download.stop());
  }
}
