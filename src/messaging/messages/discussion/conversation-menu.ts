import { ChangeDetectionStrategy, Component, input, model, output, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { UPDATE_CONVERSATION_LIST_EVENT } from '../services/events';
import { AddonMessages } from '../services/messages';
import * as actions from './member-actions';
import type { OpenConversation } from './open-conversation';

/** What can be done with a conversation, and with the other one in it. */
@Component({
  selector: 'addon-messages-conversation-menu',
  templateUrl: './conversation-menu.html',
  imports: [CoreContextMenuComponent, CoreContextMenuItemDirective, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonMessagesConversationMenuComponent {
  readonly conversation = input.required<OpenConversation>();
  readonly canShowInfo = input(false);
  readonly hasMessages = input(false);
  /** Whether each message has a button to delete it. */
  readonly showDelete = model(false);

  readonly infoWanted = output();
  readonly messagesDeleted = output();

  protected readonly canMute = AddonMessages.isMuteConversationEnabled();
  protected readonly actions = actions;
  protected readonly busyAction = signal<'favourite' | 'mute' | 'delete' | undefined>(undefined);

  protected async deleteConversation(): Promise<void> {
    const conversation = this.conversation();
    const { siteId } = conversation;
    const { id } = conversation.record()!;
    try {
      await CoreDomUtils.showDeleteConfirm(
        conversation.isSelf
          ? 'addon.messages.deleteallselfconfirm'
          : 'addon.messages.deleteallconfirm',
      );
      this.busyAction.set('delete');
      await AddonMessages.deleteConversation(id, siteId);
      conversation.messages.clear();
      const change = { conversationId: id, action: 'delete' } as const;
      CoreEvents.trigger(UPDATE_CONVERSATION_LIST_EVENT, change, siteId);
      this.messagesDeleted.emit();
    } catch (error) {
      const text = 'addon.messages.errordeleteconversation';
      await CoreDomUtils.showErrorModalDefault(error, text, true);
    }
    this.busyAction.set(undefined);
  }

  protected async changeFavourite(done?: () => void): Promise<void> {
    const { id, isfavourite } = this.conversation().record()!;
    await this.change('favourite', !isfavourite, 'addon.messages.errorchangefavourite', (value) =>
      AddonMessages.setFavouriteConversation(id, value, this.conversation().siteId),
    );
    done?.();
  }

  protected async changeMute(done?: () => void): Promise<void> {
    const { id, ismuted } = this.conversation().record()!;
    await this.change('mute', !ismuted, 'addon.messages.errorchangemute', (value) =>
      AddonMessages.muteConversation(id, value, this.conversation().siteId),
    );
    done?.();
  }

  private async change(
    action: 'favourite' | 'mute',
    value: boolean,
    errorText: string,
    save: (value: boolean) => Promise<void>,
  ): Promise<void> {
    const { conversationId, record, siteId } = this.conversation();
    this.busyAction.set(action);
    try {
      await save(value);
      const field = action === 'favourite' ? 'isfavourite' : 'ismuted';
      record.update((former) => former && { ...former, [field]: value });
      const change = { conversationId: conversationId!, action, value };
      CoreEvents.trigger(UPDATE_CONVERSATION_LIST_EVENT, change, siteId);
    } catch (error) {
      await CoreDomUtils.showErrorModalDefault(error, errorText, true);
    }
    this.busyAction.set(undefined);
  }
}
