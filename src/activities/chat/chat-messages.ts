import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreSites } from '@/services/sites/sites';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreMessageComponent } from '@/ui/message/message';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import type { AddonModChatMessage } from './chat.contract';
import { type AddonModChatShownMessage, formatMessages } from './format-messages';

/** What was said in a chat: bubbles, and between them who came, went or beeped. */
@Component({
  selector: 'addon-mod-chat-messages',
  template: `
    @for (message of shown(); track message.id) {
      @if (message.showDate) {
        <p class="date">{{ message.timestamp * 1000 | coreFormatDate: 'strftimedayshort' }}</p>
      }
      @if (message.special) {
        @let remark = remarkOn(message);
        <p class="remark entry" [attr.aria-live]="message.userid === userId ? 'off' : null">
          <ion-icon aria-hidden="true" [name]="remark.icon" />
          {{ message.timestamp * 1000 | coreFormatDate: 'strftimetime' }}
          @if (remark.text) {
            {{ remark.text | translate: { $a: remark.name } }}
          } @else {
            <strong>{{ message.userfullname }}</strong>&ngsp;
            <core-format-text class="doing" [text]="message.doing" />
          }
        </p>
      } @else {
        <core-message
          class="entry"
          [message]="message"
          [user]="message"
          [text]="message.text"
          [time]="message.timestamp * 1000"
          [courseId]="courseId()"
        />
      }
    }
  `,
  styles: `
    :host {
      display: flow-root;
      max-width: 900px;
      margin-inline: auto;
      padding-block: var(--space-2);
    }
    p {
      margin: var(--space-3) var(--space-4);
      color: var(--text-quiet);
      font-size: var(--text-small);
      text-align: center;
      overflow-wrap: anywhere;
    }
    .date {
      margin-block-start: var(--space-6);
      font-weight: var(--weight-strong);
    }
    .doing {
      display: inline;
    }
    ion-icon {
      vertical-align: text-bottom;
    }
  `,
  imports: [
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreMessageComponent,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModChatMessagesComponent {
  readonly messages = input.required<AddonModChatMessage[]>();
  readonly courseId = input.required<number>();

  protected readonly shown = computed(() => formatMessages(this.messages()));

  protected readonly userId = CoreSites.getCurrentSiteUserId();

  /** The icon and the key of the words; without a text, somebody tells what they do. */
  protected remarkOn(message: AddonModChatShownMessage): {
    icon: string;
    text?: string;
    name?: string;
  } {
    const { system, message: written, userfullname: name, userid, beep, beepfullname } = message;
    if (system) {
      return written === 'enter'
        ? { icon: 'fas-right-to-bracket', text: 'addon.mod_chat.messageenter', name }
        : { icon: 'fas-right-from-bracket', text: 'addon.mod_chat.messageexit', name };
    }
    const icon = 'fas-bell';
    if (beep === 'all') {
      return { icon, text: 'addon.mod_chat.messagebeepseveryone', name };
    }
    if (beep === undefined) {
      return { icon: 'fas-asterisk' };
    }
    if (userid === this.userId) {
      return { icon, text: 'addon.mod_chat.messageyoubeep', name: beepfullname };
    }

    return { icon, text: 'addon.mod_chat.messagebeepsyou', name };
  }
}
