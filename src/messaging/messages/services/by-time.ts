interface Listed {
  id: number;
  lastmessagedate?: number;
}

/**
 * A list of conversations with one as it is now: the one with the newest message stands first. One whose last message is
 * the same stays where it is.
 */
export function withConversation<Conversation extends Listed>(
  conversations: Conversation[],
  now: Conversation,
): Conversation[] {
  const date = now.lastmessagedate ?? 0;
  const index = conversations.findIndex(({ id }) => id === now.id);
  if (index >= 0 && (conversations[index].lastmessagedate ?? 0) === date) {
    return conversations.with(index, now);
  }
  const others = conversations.filter(({ id }) => id !== now.id);
  const next = others.findIndex(({ lastmessagedate = 0 }) => lastmessagedate <= date);

  return others.toSpliced(next < 0 ? others.length : next, 0, now);
}
