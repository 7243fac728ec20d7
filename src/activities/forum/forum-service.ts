import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import { CoreCourse } from '@/services/course/course';
import { CoreGroups } from '@/services/course/groups';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import { CoreEvents } from '@/services/events/events';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { type AddonModForumSortOrderRecord, SORT_ORDERS } from './discussion-order';
import { markRead } from './forum-answers';
import type {
  AddonModForumCanAddRecord,
  AddonModForumDiscussionRecord,
  AddonModForumPostRecord,
  AddonModForumPosts,
  AddonModForumRecord,
} from './forum.contract';

/** The owner of the files, stored answers and unsent work of forums. */
export const ADDON_MOD_FORUM_COMPONENT = 'mod_forum';
/** The path of forums in a site: "mod_forum/2/130". */
export const ADDON_MOD_FORUM_PAGE_NAME = 'mod_forum';
export const ADDON_MOD_FORUM_SEARCH_PAGE_NAME = 'forum/search';
export const ADDON_MOD_FORUM_DISCUSSIONS_PER_PAGE = 10;

/** Whether it is too late for the person to write anything there. */
export const isClosed = ({ cutoffdate, access }: AddonModForumRecord): boolean =>
  !!cutoffdate && cutoffdate <= CoreTimeUtils.timestamp() && !access.cancanoverridecutoff;

/** The person has read new posts. What they do themselves is told by `ACTIVITY_WORK_CHANGED`. */
export const ADDON_MOD_FORUM_MARK_READ_EVENT = 'addon_mod_forum_mark_read';

declare global {
  interface CoreEventsData {
    addon_mod_forum_mark_read: { courseId: number; moduleId: number; siteId: string };
  }
}

const SORT_ORDER_SETTING = 'AddonModForumDiscussionsOrder';

type ForumIds = Pick<AddonModForumRecord, 'id' | 'cmid'>;

export interface AddonModForumDiscussionsOptions extends CoreSitesCommonWSOptions {
  /** All that the person may see when absent. */
  groupId?: number;
  /** The `value` of a sort order. */
  sortOrder: number;
}

/** Reads forums. What people do in them goes through `AddonModForumHelper`. */
@Injectable({ providedIn: 'root' })
export class AddonModForumProvider extends CoreActivityProviderBase {
  readonly modName = 'forum';

  /** A forum, with what the person may do there. */
  readonly getForum = this.reader('mod_forum_get_forum');

  /** The same by the forum's own id. */
  async getForumById(
    forumId: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<AddonModForumRecord> {
    const module = await CoreCourse.getModuleBasicInfoByInstance(forumId, 'forum', {
      siteId: options.siteId,
      readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
    });

    return this.getForum(module.id, options);
  }

  /** What the person may do in a group, or with all participants (0). */
  canAddDiscussion({ canadd }: AddonModForumRecord, groupId = 0): AddonModForumCanAddRecord {
    return (
      canadd.find(({ groupid }) => groupid === groupId) ?? {
        groupid: groupId,
        status: false,
        canpindiscussions: false,
        cancreateattachment: false,
      }
    );
  }

  // Discussions.

  getAvailableSortOrders(): AddonModForumSortOrderRecord[] {
    return SORT_ORDERS;
  }

  /** The order that the person has chosen last on this device. */
  async getSelectedSortOrder(siteId?: string): Promise<AddonModForumSortOrderRecord> {
    const site = await CoreSites.getSite(siteId);
    const chosen = await site.getLocalSiteConfig(SORT_ORDER_SETTING, SORT_ORDERS[0].value);

    return SORT_ORDERS.find(({ value }) => value === chosen) ?? SORT_ORDERS[0];
  }

  async setSelectedSortOrder({ value }: AddonModForumSortOrderRecord): Promise<void> {
    await CoreSites.getRequiredCurrentSite().setLocalSiteConfig(SORT_ORDER_SETTING, value);
  }

  /** One page of discussions, from 0 on. */
  getDiscussions(
    { id, cmid }: ForumIds,
    {
      groupId = 0,
      sortOrder,
      page = 0,
      ...options
    }: AddonModForumDiscussionsOptions & { page?: number },
  ): Promise<{ discussions: AddonModForumDiscussionRecord[]; canLoadMore: boolean }> {
    const params = {
      forumid: id,
      groupid: groupId,
      sortorder: sortOrder,
      page,
      perpage: ADDON_MOD_FORUM_DISCUSSIONS_PER_PAGE,
    };

    return this.readActivity(cmid, 'mod_forum_get_discussions', params, options);
  }

  /** The first pages joined. */
  async getDiscussionsInPages(
    forum: ForumIds,
    { numPages, ...options }: AddonModForumDiscussionsOptions & { numPages: number },
  ): Promise<AddonModForumDiscussionRecord[]> {
    const all: AddonModForumDiscussionRecord[] = [];
    for (let page = 0; page < numPages; page++) {
      const { discussions, canLoadMore } = await this.getDiscussions(forum, { ...options, page });
      all.push(...discussions);
      if (!canLoadMore) {
        break;
      }
    }

    return all;
  }

  /** Gives discussions that know only the id of their group its name too. */
  async formatDiscussionsGroups<Discussion extends { groupid: number; groupname?: string }>(
    cmId: number,
    discussions: Discussion[],
  ): Promise<Discussion[]> {
    const { groups } = await CoreGroups.getActivityGroupInfo(cmId);
    for (const discussion of discussions) {
      discussion.groupname ??= groups.find(({ id }) => id && id === discussion.groupid)?.name;
    }

    return discussions;
  }

  // Posts.

  /** The posts of a discussion. Links know only its id: the answer tells the others. */
  getDiscussionPosts(
    discussionId: number,
    { cmId = 0, ...options }: CoreSitesCommonWSOptions & { cmId?: number } = {},
  ): Promise<AddonModForumPosts> {
    const params = { discussionid: discussionId };

    return this.readActivity(cmId, 'mod_forum_get_discussion_posts', params, options);
  }

  /** Takes the first post of a discussion out of the list. */
  extractStartingPost<Post extends AddonModForumPostRecord>(posts: Post[]): Post | undefined {
    const index = posts.findIndex(({ parentid }) => !parentid);

    return index < 0 ? undefined : posts.splice(index, 1)[0];
  }

  /** Sorts by time, in place. What isn't sent yet is the newest. */
  sortDiscussionPosts(posts: AddonModForumPostRecord[], direction: 'ASC' | 'DESC'): void {
    const sign = direction === 'ASC' ? 1 : -1;
    const timeOf = ({ timecreated }: AddonModForumPostRecord) => timecreated || Infinity;
    posts.sort((a, b) => {
      const [one, other] = [timeOf(a), timeOf(b)];
      // Several may come in one second. Those that wait have negative ids, which fall with time.
      return sign * (one === other ? Math.abs(a.id) - Math.abs(b.id) : one < other ? -1 : 1);
    });
  }

  // Views.

  /** Tells the site that the person looks at the forum, which may complete it. */
  async logView(id: number, courseId: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_forum_view_forum', { forumid: id }, { courseId, siteId });
  }

  /** The same for a discussion, whose posts are then read, as far as the person has seen them. */
  async logDiscussionView(
    discussionId: number,
    forum: Pick<AddonModForumRecord, 'id' | 'cmid' | 'course' | 'istracked'>,
    posts: Pick<AddonModForumPostRecord, 'id'>[],
  ): Promise<void> {
    const site = CoreSites.getRequiredCurrentSite();
    const siteId = site.id;
    const { id: forumid, cmid, course, istracked } = forum;
    const lastpostid = Math.max(0, ...posts.map(({ id }) => id));
    const isSent = await CoreCourseLogHelper.log(
      'mod_forum_view_forum_discussion',
      { discussionid: discussionId, lastpostid },
      { courseId: course, siteId },
    );
    if (istracked) {
      // Also what somebody reads without a connection: the site hears of it later.
      await markRead(site, { forumid, discussionid: discussionId }, lastpostid);
      if (isSent) {
        await this.invalidateContent(cmid, course, siteId);
      }
      const data = { courseId: course, moduleId: cmid };
      CoreEvents.trigger(ADDON_MOD_FORUM_MARK_READ_EVENT, data, siteId);
    }
  }

  /** Also what was read without knowing its forum. */
  override async invalidateContent(
    cmId: number,
    courseId?: number,
    siteId?: string,
  ): Promise<void> {
    await Promise.all([
      super.invalidateContent(cmId, courseId, siteId),
      ...(cmId ? [super.invalidateContent(0, courseId, siteId)] : []),
    ]);
  }
}

export const AddonModForum = makeSingleton(AddonModForumProvider);
