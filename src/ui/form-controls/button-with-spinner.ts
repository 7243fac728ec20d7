import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import { onByDefault } from '../flag-input';

/** Shows a spinner in the place of its button or toggle for as long as that is busy. */
@Component({
  selector: 'core-button-with-spinner',
  template: `
    <div class="content" [class.is-away]="loading()" [attr.inert]="loading() ? '' : null">
      <ng-content />
    </div>
    @if (loading()) {
      <ion-spinner [attr.aria-label]="loadingLabel() | translate" />
    }
  `,
  styles: `
    :host {
      display: inline-grid;
      place-items: center;
      min-width: var(--target);
      min-height: var(--target);

      > * {
        grid-area: 1 / 1;
      }
    }
    .content {
      transition: opacity var(--duration) var(--easing);
    }
    .is-away {
      opacity: 0;
    }
    ion-spinner {
      width: 24px;
      height: 24px;
    }
  `,
  imports: [IonSpinner, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreButtonWithSpinnerComponent {
  readonly loading = input(true, { transform: onByDefault });
  /** A lang key. */
  readonly loadingLabel = input('core.loading');
}
