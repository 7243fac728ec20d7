import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

import { CoreExternalContentDirective } from '@/ui/external-content/external-content';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import type { AddonNotificationsNotification } from './services/notifications';

/** Who has sent a notification, or what it is about. */
@Component({
  selector: 'addon-notifications-picture',
  template: `
    @let from = notification();
    @if (from.useridfrom > 0) {
      <core-user-avatar
        [user]="{ id: from.useridfrom }"
        [profileUrl]="from.profileimageurlfrom"
        [fullname]="from.userfromfullname"
        [userId]="from.useridfrom"
        [linkProfile]="linkProfile()"
      />
      @if (from.iconurl) {
        <img class="corner" core-external-content [url]="from.iconurl" alt="" />
      }
    } @else if (from.imgUrl) {
      <img class="whole" core-external-content [url]="from.imgUrl" alt="" />
    } @else {
      <div class="box">
        @if (from.iconurl) {
          <img core-external-content [url]="from.iconurl" alt="" />
        } @else {
          <ion-icon name="fas-bell" aria-hidden="true" />
        }
      </div>
    }
  `,
  styleUrl: './picture.scss',
  imports: [CoreExternalContentDirective, CoreUserAvatarComponent, IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonNotificationsPictureComponent {
  readonly notification = input.required<AddonNotificationsNotification>();
  readonly linkProfile = input(false);
}
