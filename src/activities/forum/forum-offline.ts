import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { getOwnAuthor } from '@/services/sync/own-author';
import { haveSameWords } from '@/services/sync/same-words';
import { getUnsentItems } from '@/services/sync/unsent-items';
import { withoutNew } from '@/services/sync/with-unsent';
import type {
  AddonModForumDiscussionRecord,
  AddonModForumNewDiscussions,
  AddonModForumPostRecord,
  AddonModForumPosts,
} from './forum.contract';
import {
  type AddonModForumNewDiscussion,
  type AddonModForumReply,
  AddonModForumSync,
  NEW_DISCUSSION,
  REPLY,
} from './forum-sync';

interface Waiting {
  files: CoreFormFile[];
  /** Give it to `CoreSync.blockOperation` while somebody changes it. */
  syncId: string;
  /** Why the site has refused it. */
  problem: string | null;
  isBeingSent?: boolean;
}

/** A discussion that the site doesn't have yet. */
export type AddonModForumOfflineDiscussionRecord = AddonModForumNewDiscussion & Waiting;
/** A reply that the site doesn't have yet. */
export type AddonModForumOfflineReplyRecord = AddonModForumReply & Waiting;

/** What people have written in forums and the site doesn't have yet. */
@Injectable({ providedIn: 'root' })
export class AddonModForumOfflineProvider {
  /** The newest one comes first. */
  async getNewDiscussions(
    forumId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonModForumOfflineDiscussionRecord[]> {
    const entries = await CoreOfflineSend.getEntries(NEW_DISCUSSION, siteId, String(forumId));

    return entries.map(toRecord).reverse();
  }

  /** The discussions of a list without those that wait here, though the site has them. */
  async withoutWaiting(
    discussions: AddonModForumDiscussionRecord[],
    forumId: number,
    siteId: string,
  ): Promise<AddonModForumDiscussionRecord[]> {
    const waiting = await getUnsentItems(NEW_DISCUSSION, siteId, String(forumId));
    const me = await getOwnAuthor(siteId);

    return withoutNew(discussions, waiting, ({ discussion, userid, name, created }, written) => ({
      timecreated: created,
      isAlike: userid === me.userid && name === written.subject.trim(),
      isNamedIn: (answer: AddonModForumNewDiscussions) =>
        answer.discussions.some(({ discussionid }) => discussionid === discussion),
    }));
  }

  /** The posts of a discussion without replies that still wait here, and these. */
  async getPosts(
    { forumid, discussion, posts }: AddonModForumPosts,
    siteId: string,
  ): Promise<{
    posts: AddonModForumPostRecord[];
    waiting: AddonModForumOfflineReplyRecord[];
  }> {
    const { written, givenUp } = await getUnsentItems(REPLY, siteId, String(forumid));
    const replies = written.filter(({ data }) => data.discussionid === discussion.discussion);
    const me = await getOwnAuthor(siteId);
    const others = withoutNew(posts, { written: replies, givenUp }, (post, written) => ({
      timecreated: post.timecreated ?? 0,
      isAlike:
        post.author.id === me.userid &&
        post.parentid === written.parentid &&
        haveSameWords(written.message, post.message),
      isNamedIn: ({ postid }: { postid: number }) => postid === post.id,
    }));

    return { posts: others, waiting: replies.map(toRecord) };
  }

  async deleteReply(forumId: number, { syncId }: AddonModForumOfflineReplyRecord): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();
    const announce = () => AddonModForumSync.announce(forumId, siteId);
    await CoreOfflineSend.discard(REPLY, siteId, syncId, announce);
    announce();
  }
}

export const AddonModForumOffline = makeSingleton(AddonModForumOfflineProvider);

const toRecord = <Data>(entry: CoreOfflineEntry<Data>): Data & Waiting => ({
  ...entry.data,
  files: entry.files,
  syncId: entry.id,
  problem: entry.problem,
  isBeingSent: entry.isBeingSent,
});
