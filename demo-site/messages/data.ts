import { refuse } from '../core/refusal.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { nextId } from '../core/written-items.ts';
import { pushMessage } from './push.ts';
import { seedMessages } from './seed.ts';

export const kinds = { individual: 1, group: 2, self: 3 } as const;

export interface Message {
  id: number;
  userid: number;
  text: Text;
  time: number;
  /** What the sender's device calls it: sent twice, it is still one. */
  clientid?: string;
  /** Who doesn't see it any more. */
  deletedFor?: number[];
}

export interface Conversation {
  id: number;
  type: (typeof kinds)[keyof typeof kinds];
  members: number[];
  /** Of a group. */
  name?: Text;
  subname?: Text;
  picture?: string;
  messages: Message[];
  /** The newest message that each member has read. */
  read: Record<number, number>;
  favouriteOf: number[];
  mutedBy: number[];
  /** Changes when messages come or go. */
  version: number;
}

export interface MessagesData {
  conversations: Conversation[];
  contacts: [number, number][];
  requests: { from: number; to: number }[];
  blocked: { by: number; userid: number }[];
  /** What people will write by themselves. */
  planned: { time: number; conversationid: number; userid: number; text: Text }[];
  lastMessage: number;
  /** Changes with whatever somebody sees of their messages. */
  versions: Record<number, number>;
}

/** Lia answers by herself, and writes as many messages as somebody asks for. */
const ANSWERS_BY_HERSELF = 31;
const MOST_ASKED_FOR = 200;

export const messagesData = { name: 'messages', seed: seedMessages };

/** All messages of the site, with those that were to be written by now. */
export function messagesOf(site: DemoSite): MessagesData {
  const data = site.dataOf(messagesData);
  const isDue = ({ time }: { time: number }) => time <= site.now;
  const due = data.planned.filter(isDue);
  data.planned = data.planned.filter((plan) => !isDue(plan));
  for (const { conversationid, userid, text, time } of due) {
    const conversation = data.conversations.find(({ id }) => id === conversationid);
    if (conversation) {
      pushMessage(site, conversation, addMessage(data, conversation, { userid, text, time }));
    }
  }
  return data;
}

/** The conversation, when the person takes part in it. */
export function requireConversation(data: MessagesData, id: number, userid: number): Conversation {
  const conversation = data.conversations.find((entry) => entry.id === id);
  return conversation?.members.includes(userid) ? conversation : refuse('invalidrecord');
}

/** The one between two people, or of somebody with themselves. */
export function conversationBetween(
  data: MessagesData,
  one: number,
  other: number,
): Conversation | undefined {
  return data.conversations.find(
    ({ type, members }) =>
      type !== kinds.group && members.includes(one) && members.includes(other) && isPair(members),
  );

  function isPair(members: number[]): boolean {
    return members.length === (one === other ? 1 : 2);
  }
}

export function openConversation(data: MessagesData, one: number, other: number): Conversation {
  const known = conversationBetween(data, one, other);
  if (known) {
    return known;
  }
  const conversation: Conversation = {
    id: nextId(data.conversations),
    type: one === other ? kinds.self : kinds.individual,
    members: one === other ? [one] : [one, other],
    messages: [],
    read: {},
    favouriteOf: [],
    mutedBy: [],
    version: 1,
  };
  data.conversations.push(conversation);
  return conversation;
}

export function addMessage(
  data: MessagesData,
  conversation: Conversation,
  message: Omit<Message, 'id'>,
): Message {
  const { clientid, userid } = message;
  const known = conversation.messages.find(
    (entry) => clientid && entry.clientid === clientid && entry.userid === userid,
  );
  if (known) {
    return known;
  }
  const added = { ...message, id: ++data.lastMessage };
  conversation.messages.push(added);
  conversation.read[userid] = added.id;
  conversation.version++;
  touch(data, ...conversation.members);
  return added;
}

/** Has Lia answer, when it was she who got the message. */
export function planAnswer(
  data: MessagesData,
  conversation: Conversation,
  { userid, text, time }: Message,
): void {
  const isAsked = conversation.type === kinds.individual && userid !== ANSWERS_BY_HERSELF;
  if (!isAsked || !conversation.members.includes(ANSWERS_BY_HERSELF)) {
    return;
  }
  conversation.read[ANSWERS_BY_HERSELF] = data.lastMessage;
  const count = typeof text === 'string' && /^\d+$/.test(text) ? Number(text) : 0;
  const texts: Text[] = count
    ? Array.from({ length: Math.min(count, MOST_ASKED_FOR) }, (_, index) => String(index + 1))
    : [{ en: 'Got it, thanks!', id: 'Oke, makasih ya!' }];
  const plans = texts.map((answer, index) => ({
    time: time + 2 + index,
    conversationid: conversation.id,
    userid: ANSWERS_BY_HERSELF,
    text: answer,
  }));
  data.planned.push(...plans);
}

/** Notes that something has changed for these people. */
export function touch(data: MessagesData, ...userids: number[]): void {
  for (const id of userids) {
    data.versions[id] = (data.versions[id] ?? 1) + 1;
  }
}

export function visibleMessages({ messages }: Conversation, userid: number): Message[] {
  return messages.filter(({ deletedFor }) => !deletedFor?.includes(userid));
}

export function unreadMessages(conversation: Conversation, userid: number): Message[] {
  const read = conversation.read[userid] ?? 0;
  return visibleMessages(conversation, userid).filter(
    (message) => message.id > read && message.userid !== userid,
  );
}

export const areContacts = ({ contacts }: MessagesData, one: number, other: number) =>
  contacts.some((pair) => pair.includes(one) && pair.includes(other));

export const hasBlocked = ({ blocked }: MessagesData, by: number, userid: number) =>
  blocked.some((entry) => entry.by === by && entry.userid === userid);
