import { computed, Directive, input, numberAttribute, signal } from '@angular/core';

import { listen } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { RATING_CHANGED, withNews } from './rating-offline';
import type { CoreRatingInfo, CoreRatingItemInfo } from './rating.contract';

/** What the two components on an item's ratings have in common: they show the same item, and hear when it changes. */
@Directive()
export abstract class CoreRatingItemBase {
  readonly ratingInfo = input.required<CoreRatingInfo>();
  readonly contextLevel = input.required<string>();
  readonly instanceId = input.required({ transform: numberAttribute });
  readonly itemId = input.required({ transform: numberAttribute });
  readonly courseId = input<number>();
  readonly aggregateMethod = input.required({ transform: numberAttribute });
  readonly scaleId = input.required({ transform: numberAttribute });

  /** Nothing when the site tells nothing of the item. */
  protected readonly item = computed<CoreRatingItemInfo | undefined>(() => {
    this.changes();
    const item = this.ratingInfo().ratings.find(({ itemid }) => itemid === this.itemId());

    return item && { ...item };
  });
  protected readonly siteId = CoreSites.getCurrentSiteId();
  private readonly changes = signal(0);

  constructor() {
    listen(
      RATING_CHANGED,
      ({ item, ...place }) => {
        const { component, ratingarea, ratings } = this.ratingInfo();
        const isShown =
          place.component === component &&
          place.ratingarea === ratingarea &&
          place.contextlevel === this.contextLevel() &&
          place.instanceid === this.instanceId() &&
          place.itemid === this.itemId();
        const known = isShown && ratings.find(({ itemid }) => itemid === item.itemid);
        if (known) {
          // The screen keeps the record, and may show the item anew from it.
          Object.assign(known, withNews(known, item));
          this.changes.update((number) => number + 1);
        }
      },
      this.siteId,
    );
  }
}
