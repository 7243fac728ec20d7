import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';

import { CoreSites } from '@/services/sites/sites';
import { CoreRatingSync } from '@/social/rating/rating-sync';
import { type CoreItemWithReactions, CoreReactionsComponent } from '@/social/reactions/reactions';

/** How a screen adds tags, ratings and comments to its items. */
@Component({
  selector: 'gallery-rated-items',
  templateUrl: './rated-items.html',
  styleUrl: './rated-items.scss',
  imports: [CoreReactionsComponent, IonButton],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryRatedItemsComponent implements OnInit {
  items: (CoreItemWithReactions & { name: string })[] = [];

  async sync(): Promise<void> {
    const place = ['local_tryout', 'picture', 'course', 2, 0] as const;
    // What the site refuses tells so in its place.
    await CoreRatingSync.syncRatings(...place, { force: true });
  }

  async ngOnInit(): Promise<void> {
    const site = CoreSites.getCurrentSite();
    if (site) {
      const { items, ratinginfo } = await site.read('local_tryout_get_items', {});
      this.items = items.map(({ id, userid, name, tags, assessed, scale }) => ({
        id,
        name,
        userId: userid,
        contextLevel: 'course',
        instanceId: 2,
        courseId: 2,
        component: 'local_tryout',
        tags,
        rating: { ratinginfo, assessed, scale },
        commentArea: 'picture',
      }));
    }
  }
}
