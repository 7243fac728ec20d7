/*
 * Draws a download state as a progress count, followed by either a spinner or a button. A click
 * only emits an event: the parent has to start the download and reflect it in the state it passes
 * in. While the state is loading the button isn't rendered, so no second start can come from here.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import type { DownloadButtonState } from '@/services/downloads/button-state';

/** Downloads all courses that are listed. It stands in the heading of the block, or of the page that shows it. */
@Component({
  selector: 'addon-block-myoverview-download',
  template: `
    @let state = download();
    @if (state.progress; as progress) {
      <span
        class="text-quiet"
        role="progressbar"
        aria-valuemin="0"
        [attr.aria-label]="'core.downloading' | translate"
        [attr.aria-valuemax]="progress.total"
        [attr.aria-valuenow]="progress.count"
        [attr.aria-valuetext]="'core.courses.downloadcoursesprogress' | translate: progress"
        >{{ progress.count }} / {{ progress.total }}</span
      >
    }
    @if (state.loading) {
      <ion-spinner [attr.aria-label]="'core.loading' | translate" />
    } @else {
      <ion-button
        class="core-quiet-button"
        fill="clear"
        [attr.aria-label]="state.statusTranslatable | translate"
        (click)="start.emit()"
      >
        <ion-icon slot="icon-only" aria-hidden="true" [name]="state.icon" />
      </ion-button>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--space-2);
    }
    ion-button {
      margin: 0;
    }
  `,
  imports: [IonButton, IonIcon, IonSpinner, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonBlockMyOverviewDownloadComponent {
  /**
   * With OnPush, a field changed inside the same plain object doesn't redraw the view by itself; a
   * new object does, as does a signal read by the template.
   */
  readonly download = input.required<DownloadButtonState>();
  /**
   * Carries no value, since the parent already knows which courses are meant.
   */
  readonly start = output<void>();
}
