import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';

import { CoreComments } from '../comments/comments';
import { CoreCommentsComponent } from '../comments/comments-summary';
import { CoreRatingAggregateComponent } from '../rating/aggregate';
import { CoreRatingRateComponent } from '../rating/rate';
import type { CoreRatingInfo } from '../rating/rating.contract';
import { CoreTagListComponent } from '../tag/components/tag-list';
import { CoreTag } from '../tag/tag';
import type { CoreTagItem } from '../tag/tag.contract';

/** Something that people have made, and others react to. */
export interface CoreItemWithReactions {
  id: number;
  /** Who has made it. */
  userId: number;
  /** Where it is: in a module when `contextLevel` is absent. */
  contextLevel?: string;
  instanceId: number;
  courseId?: number;
  /** As in "mod_glossary". */
  component: string;
  tags?: CoreTagItem[];
  /** How people rate it, as the site tells with the item or its activity. Without `ratinginfo`, nobody does. */
  rating?: { ratinginfo?: CoreRatingInfo; assessed: number; scale: number };
  /** What the site calls its comments, as in "glossary_entry". Nothing where people can't comment. */
  commentArea?: string;
  /** How many comments there are, where the site tells with the item. */
  commentCount?: number;
}

/** The tags of an item, its ratings, and the way to its comments: `<core-reactions [to]="reactions" />`. */
@Component({
  selector: 'core-reactions',
  template: `
    @let item = to();
    @if (tags().length) {
      <core-tag-list showLabel [tags]="tags()" />
    }
    @if (item.rating?.ratinginfo; as info) {
      <core-rating-rate
        [ratingInfo]="info"
        [contextLevel]="contextLevel()"
        [instanceId]="item.instanceId"
        [itemId]="item.id"
        [courseId]="item.courseId"
        [aggregateMethod]="item.rating!.assessed"
        [scaleId]="item.rating!.scale"
        [userId]="item.userId"
        (onUpdate)="rated.emit()"
      />
      <core-rating-aggregate
        [ratingInfo]="info"
        [contextLevel]="contextLevel()"
        [instanceId]="item.instanceId"
        [itemId]="item.id"
        [courseId]="item.courseId"
        [aggregateMethod]="item.rating!.assessed"
        [scaleId]="item.rating!.scale"
      />
    }
    @if (item.commentArea && hasComments) {
      <core-comments
        showItem
        [contextLevel]="contextLevel()"
        [instanceId]="item.instanceId"
        [component]="item.component"
        [itemId]="item.id"
        [area]="item.commentArea"
        [count]="item.commentCount"
        [courseId]="item.courseId"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--space-4);
      width: 100%;
    }
  `,
  imports: [
    CoreCommentsComponent,
    CoreRatingAggregateComponent,
    CoreRatingRateComponent,
    CoreTagListComponent,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreReactionsComponent {
  readonly to = input.required<CoreItemWithReactions>();

  /** Somebody has rated it here: what is stored of it lacks that. */
  readonly rated = output();

  protected readonly contextLevel = computed(() => this.to().contextLevel ?? 'module');
  protected readonly tags = computed(() => (this.hasTags && this.to().tags) || []);

  protected readonly hasComments = CoreComments.areCommentsEnabledInSite();
  private readonly hasTags = CoreTag.areTagsAvailableInSite();
}
