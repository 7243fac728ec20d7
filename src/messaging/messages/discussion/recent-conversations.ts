import { OpenConversation } from './open-conversation';

const MOST = 10;

/** The last ones that were open, for all accounts. */
let recent: OpenConversation[] = [];

/** The conversation of a page. One that was open before is there at once, as it was then. */
export function takeConversation(conversationId?: number, userId?: number): OpenConversation {
  const opened = new OpenConversation(conversationId, userId);
  const known = recent.find((conversation) => conversation.isSameAs(opened));
  // Two pages at a time have one each.
  recent = recent.filter((conversation) => conversation !== known);

  return known ?? opened;
}

/** For when the page goes. */
export function keepConversation(conversation: OpenConversation): void {
  if (conversation.isKnown) {
    conversation.messages.rest();
    const others = recent.filter((other) => !other.isSameAs(conversation));
    recent = [conversation, ...others].slice(0, MOST);
  }
}
