import type {
  AddonMessagesDiscussionMessage,
  AddonMessagesSiteMessage,
} from '../messages.contract';

/** A message as screens show it: one that the site has, or one that still waits on this device. */
export interface AddonMessagesMessage {
  /** Given by the site. */
  id?: number;
  /** Given by the device on which it was written; the sender's own ones only. */
  clientId?: string;
  useridfrom: number;
  /** Markup. */
  text: string;
  /** As it was typed, while it waits here. */
  smallmessage?: string;
  /** In milliseconds. */
  timecreated: number;
  pending?: boolean;
  isBeingSent?: boolean;
  /** Why the site refused it. */
  problem?: string;

  // On sites without conversations.
  useridto?: number;
  userfromfullname?: string;
  usertofullname?: string;
  read?: boolean;
}

export function fromSite({
  clientid,
  timecreated,
  ...message
}: AddonMessagesSiteMessage | AddonMessagesDiscussionMessage): AddonMessagesMessage {
  return { ...message, clientId: clientid, timecreated: timecreated * 1000 };
}

/** Oldest first. What the site doesn't have yet stands at the end, in the order in which it was written. */
export function sortMessages(messages: AddonMessagesMessage[]): AddonMessagesMessage[] {
  return messages.sort((a, b) => (a.id ?? Infinity) - (b.id ?? Infinity) || 0);
}
