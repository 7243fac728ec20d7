import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreBesideList } from '@/ui/split-view/beside-list';
import { CoreSwipeNavigationDirective } from '@/ui/swipe-navigation/swipe-navigation';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { GalleryPeopleSource } from './people-source';

/** An item of that list. Swiping leads to the next one. */
@Component({
  selector: 'page-gallery-person',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button text="Back" /></ion-buttons>
        <ion-title>
          <h1>{{ people.getSelectedItem()?.fullname }}</h1>
        </ion-title>
      </ion-toolbar>
    </ion-header>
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
    CoreBackButton,
    CoreSwipeNavigationDirective,
    CoreUserAvatarComponent,
    IonButtons,
    IonContent,
    IonHeader,
    IonTitle,
    IonToolbar,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryPersonPage {
  protected readonly people = new CoreBesideList(
    CoreItemsSourcesTracker.getOrCreateSource(GalleryPeopleSource, []),
  ).navigator!;
}
