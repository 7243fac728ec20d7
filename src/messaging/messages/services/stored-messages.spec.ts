import { TestAccounts } from '@/testing/accounts';
import type {
  AddonMessagesConversation,
  AddonMessagesMember,
  AddonMessagesSiteMessage,
} from '../messages.contract';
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
    ...{ ...message(9), useridfrom: 5 },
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

it('has conversations and people in their places, though nobody can ask the site any more', async () => {
  const accounts = new TestAccounts();
  const { answers } = accounts.sites;
  const siteId = await accounts.signIn('https://school.example', {
    functions: ['core_message_get_conversations'],
  });
  const person = (id: number) =>
    ({ id, fullname: `Person ${id}`, isblocked: false, iscontact: id < 3 }) as AddonMessagesMember;
  // Those with lower numbers have written later. They fill more than a page.
  const all = Array.from(
    { length: 30 },
    (_, index) =>
      ({
        ...{ id: index + 1, type: 1, userid: index + 1, members: [person(index + 1)] },
        ...{ isfavourite: false, ismuted: false, unreadcount: index < 2 ? 1 : 0 },
        ...{ lastmessage: 'Hello', lastmessagedate: 1000 - index },
      }) as AddonMessagesConversation,
  );
  answers.core_message_get_conversations = ({ favourites, limitfrom, limitnum }) => ({
    conversations: favourites ? [] : all.slice(limitfrom, limitfrom + limitnum),
    total: favourites ? 0 : all.length,
  });
  const kinds = { favourites: 0, individual: 30, group: 0, self: 0 };
  answers.core_message_get_conversation_counts = () => ({
    total: kinds,
    unread: { ...kinds, individual: 2 },
    ormore: false,
  });
  answers.core_message_get_conversation_messages = ({ conversationid }) => ({
    messages: [message(conversationid)],
    members: [],
    older: 0,
    version: 1,
  });
  answers.core_message_get_contacts = () => ({ contacts: [1, 2].map(person), canloadmore: false });
  answers.core_message_get_contact_requests = () => ({ requests: [person(40)], total: 1 });
  answers.core_message_send_message = () => ({
    ...{ ...message(2000), useridfrom: 5 },
    version: 2,
    conversationid: 30,
  });
  const done = () => ({ status: true });
  answers.core_message_set_favourite = answers.core_message_mute_conversation = done;
  answers.core_message_delete_conversation = answers.core_message_delete_message = done;
  answers.core_message_block_user = answers.core_message_delete_contact = done;
  answers.core_message_confirm_contact_request = done;
  const read = async () => {
    const first = await AddonMessages.getConversations({});
    const second = await AddonMessages.getConversations({}, 25);
    const favourites = await AddonMessages.getConversations({ favourites: true });
    const others = [...first.conversations, ...second.conversations];
    const { contacts } = await AddonMessages.getUserContacts();

    return {
      favourites: favourites.conversations.map(({ id }) => id),
      first: others.slice(0, 3).map(({ id }) => id),
      count: others.length,
      muted: others.filter(({ ismuted }) => ismuted).map(({ id }) => id),
      blocked: others.filter(({ members }) => members[0].isblocked).map(({ id }) => id),
      contacts: contacts.map(({ id }) => id),
      requests: (await AddonMessages.getContactRequests()).requests.length,
      unread: (await AddonMessages.getUnreadConversationCounts(siteId)).individual,
    };
  };
  expect(await read()).toMatchObject({ favourites: [], first: [1, 2, 3], count: 30, unread: 2 });
  await AddonMessages.getConversationMessages(4, { excludePending: true });

  await AddonMessages.sendMessageToConversation({ id: 30, userid: 30 }, 'Good morning', siteId);
  await AddonMessages.setFavouriteConversation(8, true);
  await AddonMessages.muteConversation(6, true);
  await AddonMessages.deleteConversation(1);
  await AddonMessages.deleteMessage({ id: 4 });
  await AddonMessages.blockContact(7);
  await AddonMessages.removeContact(2);
  await AddonMessages.confirmContactRequest(40);
  accounts.sites.isOffline = true;
  expect(await read()).toEqual({
    favourites: [8],
    first: [30, 2, 3],
    count: 27,
    muted: [6],
    blocked: [7],
    contacts: [1, 40],
    requests: 0,
    unread: 1,
  });
});
