import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';

import { CoreLinkDirective } from '@/ui/link/link';
import { CoreModIconComponent } from '@/ui/module-icon/module-icon';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import type { CoreTagFeedItem } from '../tag-helper';

/** Items with the same tag, such as posts. Each opens in the app where it can. */
@Component({
  selector: 'core-tag-feed',
  template: `
    @for (item of items; track $index) {
      <ion-card>
        <ion-item button detail lines="none" core-link capture [href]="item.url">
          @if (item.avatarUrl) {
            <core-user-avatar
              slot="start"
              [profileUrl]="item.avatarUrl"
              [fullname]="item.fullname"
              [linkProfile]="false"
            />
          }
          @if (item.iconUrl) {
            <core-mod-icon
              slot="start"
              [modicon]="item.iconUrl"
              [showAlt]="false"
              [isBranded]="item.branded"
            />
          }
          <ion-label>
            <h2>{{ item.heading }}</h2>
            @for (detail of item.details; track $index) {
              <p>{{ detail }}</p>
            }
          </ion-label>
        </ion-item>
      </ion-card>
    }
  `,
  imports: [
    CoreLinkDirective,
    CoreModIconComponent,
    CoreUserAvatarComponent,
    IonCard,
    IonItem,
    IonLabel,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreTagFeedComponent {
  @Input() items: CoreTagFeedItem[] | null = [];
}
