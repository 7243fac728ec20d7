import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreModals } from '@/services/dialogs/modals';
import { CoreRatingItemBase } from './rating-item';
import { RATING_AGGREGATES } from './rating.contract';

const LABELS: Record<number, string> = {
  [RATING_AGGREGATES.average]: 'core.rating.average',
  [RATING_AGGREGATES.count]: 'core.rating.count',
  [RATING_AGGREGATES.highest]: 'core.rating.highest',
  [RATING_AGGREGATES.lowest]: 'core.rating.lowest',
  [RATING_AGGREGATES.sum]: 'core.rating.sum',
};

/** What all ratings of an item make together. For those who may see them, a tap shows who has given what. */
@Component({
  selector: 'core-rating-aggregate',
  template: `
    @if (label(); as key) {
      @if (ratingInfo().canviewall) {
        <button type="button" (click)="openRatings()">
          {{ key | translate: { $a: value() } }}
        </button>
      } @else {
        <span>{{ key | translate: { $a: value() } }}</span>
      }
    }
  `,
  styles: `
    :host {
      display: block;
      color: var(--text-quiet);
    }
    button {
      min-height: var(--target);
      padding: 0;
      background: none;
      color: var(--accent-text);
      font: inherit;
      text-align: start;
      cursor: pointer;
    }
  `,
  imports: [TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreRatingAggregateComponent extends CoreRatingItemBase {
  /** Nothing for an item without ratings. */
  protected readonly label = computed(() => {
    const item = this.item();

    return item?.canviewaggregate && item.count ? LABELS[this.aggregateMethod()] : undefined;
  });
  protected readonly value = computed(() => ({
    value: this.item()?.aggregatestr,
    count: this.item()?.count,
  }));

  protected async openRatings(): Promise<void> {
    const { CoreRatingRatingsComponent } = await import('./ratings');
    const { component, ratingarea } = this.ratingInfo();
    await CoreModals.openModal({
      component: CoreRatingRatingsComponent,
      componentProps: {
        contextLevel: this.contextLevel(),
        instanceId: this.instanceId(),
        ratingComponent: component,
        ratingArea: ratingarea,
        aggregateMethod: this.aggregateMethod(),
        itemId: this.itemId(),
        scaleId: this.scaleId(),
        courseId: this.courseId(),
      },
    });
  }
}
