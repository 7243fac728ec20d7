import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';

import type { CoreStoredSiteEntry } from '@/services/sites/stored-sites';
import { CoreSitesListComponent } from '@/ui/sites-list/sites-list';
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
    <h2>Accounts on this device</h2>
    <core-sites-list
      [accountsList]="accounts"
      sitesClickable
      (onSiteClicked)="chosen = $event.fullname"
    >
      <ng-template #siteItem let-site="site">
        <ion-button fill="clear" color="danger" [attr.aria-label]="'Remove ' + site.fullname">
          <ion-icon slot="icon-only" name="fas-trash" aria-hidden="true" />
        </ion-button>
      </ng-template>
    </core-sites-list>
    <p id="chosen">{{ chosen }}</p>
    <core-user-avatar class="large-avatar" [user]="users[0]" [linkProfile]="false" />
    <core-user-avatar class="large-avatar" [user]="users[1]" [linkProfile]="false" />
  `,
  styles: 'h2 { margin-block-start: var(--space-8) }',
  imports: [
    CoreSitesListComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryPeopleComponent {
  chosen = '';

  readonly accounts = {
    currentSite: account('Siti Rahmawati', 'school.example', 'SMA Nusantara'),
    sameSite: [{ ...account('Budi Santoso', 'school.example', 'SMA Nusantara'), loggedOut: true }],
    otherSites: [
      [
        account(
          'Siti Rahmawati binti Abdul Rahman Al-Kautsar',
          'pelatihan.dinas-pendidikan-dan-kebudayaan.example/belajar',
          'Pusat Pelatihan Guru dan Tenaga Kependidikan Provinsi',
        ),
      ],
    ],
  };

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

function account(fullname: string, address: string, siteName: string): CoreStoredSiteEntry {
  return {
    id: `${fullname} ${address}`,
    siteUrl: `https://${address}`,
    siteUrlWithoutProtocol: address,
    siteName,
    userId: 5,
    fullname,
    firstname: '',
    lastname: '',
    userpictureurl: '',
    loggedOut: false,
  };
}
