import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { isWaitingWorkBeingSent } from '@/services/sync/being-sent';

/** Marks what somebody did and the site doesn't have: yet, or at all when there is a `problem`. */
@Component({
  selector: 'core-not-sent',
  template: `
    @if (iconOnly()) {
      <ion-icon
        role="img"
        [name]="icon()"
        [attr.aria-label]="shownText() | translate"
        [title]="shownText() | translate"
      />
    } @else {
      <ion-icon aria-hidden="true" [name]="icon()" />
      {{ shownText() | translate }}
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
    :host(.is-refused) {
      color: var(--danger);
    }
  `,
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.is-icon]': 'iconOnly()', '[class.is-refused]': '!!of()?.problem' },
})
export class CoreNotSentComponent {
  /** The key of what it says. */
  readonly text = input('core.notsent');
  /** What waits, such as a `CoreOfflineEntry`. The page tells why the site has refused it, where there is room for that. */
  readonly of = input<{ problem?: string | null; isBeingSent?: boolean } | null>();
  /** Leaves the words to screen readers, where there is no room for them. */
  readonly iconOnly = input(false, { transform: booleanAttribute });

  protected readonly icon = computed(() =>
    this.of()?.problem ? 'fas-triangle-exclamation' : 'fas-clock',
  );
  protected readonly shownText = computed(() =>
    this.of()?.problem
      ? 'core.notaccepted'
      : this.of()?.isBeingSent || isWaitingWorkBeingSent()
        ? 'core.beingsent'
        : this.text(),
  );
}
