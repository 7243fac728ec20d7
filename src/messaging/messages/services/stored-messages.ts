import type { CoreSite } from '@/services/sites/site';
import type {
  AddonMessagesConversation as Conversation,
  AddonMessagesMember,
  AddonMessagesSiteMessage,
  AddonMessagesTaken,
} from '../messages.contract';
import { updateConversation } from './stored-conversations';

/*
 * What people have just done with messages, as the site will tell of it: these bring up to date what it has answered before.
 */

/** Puts in a message that the site has just taken. */
export async function keepMessage(
  site: CoreSite,
  { version, conversationid, ...message }: AddonMessagesTaken,
  userId?: number,
): Promise<void> {
  if (conversationid) {
    const newest = { conversationid, limitfrom: 0 };
    let author: AddonMessagesMember | undefined;
    await site.updateAnswers('core_message_get_conversation_messages', newest, (page) => {
      author = page.members.find(({ id }) => id === message.useridfrom);

      return page.version < version
        ? { ...page, version, messages: [...page.messages, message] }
        : page;
    });
    await updateConversation(site, conversationid, (former) =>
      (former.lastmessagedate ?? 0) <= message.timecreated
        ? withLast(site, former, message, author)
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
    await updateDiscussion(site, userId, message);
  }
}

/** Takes a message out that was deleted. What was written before it is the last one then. */
export async function removeMessage(site: CoreSite, messageId: number): Promise<void> {
  const mention = `"id":${messageId}`;
  const without = <Message extends { id: number }>(page: { messages: Message[] }) => {
    const messages = page.messages.filter(({ id }) => id !== messageId);
    const isLast = messages.length < page.messages.length && page.messages.at(-1)!.id === messageId;

    return { messages, isLast };
  };
  const conversations = new Map<number, (former: Conversation) => Conversation>();
  await site.updateAnswers(
    'core_message_get_conversation_messages',
    {},
    (page, { conversationid, limitfrom }) => {
      const { messages, isLast } = without(page);
      if (isLast && !limitfrom) {
        const last = messages.at(-1);
        const author = page.members.find(({ id }) => id === last?.useridfrom);
        conversations.set(conversationid, (former) => withLast(site, former, last, author));
      }

      return { ...page, messages };
    },
    mention,
  );
  for (const [id, update] of conversations) {
    await updateConversation(site, id, update);
  }

  const discussions = new Map<number, AddonMessagesSiteMessage | undefined>();
  await site.updateAnswers(
    'core_message_get_discussion_messages',
    {},
    (page, { userid, limitfrom }) => {
      const { messages, isLast } = without(page);
      if (isLast && !limitfrom) {
        discussions.set(userid, messages.at(-1));
      }

      return { ...page, messages };
    },
    mention,
  );
  for (const [userId, last] of discussions) {
    await updateDiscussion(site, userId, last);
  }
}

/** The same for all that was written in a conversation. */
export async function removeMessages(site: CoreSite, conversationid: number): Promise<void> {
  await site.updateAnswers(
    'core_message_get_conversation_messages',
    { conversationid },
    ({ firstunreadid: _, ...page }) => ({ ...page, messages: [], older: 0 }),
  );
  await updateConversation(site, conversationid, (former) => withLast(site, former));
}

/** What was received in a conversation has been read, up to a message or all. */
export async function markStoredAsRead(
  site: CoreSite,
  conversationId: number,
  lastMessageId = Infinity,
): Promise<void> {
  const ofConversation = { conversationid: conversationId };
  let unreadcount = 0;
  await site.updateAnswers(
    'core_message_get_conversation_messages',
    ofConversation,
    ({ firstunreadid, ...page }, { limitfrom }) => {
      const unread = page.messages.filter(
        ({ id, useridfrom }) => id > lastMessageId && useridfrom !== site.getUserId(),
      );
      if (!limitfrom) {
        unreadcount = unread.length;
      }
      const isKnown = firstunreadid && firstunreadid > lastMessageId;

      return { ...page, firstunreadid: isKnown ? firstunreadid : unread[0]?.id };
    },
  );
  await updateConversation(site, conversationId, (former) => ({
    ...former,
    unreadcount: Math.min(former.unreadcount, unreadcount),
  }));
}

/** The same on sites without conversations. */
export async function markStoredDiscussionAsRead(
  site: CoreSite,
  userId: number,
  lastMessageId = Infinity,
): Promise<void> {
  await site.updateAnswers('core_message_get_discussion_messages', { userid: userId }, (page) => ({
    ...page,
    messages: page.messages.map((message) =>
      message.useridfrom === userId && message.id <= lastMessageId
        ? { ...message, read: true }
        : message,
    ),
  }));
  await site.updateAnswers('core_message_get_discussions', {}, ({ discussions }) => ({
    discussions: discussions.map((one) =>
      one.userid === userId ? { ...one, unread: false } : one,
    ),
  }));
}

/** A conversation with another last message, or none. Groups also show who has written it. */
const withLast = (
  site: CoreSite,
  former: Conversation,
  last?: AddonMessagesSiteMessage,
  author?: AddonMessagesMember,
): Conversation => ({
  ...former,
  lastmessage: last?.text,
  lastmessagedate: last?.timecreated,
  sentfromcurrentuser: last && last.useridfrom === site.getUserId(),
  unreadcount: last ? former.unreadcount : 0,
  members: !former.userid && author ? [author] : former.members,
});

/** Shows another last message with somebody, on sites without conversations. */
const updateDiscussion = (site: CoreSite, userId: number, last?: AddonMessagesSiteMessage) =>
  site.updateAnswers('core_message_get_discussions', {}, ({ discussions }) => ({
    discussions: discussions
      .flatMap((one) => {
        if (one.userid !== userId) {
          return one;
        }
        return last ? { ...one, message: last.text, timecreated: last.timecreated } : [];
      })
      .sort((one, other) => other.timecreated - one.timecreated),
  }));
