import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreFormFile } from '@/services/files/file-helper';
import { Translate } from '@/services/lang/translate';
import { requireGone } from '@/services/sites/failures';
import { CoreSites } from '@/services/sites/sites';
import { siteIdOf } from '@/services/sync/item-ids';
import type { CoreSendResult } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { CoreText } from '@/services/text/text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import type {
  AddonModForumNewDiscussions,
  AddonModForumPostRecord,
  AddonModForumRecord,
} from './forum.contract';
import { removeDiscussion, removePost, updateDiscussion } from './forum-answers';
import type { AddonModForumOfflineReplyRecord } from './forum-offline';
import {
  type AddonModForumNewDiscussion,
  type AddonModForumReply,
  AddonModForumSync,
  NEW_DISCUSSION,
  newDiscussionId,
  REPLY,
} from './forum-sync';

/** A post as screens show it, be it on the site or not yet. */
export interface AddonModForumShownPost extends AddonModForumPostRecord {
  /** There when the site doesn't have it yet. */
  offline?: AddonModForumOfflineReplyRecord;
  /** The replies to it, where they stand below it. */
  children?: AddonModForumShownPost[];
}

// These change what the site has, so they need a connection: they are never stored.

const POST_DELETION: CoreOfflineWork<{ postid: number; discussionid: number; isFirst: boolean }> = {
  name: 'mod_forum_post_deletion',
  updateAnswers({ site, group, data: { postid, discussionid, isFirst } }) {
    const place = { forumid: Number(group), discussionid };

    return isFirst ? removeDiscussion(site, place) : removePost(site, place, postid);
  },
  send: ({ data: { postid }, write }) => requireGone(write('mod_forum_delete_post', { postid })),
};

type DiscussionState = { locked: boolean } | { pinned: boolean } | { starred: boolean };

const DISCUSSION_STATE: CoreOfflineWork<{ discussionid: number } & DiscussionState> = {
  name: 'mod_forum_discussion_state',
  updateAnswers: ({ site, group, data: { discussionid, ...state } }) =>
    updateDiscussion(site, { forumid: Number(group), discussionid }, state),
  send({ data, write }) {
    if ('locked' in data) {
      return write('mod_forum_set_lock_state', data);
    }

    return 'pinned' in data
      ? write('mod_forum_set_pin_state', data)
      : write('mod_forum_toggle_favourite_state', data);
  },
};

/**
 * What people do in forums. All of it shows that it is being sent, that it waits, or why it can't be done; then it answers
 * nothing or false, and the form keeps its content. Afterwards `ACTIVITY_WORK_CHANGED` tells the forum's screens to read
 * again.
 */
@Injectable({ providedIn: 'root' })
export class AddonModForumHelperProvider {
  /** Starts a discussion, or changes one that wasn't sent yet. The answer tells which groups didn't get it. */
  addNewDiscussion(
    discussion: AddonModForumNewDiscussion,
    files: CoreFormFile[],
  ): Promise<CoreSendResult<AddonModForumNewDiscussions> | undefined> {
    return AddonModForumSync.save(NEW_DISCUSSION, {
      id: newDiscussionId(discussion),
      instance: discussion.forumid,
      data: withMarkup(discussion),
      files,
    });
  }

  /** Answers a post, or changes one: an answer that wasn't sent yet, or a post that the site has, by its own id. */
  replyPost(
    forumId: number,
    id: string,
    reply: AddonModForumReply,
    files: CoreFormFile[],
  ): Promise<CoreSendResult<{ postid: number }> | undefined> {
    return AddonModForumSync.save(REPLY, {
      id,
      instance: forumId,
      data: withMarkup(reply),
      files,
      canStore: !siteIdOf(id),
    });
  }

  /** Also deletes its replies; with the first post goes the whole discussion. */
  deletePost(
    forumId: number,
    discussionid: number,
    { id: postid, parentid }: Pick<AddonModForumPostRecord, 'id' | 'parentid'>,
  ): Promise<boolean> {
    return this.change(POST_DELETION, forumId, postid, {
      ...{ postid, discussionid },
      isFirst: !parentid,
    });
  }

  setLockState(forumId: number, discussionid: number, locked: boolean): Promise<boolean> {
    return this.change(DISCUSSION_STATE, forumId, `${discussionid} locked`, {
      discussionid,
      locked,
    });
  }

  setPinState(forumId: number, discussionid: number, pinned: boolean): Promise<boolean> {
    return this.change(DISCUSSION_STATE, forumId, `${discussionid} pinned`, {
      discussionid,
      pinned,
    });
  }

  toggleFavouriteState(forumId: number, discussionid: number, starred: boolean): Promise<boolean> {
    return this.change(DISCUSSION_STATE, forumId, `${discussionid} starred`, {
      discussionid,
      starred,
    });
  }

  /** A reply that wasn't sent yet, to be shown among the posts. */
  convertOfflineReplyToOnline(reply: AddonModForumOfflineReplyRecord): AddonModForumShownPost {
    const { userid, fullname, userpictureurl } = CoreSites.getRequiredCurrentSite().getInfo()!;

    return {
      id: -reply.timecreated,
      parentid: reply.parentid,
      subject: reply.subject,
      message: reply.message,
      attachments: [],
      author: { id: userid, fullname, userpictureurl },
      unread: false,
      isprivatereply: reply.isprivatereply,
      haswordcount: false,
      tags: [],
      capabilities: { reply: false, edit: true, delete: true },
      offline: reply,
    };
  }

  isCutoffDateReached({ cutoffdate }: AddonModForumRecord): boolean {
    return !!cutoffdate && cutoffdate <= CoreTimeUtils.timestamp();
  }

  /** What people should know about when they can write; nothing when they always can. */
  getAvailabilityMessage(forum: AddonModForumRecord): string {
    const { duedate, cutoffdate } = forum;
    const say = (key: string, time: number) =>
      Translate.instant(key, { $a: CoreTimeUtils.userDate(time * 1000) });
    if (this.isCutoffDateReached(forum)) {
      return say('addon.mod_forum.cutoffdatereached', cutoffdate!);
    }
    if (duedate) {
      const isOver = duedate <= CoreTimeUtils.timestamp();
      return say(isOver ? 'addon.mod_forum.duedatepassed' : 'addon.mod_forum.duedate', duedate);
    }

    return cutoffdate ? say('addon.mod_forum.cutoffdate', cutoffdate) : '';
  }

  private async change<Data>(
    work: CoreOfflineWork<Data>,
    forumId: number,
    itemId: number | string,
    data: Data,
  ): Promise<boolean> {
    const change = { id: String(itemId), instance: forumId, data, canStore: false };

    return !!(await AddonModForumSync.save(work, change));
  }
}

export const AddonModForumHelper = makeSingleton(AddonModForumHelperProvider);

/** People may write where there is no editor: the lines of plain text stay lines. */
const withMarkup = <Text extends { message: string }>(text: Text): Text => ({
  ...text,
  message: CoreText.formatHtmlLines(text.message),
});

/** A post that the site has, as forms have it. */
export const contentOf = (post?: AddonModForumPostRecord) =>
  post && {
    subject: post.subject,
    message: post.message,
    files: [...post.attachments],
    timemodified: post.timemodified ?? 0,
  };
