import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import { requireGone } from '@/services/sites/failures';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend, type CoreSendResult } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { toMarkup } from '@/services/text/typed-text';
import type { AddonMessagesConversation, AddonMessagesTaken } from '../messages.contract';
import type { AddonMessagesMessage } from './message';
import { keepMessage } from './stored-messages';

export const MESSAGES_SYNCED = 'addon_messages_autom_synced';

/** Whom a message goes to: one person, or the group of a conversation. */
export type AddonMessagesReceiver = { userId: number } | { conversationId: number };

type Data = AddonMessagesReceiver & { text: string };

/** What somebody writes. All that goes to one person or group arrives in order. */
export const MESSAGE: CoreOfflineWork<Data, AddonMessagesTaken> = {
  name: 'addon_messages_message',
  getItemId: ({ id }) => id,
  inOrder: true,
  updateAnswers: ({ site, data, answer }) =>
    keepMessage(site, answer, 'userId' in data ? data.userId : undefined),
  send: ({ id, data, write }) => {
    const message = { text: data.text, clientid: id };

    return 'userId' in data
      ? write('core_message_send_message', { userid: data.userId, ...message })
      : write('core_message_send_group_message', {
          conversationid: data.conversationId,
          ...message,
        });
  },
  // Where people may only take it out of their own view, others read it all the same.
  takeBack: ({ id: messageid }, { write }) =>
    requireGone(write('core_message_delete_message', { messageid, foreveryone: true })),
};

/** Messages that the site doesn't have yet. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesOfflineProvider {
  /** Sends a message, or stores it until there is a connection. Fails when the site refuses it. */
  send(
    receiver: AddonMessagesReceiver,
    text: string,
    clientId: string,
    siteId: string,
  ): Promise<CoreSendResult<AddonMessagesTaken>> {
    const exchange = exchangeOf(receiver);

    return CoreOfflineSend.run(MESSAGE, {
      siteId,
      id: clientId,
      group: exchange,
      data: { ...receiver, text },
      onNews: () => CoreEvents.trigger(MESSAGES_SYNCED, { exchange, warnings: [] }, siteId),
    });
  }

  /** The messages stored for somebody, in the order in which they were written. */
  getMessages(
    userId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonMessagesMessage[]> {
    return this.getMessagesTo({ userId }, siteId);
  }

  async getMessagesTo(
    receiver: AddonMessagesReceiver,
    siteId: string,
  ): Promise<AddonMessagesMessage[]> {
    const site = await CoreSites.getSite(siteId);
    const entries = await CoreOfflineSend.getEntries(MESSAGE, siteId, exchangeOf(receiver));

    return entries.map((entry) => toMessage(entry, site.getUserId()));
  }

  /** What was given up while the site may have it, by the ids that messages have here. */
  async getGivenUp(receiver: AddonMessagesReceiver, siteId: string): Promise<string[]> {
    const entries = await CoreOfflineSend.getGivenUp(MESSAGE, siteId, exchangeOf(receiver));

    return entries.map(({ id }) => id);
  }

  /** For when somebody gives up what they wrote. */
  deleteMessage(clientId: string, siteId: string): Promise<void> {
    return CoreOfflineSend.discard(MESSAGE, siteId, clientId);
  }

  /** Whom the messages of a conversation go to. Two people have one exchange, however it was opened. */
  async getReceiver(
    conversationId: number | undefined,
    userId: number | undefined,
    siteId: string,
  ): Promise<AddonMessagesReceiver> {
    if (userId || !conversationId) {
      return { userId: userId ?? 0 };
    }
    const { AddonMessages } = await import('./messages');
    const { userid } = await AddonMessages.getConversation(conversationId, {
      siteId,
      readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
    });

    return userid ? { userId: userid } : { conversationId };
  }
}

export const AddonMessagesOffline = makeSingleton(AddonMessagesOfflineProvider);

/** The name under which messages to somebody wait, and are synchronised. */
export const exchangeOf = (receiver: AddonMessagesReceiver): string =>
  'userId' in receiver ? `user-${receiver.userId}` : `conversation-${receiver.conversationId}`;

export const exchangeWith = ({
  id,
  userid,
}: Pick<AddonMessagesConversation, 'id' | 'userid'>): string =>
  exchangeOf(userid ? { userId: userid } : { conversationId: id });

function toMessage(
  { id, data, created, problem, isBeingSent }: CoreOfflineEntry<Data>,
  userId: number,
): AddonMessagesMessage {
  return {
    clientId: id,
    useridfrom: userId,
    text: toMarkup(data.text),
    smallmessage: data.text,
    timecreated: created,
    pending: true,
    isBeingSent,
    problem: problem ?? undefined,
  };
}
