import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import { DownloadStatus } from '@/services/files/download-status';
import { nameAction } from '../name-action';

const LABELS: Record<string, string> = {
  [DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED]: 'core.download',
  [DownloadStatus.OUTDATED]: 'core.refresh',
  [DownloadStatus.DOWNLOADED]: 'core.refresh',
};

/** Downloads something, or gets its newer version, and tells whether it is on this device. */
@Component({
  selector: 'core-download-refresh',
  template: `
    @if (loading() || status() === statuses.DOWNLOADING) {
      <ion-spinner role="status" [attr.aria-label]="'core.loading' | translate" />
    } @else if (status() === statuses.DOWNLOADED && canTrustDownload()) {
      <ion-icon
        class="done"
        name="faz-cloud-done"
        role="img"
        [attr.aria-label]="'core.downloaded' | translate"
      />
    } @else if (enabled() && label) {
      <ion-button
        class="core-quiet-button"
        fill="clear"
        [attr.aria-label]="label"
        (click)="download($event)"
      >
        <ion-icon slot="icon-only" aria-hidden="true" [name]="icon" />
      </ion-button>
    }
  `,
  styleUrl: './download-refresh.scss',
  imports: [IonButton, IonIcon, IonSpinner, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreDownloadRefreshComponent {
  readonly status = input<string | null>();
  /** Whether it can be downloaded. */
  readonly enabled = input(false, { transform: booleanAttribute });
  /** Whether the status tells for sure that nothing is newer on the site. Else one can always refresh. */
  readonly canTrustDownload = input(false, { transform: booleanAttribute });
  readonly loading = input(false, { transform: booleanAttribute });
  /** The keys of what the button says, by status. */
  readonly statusesTranslatable = input<Partial<Record<string, string>> | null>();
  /** What is downloaded, for screen readers. */
  readonly statusSubject = input<string | null>();

  /** Fires at a tap, which whatever lies around the button doesn't notice. True: something is there already. */
  readonly action = output<boolean>();

  protected readonly statuses = DownloadStatus;

  protected get label(): string | undefined {
    const status = this.status() ?? '';
    const key = this.statusesTranslatable()?.[status] ?? LABELS[status];

    return key && nameAction(key, this.statusSubject() ?? '');
  }

  protected get icon(): string {
    return this.isThere ? 'fas-arrows-rotate' : 'fas-cloud-arrow-down';
  }

  private get isThere(): boolean {
    return this.status() !== DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED;
  }

  protected download(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.action.emit(this.isThere);
  }
}
