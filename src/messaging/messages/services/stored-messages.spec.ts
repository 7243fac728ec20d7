import { TestAccounts } from '@/testing/accounts';
import type { AddonMessagesConversation, AddonMessagesSiteMessage } from '../messages.contract';
import { AddonMessages } from './messages';

const message = (id: number): AddonMessagesSiteMessage => ({
  id,
  useridfrom: 4,
  text: `Message ${id}`,
  timecreated: id,
});

it('has what was just sent, read and deleted, should the connection end right after', async () => {
  const accounts = new TestAccounts();
  const { answers } = accounts.sites;
  const siteId = await accounts.signIn('https://school.example', {
    functions: ['core_message_get_conversations'],
  });
  const conversation = { type: 2, isfavourite: false } as AddonMessagesConversation;
  answers.core_message_get_conversations = () => ({
    conversations: [
      { ...conversation, id: 8, lastmessagedate: 6, unreadcount: 0 },
      { ...conversation, id: 7, lastmessagedate: 5, unreadcount: 2 },
    ],
    total: 2,
  });
  answers.core_message_get_conversation_messages = () => ({
    messages: [message(4), message(5)],
    members: [],
    older: 0,
    version: 20,
  });
  const kinds = { favourites: 0, individual: 3, group: 1, self: 0 };
  answers.core_message_get_conversation_counts = () => ({
    total: kinds,
    unread: kinds,
    ormore: false,
  });
  answers.core_message_send_group_message = () => ({
    ...message(9),
    version: 21,
    conversationid: 7,
  });
  answers.core_message_delete_message = () => ({ status: true });
  answers.core_message_mark_conversation_read = () => ({ status: true });
  const read = async () => {
    const { conversations } = await AddonMessages.getConversations({});
    const { messages } = await AddonMessages.getConversationMessages(7, { excludePending: true });
    const { group, individual } = await AddonMessages.getUnreadConversationCounts(siteId);

    return {
      conversations: conversations.map(({ id, unreadcount }) => [id, unreadcount]),
      messages: messages.map(({ id }) => id),
      unread: [group, individual],
    };
  };

  expect((await read()).messages).toEqual([4, 5]);
  await AddonMessages.sendMessageToConversation({ id: 7 }, 'Hello', siteId);
  await AddonMessages.deleteMessage({ id: 4 }, false, siteId);
  await AddonMessages.markAllConversationMessagesRead(7, 5, siteId);
  accounts.sites.isOffline = true;
  expect(await read()).toEqual({
    conversations: [
      [7, 0],
      [8, 0],
    ],
    messages: [5, 9],
    unread: [0, 3],
  });
});
