import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSites } from '@/services/sites/sites';
import { CoreCommentsComponent } from '@/social/comments/comments-summary';
import { CoreRatingAggregateComponent } from '@/social/rating/aggregate';
import { CoreRatingRateComponent } from '@/social/rating/rate';
import { CoreRatingSync } from '@/social/rating/rating-sync';
import type { CoreRatingInfo } from '@/social/rating/rating.contract';
import { CoreTagListComponent } from '@/social/tag/components/tag-list';
import type { TryoutItem } from './rated-items.contract';

/** How a screen adds tags, ratings and comments to its items: one line of markup each. */
@Component({
  selector: 'gallery-rated-items',
  templateUrl: './rated-items.html',
  styleUrl: './rated-items.scss',
  imports: [
    CoreCommentsComponent,
    CoreRatingAggregateComponent,
    CoreRatingRateComponent,
    CoreTagListComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryRatedItemsComponent implements OnInit {
  items: TryoutItem[] = [];
  info?: CoreRatingInfo;

  async sync(): Promise<void> {
    const place = ['local_tryout', 'picture', 'course', 2, 0] as const;
    const { warnings } = await CoreRatingSync.syncRatings(...place, { force: true });
    if (warnings.length) {
      await CoreDomUtils.showErrorModal(warnings[0]);
    }
  }

  async ngOnInit(): Promise<void> {
    const site = CoreSites.getCurrentSite();
    if (site) {
      const { items, ratinginfo } = await site.read('local_tryout_get_items', {});
      this.items = items;
      this.info = ratinginfo;
    }
  }
}
