import { ChangeDetectionStrategy, Component, input, OnChanges, OnDestroy } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import type { CoreCourseSectionDownload } from '@/services/course/section-download';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreDownloadRefreshComponent } from '@/ui/download-refresh/download-refresh';

/** Tells whether a section is on this device, and downloads what is missing of it. */
@Component({
  selector: 'core-course-section-download',
  template: `
    @if (download?.isDownloading && download?.total) {
      <span class="text-quiet" role="status">
        {{ 'core.course.downloadprogress' | translate: { $a: download } }}
      </span>
    }
    @if (download?.downloadStatus; as status) {
      <core-download-refresh
        enabled
        canTrustDownload
        [status]="status"
        [loading]="!!download?.isDownloading"
        [statusSubject]="section().name"
        (action)="start()"
      />
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--space-2);
      font-size: var(--text-small);
    }
  `,
  imports: [CoreDownloadRefreshComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseSectionDownloadComponent implements OnChanges, OnDestroy {
  readonly section = input.required<CoreCourseSectionData>();

  protected download?: CoreCourseSectionDownload;

  private readonly updateSoon = CoreUtils.debounce(() => void this.update(), 300);
  private readonly observers = [
    CoreEvents.SECTION_STATUS_CHANGED,
    CoreEvents.PACKAGE_STATUS_CHANGED,
    CoreEvents.COURSE_STATUS_CHANGED,
  ].map((name) => CoreEvents.on(name, () => this.updateSoon(), CoreSites.getCurrentSiteId()));

  ngOnChanges(): void {
    this.download = { ...this.section(), ...pickProgress(this.download) };
    void this.update();
  }

  ngOnDestroy(): void {
    this.observers.forEach((observer) => observer.off());
  }

  protected async start(): Promise<void> {
    const download = this.download!;
    const courseId = download.course;
    try {
      await CoreCourseHelper.confirmDownloadSizeSection(courseId, [download]);
      await CoreCourseHelper.prefetchSections([download], courseId);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.errordownloading', true);
    }
  }

  private async update(): Promise<void> {
    if (this.download) {
      await CoreUtils.ignoreErrors(
        CoreCourseHelper.calculateSectionStatus(this.download, this.section().course),
      );
    }
  }
}

/** A new record after a refresh goes on showing what the former one did. */
function pickProgress(download?: CoreCourseSectionDownload): Partial<CoreCourseSectionDownload> {
  const { downloadStatus, isDownloading, count, total } = download ?? {};

  return { downloadStatus, isDownloading, count, total };
}
