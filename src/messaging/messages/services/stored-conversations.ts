import type { CoreSite } from '@/services/sites/site';
import { updateOne } from '@/services/sync/update-one';
import { updatePages } from '@/services/sync/update-pages';
import type { AddonMessagesConversation, AddonMessagesKindCounts } from '../messages.contract';
import { withConversation } from './by-time';
import { conversationKey, findListedConversation } from './listed';

type Conversation = AddonMessagesConversation;

const KINDS: Record<number, keyof AddonMessagesKindCounts> = {
  1: 'individual',
  2: 'group',
  3: 'self',
};

/**
 * Brings all that the site has told of a conversation in line with what has just been done: the conversation itself, the lists
 * to which it belongs, and how many there are. One without messages stands in no list.
 */
export async function updateConversation(
  site: CoreSite,
  conversationId: number,
  update: (former: Conversation) => Conversation,
): Promise<void> {
  const listed = await findListedConversation(site, ({ id }) => id === conversationId);
  const known =
    listed ??
    (await site.findInAnswers(
      ['core_message_get_conversation'],
      conversationKey(conversationId),
      (record) => record,
    ));
  for (const wsFunction of SINGLE) {
    await updateOne(site, wsFunction, conversationId, update);
  }
  await updatePages(site, 'core_message_get_conversations', {}, 'conversations', (list, filter) => {
    const former = list.conversations.find(({ id }) => id === conversationId);
    const now = former ?? known;
    const updated = now && update(now);
    if (updated && belongsTo(filter, updated)) {
      const isNew = !former && !(listed && belongsTo(filter, listed));

      return {
        conversations: withConversation(list.conversations, updated),
        total: list.total + Number(isNew),
      };
    }

    return former
      ? {
          conversations: list.conversations.filter((one) => one !== former),
          total: list.total - 1,
        }
      : list;
  });
  if (listed) {
    await updateCounts(site, listed, update(listed));
  }
}

const SINGLE = [
  'core_message_get_conversation',
  'core_message_get_conversation_between_users',
  'core_message_get_self_conversation',
] as const;

const belongsTo = (
  { types, favourites }: { types?: number[]; favourites: boolean },
  { lastmessagedate, isfavourite, type }: Conversation,
) => !!lastmessagedate && isfavourite === favourites && (!types || types.includes(type));

async function updateCounts(
  site: CoreSite,
  former: Conversation,
  now: Conversation,
): Promise<void> {
  const count = (counts: AddonMessagesKindCounts, isCounted: (one: Conversation) => boolean) => {
    const changed = { ...counts };
    const add = (one: Conversation, number: number) => {
      const kind = one.isfavourite ? 'favourites' : KINDS[one.type];
      changed[kind] = Math.max(0, changed[kind] + (isCounted(one) ? number : 0));
    };
    add(former, -1);
    add(now, 1);

    return changed;
  };
  const isThere = ({ lastmessagedate }: Conversation) => !!lastmessagedate;
  const isUnread = (one: Conversation) => isThere(one) && one.unreadcount > 0;
  await site.updateAnswers('core_message_get_conversation_counts', {}, (counts) => ({
    ...counts,
    total: count(counts.total, isThere),
    unread: count(counts.unread, isUnread),
  }));
}
