import { ChangeDetectionStrategy, Component, input, OnInit, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreSwipeItemsNavigator } from '@/services/lists/swipe-items-navigator';

/** Buttons to the items before and after this one, for those who don't swipe. It starts the navigator. */
@Component({
  selector: 'core-item-navigation',
  template: `
    @if (previous() || next()) {
      <nav [attr.aria-label]="'core.othersinlist' | translate">
        @if (previous(); as name) {
          <button type="button" (click)="manager().navigateTo('previous')">
            <ion-icon name="fas-chevron-left" aria-hidden="true" />
            <span>
              <small>{{ 'core.previous' | translate }}</small>
              <span class="name">{{ name }}</span>
            </span>
          </button>
        }
        @if (next(); as name) {
          <button type="button" class="next" (click)="manager().navigateTo('next')">
            <span>
              <small>{{ 'core.next' | translate }}</small>
              <span class="name">{{ name }}</span>
            </span>
            <ion-icon name="fas-chevron-right" aria-hidden="true" />
          </button>
        }
      </nav>
    }
  `,
  styleUrl: './neighbours.scss',
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreItemNavigationComponent<Item extends object> implements OnInit {
  readonly manager = input.required<CoreSwipeItemsNavigator<Item>>();
  readonly nameOf = input.required<(item: Item) => string>();

  protected readonly previous = signal('');
  protected readonly next = signal('');

  async ngOnInit(): Promise<void> {
    await this.manager().start();
    this.previous.set(this.nameTo('previous'));
    this.next.set(this.nameTo('next'));
  }

  private nameTo(direction: 'previous' | 'next'): string {
    const item = this.manager().getNeighbour(direction);

    return item ? this.nameOf()(item) : '';
  }
}
