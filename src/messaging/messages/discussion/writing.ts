import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreSendResult } from '@/services/sync/offline-send';
import type { CoreSyncResult } from '@/services/sync/sync-base';
import { toMarkup } from '@/services/text/typed-text';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreUtils } from '@/services/util/utils';
import { CoreMessageBox } from '@/ui/item-editor/message-box';
import { trimLines } from '@/ui/send-message-form/trim-lines';
import type { AddonMessagesTaken } from '../messages.contract';
import { type AddonMessagesMessage, fromSite } from '../services/message';
import { AddonMessagesOffline, exchangeOf, MESSAGE } from '../services/offline';
import { AddonMessagesSync } from '../services/sync';
import type { OpenConversation } from './open-conversation';

/** What the user writes in a conversation. Nothing of it gets lost: unfinished texts, refused ones, unsent ones. */
export class Writing {
  readonly box = new CoreMessageBox({
    work: MESSAGE,
    sync: AddonMessagesSync,
    send: (id, text) => this.sendText(id, trimLines(text)),
  });

  private toldError?: unknown;

  /** Made with the page of the conversation. */
  constructor(private readonly conversation: OpenConversation) {}

  /** Brings back what was begun before. */
  async open(): Promise<void> {
    await this.box.open(exchangeOf(this.conversation.receiver));
  }

  /** Shows the message at once, and what becomes of it. */
  async send(): Promise<void> {
    const { conversation } = this;
    const result = await this.box.send();
    if (result) {
      const isFirst = result.state === 'sent' && !conversation.conversationId;
      if (result.state === 'sent') {
        conversation.conversationId ??= result.answer.conversationid;
      }
      await CoreUtils.ignoreErrors(
        isFirst ? conversation.refresh() : conversation.refreshMessages(),
      );
    } else {
      // The other one may have blocked the user.
      await CoreUtils.ignoreErrors(conversation.refresh());
    }
  }

  /** Sends what waits; with `force` also what the site has refused. */
  async synchronise(force: boolean): Promise<CoreSyncResult> {
    const { conversationId, userId, siteId } = this.conversation;

    return CoreUtils.ignoreErrors(
      AddonMessagesSync.syncDiscussion(conversationId, userId, siteId, force),
      { updated: false, warnings: [] },
    );
  }

  private async sendText(
    clientId: string,
    text: string,
  ): Promise<CoreSendResult<AddonMessagesTaken> | undefined> {
    const { messages, receiver, currentUserId, siteId } = this.conversation;
    const message: AddonMessagesMessage = {
      clientId,
      useridfrom: currentUserId,
      text: toMarkup(text),
      smallmessage: text,
      timecreated: Date.now(),
      pending: true,
    };
    messages.add(message);
    try {
      const result = await AddonMessagesOffline.send(receiver, text, clientId, siteId);
      if (result.state === 'sent') {
        const { version, conversationid: _, ...taken } = result.answer;
        messages.settle(fromSite(taken), version);
      } else {
        messages.settle({ ...message, isBeingSent: result.isBeingSent });
      }
      return result;
    } catch (error) {
      // The text returns to the box.
      messages.remove(message);
      CoreKeyboard.close();
      if (error !== this.toldError) {
        // Those after it come back for the same reason.
        this.toldError = error;
        void CoreDomUtils.showErrorModalDefault(error, 'addon.messages.messagenotsent', true);
      }
      return undefined;
    }
  }
}
