import { CoreEvents } from '@/services/events/events';
import { requireDone } from '@/services/sites/failures';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import type {
  AddonMessagesConversation,
  AddonMessagesKindCounts,
  AddonMessagesMember,
  AddonMessagesSiteDiscussion,
} from '../messages.contract';
import { type AddonMessagesUnreadCounts, UNREAD_CONVERSATION_COUNTS_EVENT } from './events';
import {
  conversationKey,
  CONVERSATIONS_KEY,
  DISCUSSIONS_KEY,
  findListedConversation,
  readOrFind,
} from './listed';
import { AddonMessagesMembers, invalidate } from './members';
import { updateConversation } from './stored-conversations';
import { removeMessages } from './stored-messages';

/** The last message with somebody, on sites without conversations. */
export interface AddonMessagesDiscussion extends Omit<
  AddonMessagesSiteDiscussion,
  'message' | 'timecreated'
> {
  /** The other person, the text, and when it was written, in milliseconds. */
  message: { user: number; message: string; timecreated: number };
}

/** Which conversations a list shows: favourites, or all others of some types. */
export interface AddonMessagesConversationsFilter {
  types?: number[];
  favourites?: boolean;
}

const COUNTS_KEY = 'AddonMessages:counts';
const betweenKey = (userId: number) => `AddonMessages:between:${userId}`;
const membersKey = (id: number) => `AddonMessages:conversationMembers:${id}`;

/** Conversations and their lists. Sites before 3.6 have discussions instead: all messages with one person. */
export abstract class AddonMessagesConversations extends AddonMessagesMembers {
  static readonly MESSAGE_CONVERSATION_TYPE_INDIVIDUAL = 1;
  static readonly MESSAGE_CONVERSATION_TYPE_GROUP = 2;
  static readonly MESSAGE_CONVERSATION_TYPE_SELF = 3;
  static readonly LIMIT_CONVERSATIONS = 25;
  static readonly LIMIT_MEMBERS = 25;

  // What a site can do.

  async isPluginEnabled(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).canUseAdvancedFeature('messaging');
  }

  /** Whether the site has conversations, also of groups. */
  isGroupMessagingEnabled(site = CoreSites.getCurrentSite()): boolean {
    return !!site?.wsAvailable('core_message_get_conversations');
  }

  isMuteConversationEnabled(site = CoreSites.getCurrentSite()): boolean {
    return !!site?.wsAvailable('core_message_mute_conversation');
  }

  isSelfConversationEnabled(site = CoreSites.getCurrentSite()): boolean {
    return !!site?.wsAvailable('core_message_get_self_conversation');
  }

  // One conversation.

  async getConversation(
    conversationId: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<AddonMessagesConversation> {
    const site = await CoreSites.getSite(options.siteId);

    const reading = site.read(
      'core_message_get_conversation',
      { conversationid: conversationId },
      preSets(conversationKey(conversationId), options),
    );

    return readOrFind(reading, options, () =>
      findListedConversation(site, ({ id }) => id === conversationId),
    );
  }

  invalidateConversation(conversationId: number, siteId?: string): Promise<void> {
    return invalidate(conversationKey(conversationId), siteId);
  }

  /** Fails with "errorconversationdoesnotexist" when the two haven't written to each other yet. */
  async getConversationBetweenUsers(
    userId: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<AddonMessagesConversation> {
    const site = await CoreSites.getSite(options.siteId);

    const reading = site.read(
      'core_message_get_conversation_between_users',
      { userid: userId },
      preSets(betweenKey(userId), options),
    );

    return readOrFind(reading, options, () =>
      findListedConversation(site, ({ userid }) => userid === userId),
    );
  }

  /** The notes that people write to themselves. */
  async getSelfConversation(
    options: CoreSitesCommonWSOptions = {},
  ): Promise<AddonMessagesConversation> {
    const site = await CoreSites.getSite(options.siteId);
    const key = betweenKey(site.getUserId());

    return site.read('core_message_get_self_conversation', {}, preSets(key, options));
  }

  async getConversationMembers(
    conversationId: number,
    limitFrom = 0,
    siteId?: string,
  ): Promise<{ members: AddonMessagesMember[]; canLoadMore: boolean }> {
    const site = await CoreSites.getSite(siteId);
    const { members, canloadmore } = await site.read(
      'core_message_get_conversation_members',
      {
        conversationid: conversationId,
        limitfrom: limitFrom,
        limitnum: AddonMessagesConversations.LIMIT_MEMBERS,
      },
      { cacheKey: membersKey(conversationId) },
    );

    return { members, canLoadMore: canloadmore };
  }

  invalidateConversationMembers(conversationId: number, siteId?: string): Promise<void> {
    return invalidate(membersKey(conversationId), siteId);
  }

  async setFavouriteConversation(
    conversationId: number,
    favourite: boolean,
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const params = { conversationid: conversationId, favourite };
    requireDone(await site.write('core_message_set_favourite', params, { canRepeat: true }));
    await this.keepChange(conversationId, site, () =>
      updateConversation(site, conversationId, (former) => ({ ...former, isfavourite: favourite })),
    );
  }

  async muteConversation(conversationId: number, muted: boolean, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const params = { conversationid: conversationId, muted };
    requireDone(await site.write('core_message_mute_conversation', params, { canRepeat: true }));
    await this.keepChange(conversationId, site, () =>
      updateConversation(site, conversationId, (former) => ({ ...former, ismuted: muted })),
    );
  }

  /** Deletes what has been written so far, for this person only. */
  async deleteConversation(conversationId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const params = { conversationid: conversationId };
    requireDone(await site.write('core_message_delete_conversation', params));
    await this.keepChange(conversationId, site, () => removeMessages(site, conversationId));
  }

  // Lists.

  async getConversations(
    { types, favourites = false }: AddonMessagesConversationsFilter,
    limitFrom = 0,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<{ conversations: AddonMessagesConversation[]; canLoadMore: boolean; total: number }> {
    const site = await CoreSites.getSite(options.siteId);
    const limitnum = AddonMessagesConversations.LIMIT_CONVERSATIONS;
    const { conversations, total } = await site.read(
      'core_message_get_conversations',
      { types, favourites, limitfrom: limitFrom, limitnum },
      preSets(CONVERSATIONS_KEY, options),
    );
    const canLoadMore = !!conversations.length && limitFrom + conversations.length < total;

    return { conversations, canLoadMore, total };
  }

  invalidateConversations(siteId?: string): Promise<void> {
    return invalidate(CONVERSATIONS_KEY, siteId);
  }

  async getDiscussions(
    siteId?: string,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<Record<number, AddonMessagesDiscussion>> {
    const site = await CoreSites.getSite(siteId);
    const { discussions } = await site.read(
      'core_message_get_discussions',
      {},
      preSets(DISCUSSIONS_KEY, options),
    );

    return Object.fromEntries(
      discussions.map(({ message, timecreated, ...discussion }) => {
        const user = discussion.userid;
        return [
          user,
          { ...discussion, message: { user, message, timecreated: timecreated * 1000 } },
        ];
      }),
    );
  }

  invalidateDiscussionsCache(siteId?: string): Promise<void> {
    return invalidate(DISCUSSIONS_KEY, siteId);
  }

  // Counts.

  /** How many conversations there are of each kind. */
  async getConversationCounts(siteId?: string): Promise<AddonMessagesKindCounts> {
    const site = await CoreSites.getSite(siteId);

    return (await readCounts(site)).total;
  }

  /** Reads how many conversations have something unread, and tells everybody. */
  async getUnreadConversationCounts(
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonMessagesUnreadCounts> {
    return this.announce(
      `unread of ${siteId}`,
      () => this.countUnread(siteId),
      (counts) =>
        CoreEvents.trigger(UNREAD_CONVERSATION_COUNTS_EVENT, { ...counts, siteId }, siteId),
    );
  }

  async invalidateUnreadConversationCounts(siteId?: string): Promise<void> {
    await Promise.all([invalidate(COUNTS_KEY, siteId), this.invalidateDiscussionsCache(siteId)]);
  }

  async refreshUnreadConversationCounts(
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonMessagesUnreadCounts> {
    await this.invalidateUnreadConversationCounts(siteId);

    return this.getUnreadConversationCounts(siteId);
  }

  private async countUnread(siteId: string): Promise<AddonMessagesUnreadCounts> {
    const site = await CoreSites.getSite(siteId);
    if (this.isGroupMessagingEnabled(site)) {
      const { unread, ormore } = await readCounts(site);

      return { ...unread, orMore: ormore };
    }
    const discussions = Object.values(await this.getDiscussions(siteId));
    const individual = discussions.filter(({ unread }) => unread).length;

    return { favourites: 0, individual, group: 0, self: 0, orMore: false };
  }

  /** What is stored has the change, should the connection end. Else the site is asked. */
  private async keepChange(
    conversationId: number,
    site: CoreSite,
    keep: () => Promise<void>,
  ): Promise<void> {
    await CoreUtils.ignoreErrors(keep());
    await Promise.all([
      this.invalidateConversation(conversationId, site.id),
      this.invalidateConversations(site.id),
      this.invalidateUnreadConversationCounts(site.id),
    ]);
  }
}

const preSets = (cacheKey: string, { readingStrategy }: CoreSitesCommonWSOptions) => ({
  cacheKey,
  ...CoreSites.getReadingStrategyPreSets(readingStrategy),
});

const readCounts = (site: CoreSite) =>
  site.read('core_message_get_conversation_counts', {}, { cacheKey: COUNTS_KEY });
