import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';

import { CoreListPage } from '@/ui/list/list-page';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreListComponent } from '@/ui/list/list';
import { CoreListItemDirective } from '@/ui/list/list-item';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { type GalleryPerson, GalleryPeopleSource } from './people-source';

/** A list that loads page by page, beside its items where there is room. */
@Component({
  selector: 'page-gallery-people',
  template: `
    <core-page-header>Participants</core-page-header>
    <core-list [page]="this" emptyIcon="far-user" emptyText="Nobody is here.">
      @for (person of list.items; track person.id) {
        <ion-item button detail [coreListItem]="person">
          <core-user-avatar slot="start" [user]="person" [linkProfile]="false" />
          <ion-label>{{ person.fullname }}</ion-label>
        </ion-item>
      }
    </core-list>
  `,
  imports: [
    CoreListComponent,
    CoreListItemDirective,
    CorePageHeaderComponent,
    CoreUserAvatarComponent,
    IonItem,
    IonLabel,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryPeoplePage extends CoreListPage<GalleryPerson, GalleryPeopleSource> {
  protected getSource(): GalleryPeopleSource {
    return CoreItemsSourcesTracker.getOrCreateSource(GalleryPeopleSource, []);
  }
}
