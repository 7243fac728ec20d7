import { booleanAttribute, ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

/** Marks what somebody did and the site doesn't have yet. */
@Component({
  selector: 'core-not-sent',
  template: `
    @if (iconOnly()) {
      <ion-icon
        name="fas-clock"
        role="img"
        [attr.aria-label]="text() | translate"
        [title]="text() | translate"
      />
    } @else {
      <ion-icon name="fas-clock" aria-hidden="true" />
      {{ text() | translate }}
    }
  `,
  styles: `
    :host {
      display: inline-flex;
      align-items: center;
      gap: var(--space-1);
    }
    :host(:not(.is-icon)) {
      color: var(--warning);
      font-size: var(--text-small);
      font-weight: var(--weight-strong);
    }
  `,
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.is-icon]': 'iconOnly()' },
})
export class CoreNotSentComponent {
  /** The key of what it says. */
  readonly text = input('core.notsent');
  /** Leaves the words to screen readers, where there is no room for them. */
  readonly iconOnly = input(false, { transform: booleanAttribute });
}
