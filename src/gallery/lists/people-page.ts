import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

import { CoreListPage } from '@/ui/list/list-page';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreListComponent } from '@/ui/list/list';
import { CoreListItemDirective } from '@/ui/list/list-item';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { type GalleryPerson, GalleryPeopleSource } from './people-source';

/** A list that loads page by page, beside its items where there is room. */
@Component({
  selector: 'page-gallery-people',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button text="Back" /></ion-buttons>
        <ion-title><h1>Participants</h1></ion-title>
      </ion-toolbar>
    </ion-header>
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
    CoreBackButton,
    CoreListComponent,
    CoreListItemDirective,
    CoreUserAvatarComponent,
    IonButtons,
    IonHeader,
    IonItem,
    IonLabel,
    IonTitle,
    IonToolbar,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryPeoplePage extends CoreListPage<GalleryPerson, GalleryPeopleSource> {
  protected getSource(): GalleryPeopleSource {
    return CoreItemsSourcesTracker.getOrCreateSource(GalleryPeopleSource, []);
  }
}
