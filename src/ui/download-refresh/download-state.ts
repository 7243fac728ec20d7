import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import type { DownloadButtonState } from '@/services/downloads/button-state';
import { CoreDownloadRefreshComponent } from './download-refresh';

/** Tells how much of something is on this device, and downloads what is missing. Nothing shows when it can't be kept. */
@Component({
  selector: 'core-download-state',
  template: `
    @if (download().progress; as progress) {
      <span class="text-quiet" role="status">
        {{ 'core.downloadprogress' | translate: { $a: progress } }}
      </span>
    }
    @if (download().status; as status) {
      <core-download-refresh
        enabled
        canTrustDownload
        [status]="status"
        [loading]="download().loading"
        [statusSubject]="subject()"
        (action)="download().start()"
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
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreDownloadStateComponent {
  readonly download = input.required<DownloadButtonState>();
  /** What is downloaded, for screen readers. */
  readonly subject = input('');
}
