import { CoreEvents } from '@/services/events/events';
import { requireDone } from '@/services/sites/failures';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import type { AddonMessagesMember, AddonMessagesUserResult } from '../messages.contract';
import {
  type AddonMessagesMemberChange,
  CONTACT_REQUESTS_COUNT_EVENT,
  MEMBER_INFO_CHANGED_EVENT,
} from './events';
import { CONTACTS_KEY, findListedMember, readOrFind, REQUESTS_KEY } from './listed';
import { updateMember } from './stored-members';

const LIMIT_CONTACTS = 50;
const ALL_CONTACTS_KEY = 'AddonMessages:allContacts';
const memberKey = (userId: number) => `AddonMessages:member:${userId}`;

/** Those whom people write with, and what they may do with each other. */
export abstract class AddonMessagesMembers {
  private readonly latest = new CoreLatest();

  /** People of each kind that a search shows at first, and with each further step. */
  static readonly LIMIT_INITIAL_USER_SEARCH = 3;
  static readonly LIMIT_SEARCH = 50;

  /** Somebody as the user sees them, with the requests between the two. */
  async getMemberInfo(
    userId: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<AddonMessagesMember> {
    const site = await CoreSites.getSite(options.siteId);

    const reading = site.read(
      'core_message_get_member',
      { userid: userId },
      {
        cacheKey: memberKey(userId),
        ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
      },
    );

    return readOrFind(reading, options, () => findListedMember(site, userId));
  }

  invalidateMemberInfo(userId: number, siteId?: string): Promise<void> {
    return invalidate(memberKey(userId), siteId);
  }

  async isBlocked(userId: number, siteId?: string): Promise<boolean> {
    return (await this.getMemberInfo(userId, { siteId })).isblocked;
  }

  async isContact(userId: number, siteId?: string): Promise<boolean> {
    return (await this.getMemberInfo(userId, { siteId })).iscontact;
  }

  // What people do with each other. Screens follow `MEMBER_INFO_CHANGED_EVENT`.

  blockContact(userId: number, siteId?: string): Promise<void> {
    return this.change('core_message_block_user', { userId, userBlocked: true }, siteId);
  }

  unblockContact(userId: number, siteId?: string): Promise<void> {
    return this.change('core_message_unblock_user', { userId, userUnblocked: true }, siteId);
  }

  createContactRequest(userId: number, siteId?: string): Promise<void> {
    return this.change('core_message_create_contact_request', { userId }, siteId);
  }

  confirmContactRequest(userId: number, siteId?: string): Promise<void> {
    const change = { userId, contactRequestConfirmed: true };

    return this.change('core_message_confirm_contact_request', change, siteId);
  }

  declineContactRequest(userId: number, siteId?: string): Promise<void> {
    const change = { userId, contactRequestDeclined: true };

    return this.change('core_message_decline_contact_request', change, siteId);
  }

  removeContact(userId: number, siteId?: string): Promise<void> {
    return this.change('core_message_delete_contact', { userId, contactRemoved: true }, siteId);
  }

  // Contacts and requests.

  async getUserContacts(
    limitFrom = 0,
    siteId?: string,
  ): Promise<{ contacts: AddonMessagesMember[]; canLoadMore: boolean }> {
    const site = await CoreSites.getSite(siteId);
    const params = { limitfrom: limitFrom, limitnum: LIMIT_CONTACTS };
    const { contacts, canloadmore } = await site.read('core_message_get_contacts', params, {
      cacheKey: CONTACTS_KEY,
    });

    return { contacts, canLoadMore: canloadmore };
  }

  invalidateUserContacts(siteId?: string): Promise<void> {
    return invalidate(CONTACTS_KEY, siteId);
  }

  /** Those who would like to be the user's contacts. */
  async getContactRequests(
    limitFrom = 0,
    siteId?: string,
  ): Promise<{ requests: AddonMessagesMember[]; canLoadMore: boolean }> {
    const { requests, total } = await this.readRequests(limitFrom, siteId);

    return { requests, canLoadMore: !!requests.length && limitFrom + requests.length < total };
  }

  invalidateContactRequestsCache(siteId?: string): Promise<void> {
    return invalidate(REQUESTS_KEY, siteId);
  }

  /** Reads how many would like to be contacts, and tells everybody. */
  async getContactRequestsCount(siteId = CoreSites.getCurrentSiteId()): Promise<number> {
    const { total } = await this.announce(
      `requests of ${siteId}`,
      () => this.readRequests(0, siteId),
      ({ total: count }) =>
        CoreEvents.trigger(CONTACT_REQUESTS_COUNT_EVENT, { count, siteId }, siteId),
    );

    return total;
  }

  async refreshContactRequestsCount(siteId = CoreSites.getCurrentSiteId()): Promise<number> {
    await this.invalidateContactRequestsCache(siteId);

    return this.getContactRequestsCount(siteId);
  }

  // Sites without conversations.

  /** Contacts by their kind: "online", "offline", "blocked" and "strangers". */
  async getAllContacts(siteId?: string): Promise<Record<string, AddonMessagesMember[]>> {
    const site = await CoreSites.getSite(siteId);

    return site.read('core_message_get_all_contacts', {}, { cacheKey: ALL_CONTACTS_KEY });
  }

  invalidateAllContactsCache(siteId?: string): Promise<void> {
    return invalidate(ALL_CONTACTS_KEY, siteId);
  }

  async searchContacts(search: string, siteId?: string): Promise<AddonMessagesMember[]> {
    const site = await CoreSites.getSite(siteId);
    const answer = await site.read('core_message_search_contacts', { search }, FRESH);

    return answer.contacts;
  }

  // Search.

  async searchUsers(
    search: string,
    limitFrom = 0,
    limitNum = AddonMessagesMembers.LIMIT_SEARCH,
    siteId?: string,
  ): Promise<{
    contacts: AddonMessagesUserResult[];
    nonContacts: AddonMessagesUserResult[];
    canLoadMoreContacts: boolean;
    canLoadMoreNonContacts: boolean;
  }> {
    const site = await CoreSites.getSite(siteId);
    const params = { search, limitfrom: limitFrom, limitnum: limitNum };
    const answer = await site.read('core_message_search_users', params, FRESH);

    return {
      contacts: answer.contacts,
      nonContacts: answer.noncontacts,
      canLoadMoreContacts: answer.canloadmorecontacts,
      canLoadMoreNonContacts: answer.canloadmorenoncontacts,
    };
  }

  /** Reads something, and tells everybody of it unless a newer answer is on its way. */
  protected async announce<Answer>(
    topic: string,
    read: () => Promise<Answer>,
    tell: (answer: Answer) => void,
  ): Promise<Answer> {
    const answer = read();
    await this.latest.run(() => answer, topic).then(tell, () => undefined);

    return answer;
  }

  private async readRequests(limitFrom: number, siteId?: string) {
    const site = await CoreSites.getSite(siteId);
    const params = { limitfrom: limitFrom, limitnum: LIMIT_CONTACTS };

    return site.read('core_message_get_contact_requests', params, { cacheKey: REQUESTS_KEY });
  }

  private async change(
    wsFunction: MemberFunction,
    change: AddonMessagesMemberChange,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const { userId } = change;
    requireDone(await site.write(wsFunction, { userid: userId }, { canRepeat: true }));
    await CoreUtils.ignoreErrors(updateMember(site, change));
    await Promise.all([
      this.invalidateMemberInfo(userId, siteId),
      this.invalidateUserContacts(siteId),
      this.invalidateAllContactsCache(siteId),
      this.invalidateContactRequestsCache(siteId),
    ]);
    CoreEvents.trigger(MEMBER_INFO_CHANGED_EVENT, change, siteId);
  }
}

type MemberFunction =
  | 'core_message_block_user'
  | 'core_message_unblock_user'
  | 'core_message_create_contact_request'
  | 'core_message_confirm_contact_request'
  | 'core_message_decline_contact_request'
  | 'core_message_delete_contact';

/** What was searched for before says nothing about now, but may help without a connection. */
export const FRESH = { readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST };

export async function invalidate(cacheKey: string, siteId?: string): Promise<void> {
  await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(cacheKey);
}
