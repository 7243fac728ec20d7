import { effect, type WritableSignal } from '@angular/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreSyncResult } from '@/services/sync/sync-base';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreUtils } from '@/services/util/utils';
import { type AddonMessagesMessage, toMarkup } from '../services/message';
import { AddonMessages } from '../services/messages';
import { exchangeOf } from '../services/offline';
import { AddonMessagesSync } from '../services/sync';
import { readDraft, saveDraft } from './drafts';
import type { OpenConversation } from './open-conversation';

const SAVE_DRAFT_AFTER = 500;

/** What the user writes in a conversation. Nothing of it gets lost: unfinished texts, refused ones, unsent ones. */
export class Writing {
  private isDraftRestored = false;
  private isStopped = false;
  private saveDraftSoon?: ReturnType<typeof setTimeout>;

  /** Made with the page of the conversation. */
  constructor(private readonly conversation: OpenConversation) {
    effect(() => {
      const text = this.text();
      clearTimeout(this.saveDraftSoon);
      this.saveDraftSoon = setTimeout(() => this.keepDraft(text), SAVE_DRAFT_AFTER);
    });
  }

  stop(): void {
    this.isStopped = true;
    clearTimeout(this.saveDraftSoon);
    void this.keepDraft(this.text());
  }

  /** Shows the message at once, and what becomes of it. */
  async send(text: string): Promise<void> {
    const { conversation } = this;
    const { messages, siteId, userId, conversationId } = conversation;
    const message: AddonMessagesMessage = {
      clientId: crypto.randomUUID(),
      useridfrom: conversation.currentUserId,
      text: toMarkup(text),
      smallmessage: text,
      timecreated: Date.now(),
      pending: true,
    };
    messages.add(message);
    // Should the app end now, the text comes back as a message only.
    void this.keepDraft(this.text());
    try {
      const receiver = { id: conversationId!, userid: userId };
      const answer = userId
        ? await AddonMessages.sendMessage(userId, text, siteId, message.clientId)
        : await AddonMessages.sendMessageToConversation(receiver, text, siteId, message.clientId);
      messages.settle(answer.message ?? message, answer.version);
      const isFirst = answer.conversationId && !conversationId;
      conversation.conversationId ??= answer.conversationId;
      await CoreUtils.ignoreErrors(
        isFirst ? conversation.refresh() : conversation.refreshMessages(),
      );
    } catch (error) {
      messages.remove(message);
      await this.giveBack(text);
      CoreKeyboard.close();
      await CoreDomUtils.showErrorModalDefault(error, 'addon.messages.messagenotsent', true);
    }
  }

  /** What stands in the form. */
  get text(): WritableSignal<string> {
    return this.conversation.text;
  }

  /** Whether a message has to be sent again. */
  isWaiting(): boolean {
    return this.conversation.messages.all().some(({ pending, problem }) => pending && !problem);
  }

  /** Sends what waits; with `force` also what the site has refused. */
  async synchronise(force: boolean): Promise<CoreSyncResult> {
    const { conversationId, userId, siteId } = this.conversation;

    return CoreUtils.ignoreErrors(
      AddonMessagesSync.syncDiscussion(conversationId, userId, siteId, force),
      { updated: false, warnings: [] },
    );
  }

  /** Fills the form with what was begun before. */
  async restoreDraft(): Promise<void> {
    const draft = await readDraft(this.exchange, this.conversation.siteId);
    this.text.update((text) => text || draft);
    this.isDraftRestored = true;
  }

  private get exchange(): string {
    return exchangeOf(this.conversation.receiver);
  }

  private async keepDraft(text: string): Promise<void> {
    if (this.isDraftRestored) {
      await saveDraft(this.exchange, text, this.conversation.siteId);
    }
  }

  /** A refused text returns to the form, before what was written since. */
  private async giveBack(refused: string): Promise<void> {
    this.text.update((text) => [refused, text].filter(Boolean).join('\n'));
    if (this.isStopped) {
      await this.keepDraft(this.text());
    }
  }
}
