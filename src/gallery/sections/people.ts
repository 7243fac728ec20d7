import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';

import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import type { CoreUserAvatarUser } from '@/ui/user/person';

/** With and without a picture, online or not, and large. */
@Component({
  selector: 'gallery-people',
  template: `
    <ion-list>
      @for (user of users; track user) {
        <ion-item>
          <core-user-avatar slot="start" [user]="user" checkOnline />
          <ion-label>{{ user.fullname ?? 'Somebody unknown' }}</ion-label>
        </ion-item>
      }
    </ion-list>
    <core-user-avatar class="large-avatar" [user]="users[0]" [linkProfile]="false" />
    <core-user-avatar class="large-avatar" [user]="users[1]" [linkProfile]="false" />
  `,
  imports: [CoreUserAvatarComponent, IonItem, IonLabel, IonList],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryPeopleComponent {
  readonly users: CoreUserAvatarUser[] = [
    {
      id: 1,
      fullname: 'Siti Rahmawati',
      firstname: 'Siti',
      lastname: 'Rahmawati',
      profileimageurl: 'assets/img/icon-192.png',
      isonline: true,
    },
    { id: 2, fullname: 'Budi Santoso', isonline: true },
    { id: 3, fullname: 'Nur' },
    { id: 4, fullname: 'Lost Picture', profileimageurl: 'assets/img/missing.png' },
    {},
  ];
}
