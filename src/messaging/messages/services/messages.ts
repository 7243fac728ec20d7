import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { requireDone } from '@/services/sites/failures';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import type {
  AddonMessagesConversation,
  AddonMessagesMember,
  AddonMessagesMessageResult,
  AddonMessagesPreferences,
} from '../messages.contract';
import { AddonMessagesConversations } from './conversations';
import * as events from './events';
import { FRESH, invalidate } from './members';
import { type AddonMessagesMessage, fromSite, sortMessages } from './message';
import { AddonMessagesOffline, type AddonMessagesReceiver } from './offline';
import { markStoredAsRead, markStoredDiscussionAsRead, removeMessage } from './stored-messages';

const PREFERENCES_KEY = 'AddonMessages:preferences';
const messagesKey = (conversationId: number) => `AddonMessages:messages:${conversationId}`;
const discussionKey = (userId: number) => `AddonMessages:discussion:${userId}`;

/** Some messages of a conversation, and what is known of all. */
export interface AddonMessagesLoaded {
  messages: AddonMessagesMessage[];
  /** Who wrote them. */
  members: AddonMessagesMember[];
  canLoadMore: boolean;
  /** How many older ones the site has. */
  older: number;
  /** Grows when messages come or go. */
  version: number;
  firstUnreadId?: number;
}

export interface AddonMessagesReadOptions extends CoreSitesCommonWSOptions {
  /** Without what still waits on this device. */
  excludePending?: boolean;
  /** How many of the newest messages to skip. */
  limitFrom?: number;
  /** How many to read. */
  limitNum?: number;
  /** The other one of two people, where that is known. */
  userId?: number;
}

export interface AddonMessagesSent {
  /** False when it waits on this device. */
  sent: boolean;
  message?: AddonMessagesMessage;
  /** The version from which on the conversation has it. */
  version?: number;
  conversationId?: number;
}

/** Messages between people, and in groups. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesProvider extends AddonMessagesConversations {
  static readonly NEW_MESSAGE_EVENT = events.NEW_MESSAGE_EVENT;
  static readonly READ_CHANGED_EVENT = events.READ_CHANGED_EVENT;
  static readonly OPEN_CONVERSATION_EVENT = events.OPEN_CONVERSATION_EVENT;
  static readonly UPDATE_CONVERSATION_LIST_EVENT = events.UPDATE_CONVERSATION_LIST_EVENT;
  static readonly MEMBER_INFO_CHANGED_EVENT = events.MEMBER_INFO_CHANGED_EVENT;
  static readonly UNREAD_CONVERSATION_COUNTS_EVENT = events.UNREAD_CONVERSATION_COUNTS_EVENT;
  static readonly CONTACT_REQUESTS_COUNT_EVENT = events.CONTACT_REQUESTS_COUNT_EVENT;

  /** Milliseconds after which an open conversation or list looks for something new. */
  static readonly POLL_INTERVAL = 3000;
  static readonly LIMIT_MESSAGES = 50;

  // Who may write to somebody: the values of their preference "message_blocknoncontacts".
  static readonly MESSAGE_PRIVACY_COURSEMEMBER = 0;
  static readonly MESSAGE_PRIVACY_ONLYCONTACTS = 1;
  static readonly MESSAGE_PRIVACY_SITE = 2;
  /** Names the preferences about notifications of messages. */
  static readonly NOTIFICATION_PREFERENCES_KEY = 'message_provider_tavrek_instantmessage';

  // Reading.

  async getConversationMessages(
    conversationId: number,
    options: AddonMessagesReadOptions = {},
  ): Promise<AddonMessagesLoaded> {
    const site = await CoreSites.getSite(options.siteId);
    const waiting = this.getPending(site.id, options, () =>
      AddonMessagesOffline.getReceiver(conversationId, options.userId, site.id),
    );
    // Before the site is asked: what leaves for it meanwhile is then in at least one of the two.
    if (options.readingStrategy !== CoreSitesReadingStrategy.CACHE_FIRST) {
      await waiting;
    }
    const [answer, here] = await Promise.all([
      site.read(
        'core_message_get_conversation_messages',
        { conversationid: conversationId, ...limitsOf(options) },
        preSets(messagesKey(conversationId), options),
      ),
      waiting,
    ]);
    const { messages, members, older, version, firstunreadid } = answer;

    return {
      messages: join(messages.map(fromSite), here),
      members,
      canLoadMore: older > 0,
      older,
      version,
      firstUnreadId: firstunreadid,
    };
  }

  invalidateConversationMessages(conversationId: number, siteId?: string): Promise<void> {
    return invalidate(messagesKey(conversationId), siteId);
  }

  /** The messages with somebody, on sites without conversations. */
  async getDiscussion(
    userId: number,
    options: AddonMessagesReadOptions = {},
  ): Promise<AddonMessagesLoaded> {
    const site = await CoreSites.getSite(options.siteId);
    const here = await this.getPending(site.id, options, async () => ({ userId }));
    const { messages, older, version } = await site.read(
      'core_message_get_discussion_messages',
      { userid: userId, ...limitsOf(options) },
      preSets(discussionKey(userId), options),
    );
    const received = messages.filter(({ useridfrom }) => useridfrom === userId);
    const lastRead = received.findLastIndex(({ read }) => read);

    return {
      messages: join(messages.map(fromSite), here),
      members: [],
      canLoadMore: older > 0,
      older,
      version,
      firstUnreadId: received[lastRead + 1]?.id,
    };
  }

  invalidateDiscussionCache(userId: number, siteId?: string): Promise<void> {
    return invalidate(discussionKey(userId), siteId);
  }

  /** Orders the list in place, oldest first. */
  sortMessages(messages: AddonMessagesMessage[]): AddonMessagesMessage[] {
    return sortMessages(messages);
  }

  /** Changes whenever anything in the user's messages does. */
  async getVersion(siteId?: string): Promise<number> {
    const site = await CoreSites.getSite(siteId);

    // A write is never stored.
    const options = { onlyAsks: true, canRepeat: true };

    return (await site.write('core_message_get_version', {}, options)).version;
  }

  // Writing.

  /** Sends a message to somebody, or stores it until there is a connection. Fails when the site refuses it. */
  sendMessage(
    userId: number,
    text: string,
    siteId?: string,
    clientId?: string,
  ): Promise<AddonMessagesSent> {
    return this.send({ userId }, text, siteId, clientId);
  }

  sendMessageToConversation(
    { id, userid }: Pick<AddonMessagesConversation, 'id' | 'userid'>,
    text: string,
    siteId?: string,
    clientId?: string,
  ): Promise<AddonMessagesSent> {
    return this.send(userid ? { userId: userid } : { conversationId: id }, text, siteId, clientId);
  }

  /** Deletes a message for the user or for everybody; one that still waits here is given up. */
  async deleteMessage(
    { id, clientId }: Pick<AddonMessagesMessage, 'id' | 'clientId'>,
    forEveryone = false,
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    if (id) {
      const params = { messageid: id, foreveryone: forEveryone };
      requireDone(await site.write('core_message_delete_message', params));
      await CoreUtils.ignoreErrors(removeMessage(site, id));
    } else if (clientId) {
      await AddonMessagesOffline.deleteMessage(clientId, site.id);
    }
  }

  /** Marks what was received as read, up to a message or all. */
  async markAllConversationMessagesRead(
    conversationId: number,
    lastMessageId?: number,
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const params = { conversationid: conversationId, messageid: lastMessageId };
    requireDone(
      await site.write('core_message_mark_conversation_read', params, { canRepeat: true }),
    );
    await CoreUtils.ignoreErrors(markStoredAsRead(site, conversationId, lastMessageId));
  }

  /** The same on sites without conversations. */
  async markAllMessagesRead(
    userId: number,
    lastMessageId?: number,
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const params = { userid: userId, messageid: lastMessageId };
    requireDone(await site.write('core_message_mark_discussion_read', params, { canRepeat: true }));
    await CoreUtils.ignoreErrors(markStoredDiscussionAsRead(site, userId, lastMessageId));
  }

  // Search and preferences.

  async searchMessages(
    search: string,
    userId?: number,
    limitFrom = 0,
    limitNum = AddonMessagesConversations.LIMIT_SEARCH,
    siteId?: string,
  ): Promise<{ messages: AddonMessagesMessageResult[]; canLoadMore: boolean }> {
    const site = await CoreSites.getSite(siteId);
    const params = { search, userid: userId, limitfrom: limitFrom, limitnum: limitNum };
    const { messages, canloadmore } = await site.read(
      'core_message_search_messages',
      params,
      FRESH,
    );

    return { messages, canLoadMore: canloadmore };
  }

  async getMessagePreferences(siteId?: string): Promise<AddonMessagesPreferences> {
    const site = await CoreSites.getSite(siteId);

    return site.read('core_message_get_preferences', {}, { cacheKey: PREFERENCES_KEY });
  }

  invalidateMessagePreferences(siteId?: string): Promise<void> {
    return invalidate(PREFERENCES_KEY, siteId);
  }

  private async getPending(
    siteId: string,
    { excludePending, limitFrom }: AddonMessagesReadOptions,
    getReceiver: () => Promise<AddonMessagesReceiver>,
  ): Promise<MessagesHere> {
    if (excludePending || limitFrom) {
      return { pending: [], givenUp: [] };
    }
    const receiver = await getReceiver();

    return {
      pending: await AddonMessagesOffline.getMessagesTo(receiver, siteId),
      givenUp: await AddonMessagesOffline.getGivenUp(receiver, siteId),
    };
  }

  private async send(
    receiver: AddonMessagesReceiver,
    text: string,
    siteId = CoreSites.getCurrentSiteId(),
    clientId: string = crypto.randomUUID(),
  ): Promise<AddonMessagesSent> {
    const result = await AddonMessagesOffline.send(receiver, text, clientId, siteId);
    if (result.state === 'stored') {
      const stored = await AddonMessagesOffline.getMessagesTo(receiver, siteId);
      return { sent: false, message: stored.find((message) => message.clientId === clientId) };
    }

    const { version, conversationid, ...message } = result.answer;

    return { sent: true, message: fromSite(message), version, conversationId: conversationid };
  }
}

export const AddonMessages = makeSingleton(AddonMessagesProvider);

const limitsOf = ({
  limitFrom = 0,
  limitNum = AddonMessagesProvider.LIMIT_MESSAGES,
}: AddonMessagesReadOptions) => ({ limitfrom: limitFrom, limitnum: limitNum });

const preSets = (cacheKey: string, { readingStrategy }: CoreSitesCommonWSOptions) => ({
  cacheKey,
  ...CoreSites.getReadingStrategyPreSets(readingStrategy),
});

/** What the site doesn't know yet. */
interface MessagesHere {
  pending: AddonMessagesMessage[];
  /** The ids of those that the site is to delete, if it has them. */
  givenUp: string[];
}

/** What waited here may have reached the site since it was read. */
function join(
  messages: AddonMessagesMessage[],
  { pending, givenUp }: MessagesHere,
): AddonMessagesMessage[] {
  const known = new Set(messages.map(({ clientId }) => clientId));

  return [
    ...messages.filter(({ clientId }) => !clientId || !givenUp.includes(clientId)),
    ...pending.filter(({ clientId }) => !known.has(clientId)),
  ];
}
