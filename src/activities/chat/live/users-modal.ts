import { ChangeDetectionStrategy, Component, Input, OnInit, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreSites } from '@/services/sites/sites';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import type { AddonModChatUser } from '../chat.contract';
import type { ChatRoom } from './chat-room';

/** Whom somebody wants to talk to, or to beep. */
export type AddonModChatUsersChoice = { talkTo: string } | { beepTo: number };

/** Who is in the chat now. */
@Component({
  selector: 'addon-mod-chat-users-modal',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>
          <h1>{{ 'addon.mod_chat.currentusers' | translate }}</h1>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'core.close' | translate" (click)="close()">
            <ion-icon slot="icon-only" name="fas-xmark" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <core-loading shape="list" [hideUntil]="!!users()">
        @if (failure.reason(); as reason) {
          <core-load-error [message]="reason" (tryAgain)="load()" />
        }
        @for (user of users(); track user.id) {
          <ion-item>
            <core-user-avatar slot="start" [user]="user" [linkProfile]="false" />
            <ion-label>{{ user.fullname }}</ion-label>
            @if (user.id !== userId && isOnline()) {
              <ion-button
                slot="end"
                fill="clear"
                [attr.aria-label]="('addon.mod_chat.talk' | translate) + ': ' + user.fullname"
                (click)="close({ talkTo: user.fullname })"
              >
                <ion-icon slot="icon-only" name="fas-comments" aria-hidden="true" />
              </ion-button>
              <ion-button
                slot="end"
                fill="clear"
                [attr.aria-label]="('addon.mod_chat.beep' | translate) + ': ' + user.fullname"
                (click)="close({ beepTo: user.id })"
              >
                <ion-icon slot="icon-only" name="fas-bell" aria-hidden="true" />
              </ion-button>
            }
          </ion-item>
        }
      </core-loading>
    </ion-content>
  `,
  imports: [
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModChatUsersModalComponent implements OnInit {
  // The kit sets this field itself, so it can't be a signal.
  @Input({ required: true }) room!: ChatRoom;

  protected readonly users = signal<AddonModChatUser[] | undefined>(undefined);
  protected readonly failure = new CoreReadFailure('addon.mod_chat.errorwhilegettingchatusers');
  protected readonly isOnline = CoreNetwork.online;
  protected readonly userId = CoreSites.getCurrentSiteUserId();

  ngOnInit(): Promise<void> {
    return this.load();
  }

  protected async load(): Promise<void> {
    this.users.set(undefined);
    this.failure.clear();
    try {
      this.users.set(await this.room.getUsers());
    } catch (error) {
      this.users.set([]);
      this.failure.tell(error);
    }
  }

  protected close(choice?: AddonModChatUsersChoice): void {
    void UiModals.dismiss(choice);
  }
}
