import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreBesideList } from '@/ui/split-view/beside-list';
import { CoreSwipeNavigationDirective } from '@/ui/swipe-navigation/swipe-navigation';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { GalleryPeopleSource } from './people-source';

/** An item of that list. Swiping leads to the next one. */
@Component({
  selector: 'page-gallery-person',
  template: `
    <core-page-header>{{ people.getSelectedItem()?.fullname }}</core-page-header>
    <ion-content [core-swipe-navigation]="people">
      <core-user-avatar
        class="large-avatar"
        [user]="people.getSelectedItem()"
        [linkProfile]="false"
      />
      <p>Swipe to see the next person.</p>
      <div class="wide"><p>This part is wider than the page, and scrolls by itself.</p></div>
    </ion-content>
  `,
  styles: `
    ion-content {
      --padding-start: var(--space-4);
      --padding-end: var(--space-4);
    }
    .wide {
      overflow-x: auto;
    }
    .wide p {
      width: 80rem;
    }
  `,
  imports: [
    CorePageHeaderComponent,
    CoreSwipeNavigationDirective,
    CoreUserAvatarComponent,
    IonContent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryPersonPage {
  protected readonly people = new CoreBesideList(
    CoreItemsSourcesTracker.getOrCreateSource(GalleryPeopleSource, []),
  ).navigator!;
}
