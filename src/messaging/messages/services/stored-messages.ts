import type { CoreSite } from '@/services/sites/site';
import type {
  AddonMessagesConversation,
  AddonMessagesKindCounts,
  AddonMessagesSiteMessage,
  AddonMessagesTaken,
} from '../messages.contract';
import { CONVERSATIONS_KEY } from './listed';

const KINDS: Record<number, keyof AddonMessagesKindCounts> = {
  1: 'individual',
  2: 'group',
  3: 'self',
};

/** Puts a message that the site has just taken into what it has told before. */
export async function keepMessage(
  site: CoreSite,
  { version, conversationid, ...message }: AddonMessagesTaken,
  userId?: number,
): Promise<void> {
  const { text, timecreated } = message;
  if (conversationid) {
    const newest = { conversationid, limitfrom: 0 };
    await site.updateAnswers('core_message_get_conversation_messages', newest, (page) =>
      page.version < version ? { ...page, version, messages: [...page.messages, message] } : page,
    );
    await updateConversation(site, conversationid, (former) =>
      (former.lastmessagedate ?? 0) <= timecreated
        ? {
            ...former,
            lastmessage: text,
            lastmessagedate: timecreated,
            sentfromcurrentuser: true,
          }
        : former,
    );
  } else if (userId) {
    const { fullname = '' } = site.getInfo() ?? {};
    const names = { useridto: userId, userfromfullname: fullname, usertofullname: '' };
    const newest = { userid: userId, limitfrom: 0 };
    await site.updateAnswers('core_message_get_discussion_messages', newest, (page) =>
      page.version < version
        ? { ...page, version, messages: [...page.messages, { ...message, ...names, read: false }] }
        : page,
    );
    await site.updateAnswers('core_message_get_discussions', {}, ({ discussions }) => ({
      discussions: discussions
        .map((one) =>
          one.userid === userId && one.timecreated <= timecreated
            ? { ...one, message: text, timecreated }
            : one,
        )
        .sort((one, other) => other.timecreated - one.timecreated),
    }));
  }
}

/** Takes a message out that was deleted. */
export async function removeMessage(site: CoreSite, messageId: number): Promise<void> {
  const isOther = ({ id }: { id: number }) => id !== messageId;
  const changed: { conversationid: number; last?: AddonMessagesSiteMessage }[] = [];
  await site.updateAnswers(
    'core_message_get_conversation_messages',
    {},
    (page, { conversationid, limitfrom }) => {
      const messages = page.messages.filter(isOther);
      if (!limitfrom && page.messages.at(-1)?.id === messageId) {
        changed.push({ conversationid, last: messages.at(-1) });
      }

      return messages.length < page.messages.length ? { ...page, messages } : page;
    },
  );
  for (const { conversationid, last } of changed) {
    await updateConversation(site, conversationid, (former) => ({
      ...former,
      lastmessage: last?.text,
      lastmessagedate: last?.timecreated,
      sentfromcurrentuser: last?.useridfrom === site.getUserId(),
    }));
  }
  await site.updateAnswers('core_message_get_discussion_messages', {}, (page) =>
    page.messages.every(isOther) ? page : { ...page, messages: page.messages.filter(isOther) },
  );
}

/** The same for all that was written in a conversation. */
export async function removeConversation(site: CoreSite, conversationid: number): Promise<void> {
  await site.updateAnswers('core_message_get_conversations', {}, (list) => ({
    ...list,
    conversations: list.conversations.filter(({ id }) => id !== conversationid),
  }));
  await site.updateAnswers(
    'core_message_get_conversation_messages',
    { conversationid },
    (page) => ({ ...page, messages: [], older: 0 }),
  );
}

/** What was received in a conversation has been read, up to a message or all. */
export async function markStoredAsRead(
  site: CoreSite,
  conversationId: number,
  lastMessageId = Infinity,
): Promise<void> {
  const ofConversation = { conversationid: conversationId };
  await site.updateAnswers('core_message_get_conversation_messages', ofConversation, (page) =>
    page.firstunreadid && page.firstunreadid <= lastMessageId
      ? { ...page, firstunreadid: undefined }
      : page,
  );
  const unread = await site.findInAnswers(
    ['core_message_get_conversations'],
    CONVERSATIONS_KEY,
    ({ conversations }) =>
      conversations.find(({ id, unreadcount }) => id === conversationId && unreadcount),
  );
  if (unread) {
    await updateConversation(site, conversationId, (former) => ({ ...former, unreadcount: 0 }));
    const kind = unread.isfavourite ? 'favourites' : KINDS[unread.type];
    await site.updateAnswers('core_message_get_conversation_counts', {}, (counts) => ({
      ...counts,
      unread: { ...counts.unread, [kind]: Math.max(0, counts.unread[kind] - 1) },
    }));
  }
}

/** The same on sites without conversations. */
export const markStoredDiscussionAsRead = (site: CoreSite, userId: number) =>
  site.updateAnswers('core_message_get_discussions', {}, ({ discussions }) => ({
    discussions: discussions.map((one) =>
      one.userid === userId ? { ...one, unread: false } : one,
    ),
  }));

/** The one with the newest message stands first. */
const updateConversation = (
  site: CoreSite,
  conversationId: number,
  update: (former: AddonMessagesConversation) => AddonMessagesConversation,
) =>
  site.updateAnswers('core_message_get_conversations', {}, (list) =>
    list.conversations.some(({ id }) => id === conversationId)
      ? {
          ...list,
          conversations: list.conversations
            .map((one) => (one.id === conversationId ? update(one) : one))
            .sort((one, other) => (other.lastmessagedate ?? 0) - (one.lastmessagedate ?? 0)),
        }
      : list,
  );
