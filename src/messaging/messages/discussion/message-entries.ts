import type { AddonMessagesMember } from '../messages.contract';
import type { AddonMessagesMessage } from '../services/message';

/** A message as it stands among its neighbours. */
export interface MessageEntry extends AddonMessagesMessage {
  /** Stays the same from the moment in which it was written. */
  key: string | number;
  /** Whether it is the first one of its day. */
  showDate: boolean;
  /** Whether it says who wrote it. */
  showUserData: boolean;
  /** Whether it is the last one in a row by the same person. */
  showTail: boolean;
}

/** Tells each message what it has to show beside its text, from what stands around it. */
export function arrangeMessages(
  messages: AddonMessagesMessage[],
  members: ReadonlyMap<number, AddonMessagesMember>,
  { isGroup, currentUserId }: { isGroup: boolean; currentUserId: number },
): MessageEntry[] {
  const beginsDay = (index: number) =>
    !messages[index - 1] || dayOf(messages[index - 1]) !== dayOf(messages[index]);
  const beginsRow = (index: number) =>
    beginsDay(index) || messages[index - 1].useridfrom !== messages[index].useridfrom;

  return messages.map((message, index) => ({
    ...message,
    key: message.clientId ?? message.id ?? index,
    showDate: beginsDay(index),
    showUserData:
      isGroup &&
      message.useridfrom !== currentUserId &&
      members.has(message.useridfrom) &&
      beginsRow(index),
    showTail: !messages[index + 1] || beginsRow(index + 1),
  }));
}

const dayOf = ({ timecreated }: AddonMessagesMessage) => new Date(timecreated).toDateString();
