import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreFormFile } from '@/services/files/file-helper';
import { NEVER_ASKED, withMoment } from '@/services/sites/answer-moments';
import { CoreSites } from '@/services/sites/sites';
import type { SiteFile } from '@/services/sites/protocol.contract';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { getOwnAuthor } from '@/services/sync/own-author';
import { haveSameWords } from '@/services/sync/same-words';
import { newOf, withChanges, withoutNew } from '@/services/sync/with-unsent';
import { CoreText } from '@/services/text/text';
import type {
  AddonModForumDiscussionRecord,
  AddonModForumNewDiscussions,
  AddonModForumPostRecord,
  AddonModForumPosts,
} from './forum.contract';
import { DISCUSSION_STATE, POST_DELETION } from './forum-helper';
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

  /** The discussions of a list without those that wait here, and with those that the site hasn't told of yet. */
  async withSent(
    list: { discussions: AddonModForumDiscussionRecord[] },
    { forumId, groupId, page }: { forumId: number; groupId: number; page: number },
    siteId: string,
  ): Promise<AddonModForumDiscussionRecord[]> {
    const entries = await CoreOfflineSend.getShown(NEW_DISCUSSION, siteId, String(forumId), list);
    const me = await getOwnAuthor(siteId);
    const isWanted = ({ groupid }: { groupid: number }) => !groupId || groupid === groupId;
    const sent = entries.filter(({ isSent }) => isSent && !page).reverse();
    const others = withoutNew(
      list.discussions,
      entries,
      ({ discussion, userid, name, created }, written) => ({
        timecreated: created,
        isAlike: userid === me.userid && name === written.subject.trim(),
        isNamedIn: (answer: AddonModForumNewDiscussions) =>
          answer.discussions.some(({ discussionid }) => discussionid === discussion),
      }),
    );

    return [
      ...sent.flatMap((entry) => toDiscussions(entry, me)).filter(isWanted),
      ...(await withStates(others, forumId, list, siteId)),
    ];
  }

  /** A discussion that was started here, as long as the site can't be asked for its posts. */
  async getStarted(
    discussionId: number,
    cmid: number,
    siteId: string,
  ): Promise<AddonModForumPosts | undefined> {
    const entries = await CoreOfflineSend.getShown(NEW_DISCUSSION, siteId, undefined, NEVER_ASKED);
    const author = await getOwnAuthor(siteId);
    for (const entry of entries.filter(({ isSent }) => isSent)) {
      const started = toDiscussions(entry, author);
      const discussion = started.find((one) => one.discussion === discussionId);
      if (discussion) {
        const { data } = entry;
        const reply = { ...data, discussionid: discussionId, parentid: 0, isprivatereply: false };
        // Only the site knows the post's id, by which it is answered or changed.
        const capabilities = { reply: false, edit: false, delete: false };
        const post = { ...toPost({ ...entry, data: reply }, author), id: 0, capabilities };
        const answer = { discussion, posts: [post], forumid: data.forumid, cmid, courseid: 0 };

        return withMoment(answer, 0);
      }
    }

    return undefined;
  }

  /** A discussion and its posts as the site has them by now, without replies that still wait here, and these. */
  async getPosts(
    answer: AddonModForumPosts,
    siteId: string,
  ): Promise<{
    discussion: AddonModForumDiscussionRecord;
    posts: AddonModForumPostRecord[];
    waiting: AddonModForumOfflineReplyRecord[];
  }> {
    const { forumid } = answer;
    const [discussion] = await withStates([answer.discussion], forumid, answer, siteId);
    const group = String(forumid);
    const ids = new Set(answer.posts.map(({ id }) => String(id)));
    const isHere = ({ data }: CoreOfflineEntry<AddonModForumReply>) =>
      data.discussionid === discussion.discussion;
    const isKnown = ({ id }: { id: string }) => ids.has(id);
    const [entries, deletions] = await Promise.all([
      CoreOfflineSend.getShown(REPLY, siteId, group, answer, isHere),
      CoreOfflineSend.getShown(POST_DELETION, siteId, group, answer, isKnown),
    ]);
    const replies = entries.filter(isHere);
    const author = await getOwnAuthor(siteId);
    const isLeft = ({ id }: { id: number }) => !deletions.some((one) => one.id === String(id));
    const others = withoutNew(answer.posts, replies, (post, written) => ({
      timecreated: post.timecreated ?? 0,
      isAlike:
        post.author.id === author.userid &&
        post.parentid === written.parentid &&
        haveSameWords(written.message, post.message),
      isNamedIn: ({ postid }: { postid: number }) => postid === post.id,
    }));
    const shown = withChanges(others, replies, (post, change) =>
      change ? withChange(post, change) : post,
    );
    const sent = newOf(replies).filter(({ isSent }) => isSent);

    return {
      discussion,
      posts: [...shown, ...sent.map((entry) => toPost(entry, author))].filter(isLeft),
      waiting: replies.filter(({ isSent }) => !isSent).map(toRecord),
    };
  }

  async deleteReply(forumId: number, { syncId }: AddonModForumOfflineReplyRecord): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();
    await CoreOfflineSend.discard(REPLY, siteId, syncId);
    AddonModForumSync.announce(forumId, siteId);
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

type Author = Awaited<ReturnType<typeof getOwnAuthor>>;

/** With the stars, pins and locks that were set since the site was asked. */
async function withStates(
  discussions: AddonModForumDiscussionRecord[],
  forumId: number,
  answer: object,
  siteId: string,
): Promise<AddonModForumDiscussionRecord[]> {
  // Lists and the discussion's own page tell of them.
  const isElsewhere = () => false;
  const group = String(forumId);
  const states = await CoreOfflineSend.getShown(
    DISCUSSION_STATE,
    siteId,
    group,
    answer,
    isElsewhere,
  );

  return discussions.map((one) =>
    states
      .filter(({ data }) => data.discussionid === one.discussion)
      .reduce((former, { data: { discussionid: _, ...state } }) => ({ ...former, ...state }), one),
  );
}

/** As the site will tell of a new discussion: one in each group. */
const toDiscussions = (
  { data, created, formerAnswer }: CoreOfflineEntry<AddonModForumNewDiscussion>,
  author: Author,
): AddonModForumDiscussionRecord[] =>
  (formerAnswer as AddonModForumNewDiscussions).discussions.map(({ groupid, discussionid }) => ({
    ...author,
    id: 0,
    discussion: discussionid,
    name: data.subject,
    summary: CoreText.cleanTags(data.message, { singleLine: true }),
    groupid,
    created: toSeconds(created),
    timemodified: toSeconds(created),
    usermodifiedfullname: author.userfullname,
    numreplies: 0,
    numunread: 0,
    locked: false,
    pinned: data.discussionpinned,
    starred: false,
    canlock: false,
    canpin: false,
    canfavourite: false,
  }));

const toPost = (
  { id, data, files, created }: CoreOfflineEntry<AddonModForumReply>,
  { userid, userfullname, userpictureurl }: Author,
): AddonModForumPostRecord => ({
  id: Number(id),
  parentid: data.parentid,
  subject: data.subject,
  message: data.message,
  attachments: files as SiteFile[],
  author: { id: userid, fullname: userfullname, userpictureurl },
  timecreated: toSeconds(created),
  unread: false,
  isprivatereply: data.isprivatereply,
  haswordcount: false,
  tags: [],
  capabilities: { reply: true, edit: true, delete: true },
});

const withChange = (
  post: AddonModForumPostRecord,
  { data, files }: CoreOfflineEntry<AddonModForumReply>,
): AddonModForumPostRecord => ({
  ...post,
  subject: data.subject,
  message: data.message,
  attachments: files as SiteFile[],
});

const toSeconds = (milliseconds: number) => Math.floor(milliseconds / 1000);
