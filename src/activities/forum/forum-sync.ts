import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivitySync } from '@/services/course/activity-sync';
import { readModuleByInstance } from '@/services/course/modules';
import { CoreEvents } from '@/services/events/events';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { requireGone } from '@/services/sites/failures';
import type { SiteParams } from '@/services/sites/protocol.contract';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import { siteIdOf } from '@/services/sync/item-ids';
import type { CoreItemData } from '@/services/sync/item-work';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import type { CoreSyncResult, CoreUnsentWork } from '@/services/sync/sync-base';
import { CoreUtils } from '@/services/util/utils';
import { CoreRatingOffline, RATING, setOfKey } from '@/social/rating/rating-offline';
import { CoreRatingSync, CoreRatingSyncProvider } from '@/social/rating/rating-sync';
import type { AddonModForumNewDiscussions } from './forum.contract';
import { addDiscussion, updatePost } from './forum-answers';
import { AddonModForum, isClosed } from './forum-service';

/** A discussion that somebody starts. */
export type AddonModForumNewDiscussion = Omit<
  SiteParams<'mod_forum_add_discussion'>,
  'attachmentsid'
> &
  Partial<CoreItemData> & {
    /** When its form was opened, in milliseconds: with the forum, it tells discussions apart that aren't sent yet. */
    timecreated: number;
  };

/** An answer to a post, or the change of a post. */
export type AddonModForumReply = Omit<
  SiteParams<'mod_forum_add_discussion_post'>,
  'attachmentsid' | 'postid'
> &
  Partial<SiteChangeBase> & {
    /** Whether the site has these files already. */
    hasSameFiles?: boolean;
    discussionid: number;
    parentid: number;
    /** When its form was opened, in milliseconds: with the post above, it tells replies apart that aren't sent yet. */
    timecreated: number;
  };

/** Under which a new discussion waits. While it is blocked with `CoreSync`, the synchronisation leaves it alone. */
export const newDiscussionId = ({
  forumid,
  timecreated,
}: Pick<AddonModForumNewDiscussion, 'forumid' | 'timecreated'>) => `${forumid} ${timecreated}`;

/** The same for a reply. */
export const replyId = ({
  parentid,
  timecreated,
}: Pick<AddonModForumReply, 'parentid' | 'timecreated'>) => `${parentid} ${timecreated}`;

export const NEW_DISCUSSION: CoreOfflineWork<
  AddonModForumNewDiscussion,
  AddonModForumNewDiscussions
> = {
  name: 'mod_forum_discussion',
  updateAnswers: addDiscussion,
  getTitle: ({ subject }) => subject,
  getText: ({ message }) => message,
  canSave: async (_, cmId, options) =>
    (await AddonModForum.getForum(cmId, options)).canadd.some(({ status }) => status),
  getItemId: ({ discussions }) => discussions[0]?.discussionid,
  async send({ site, data: { timecreated, ...written }, files, write, uploadFiles }) {
    const { timemodified, hasSameFiles: _, formerFiles: __, ...data } = written;
    const answer = await write(
      'mod_forum_add_discussion',
      async () => ({ ...data, attachmentsid: await uploadFiles() }),
      {
        change: ({ discussions }, params) => ({
          function: 'mod_forum_replace_discussion',
          params: {
            ...params,
            discussionids: discussions.map(({ discussionid }) => discussionid),
            timemodified,
          },
        }),
      },
    );
    if (answer.refused.length) {
      // What those groups didn't get stays with its author, who can give it to another one.
      const groupids = answer.refused.map(({ groupid }) => groupid);
      const rest = { ...data, timemodified: 0, groupids, timecreated: timecreated + 1 };
      await CoreOfflineSend.run(NEW_DISCUSSION, {
        siteId: site.id,
        id: newDiscussionId(rest),
        group: String(data.forumid),
        data: rest,
        files: await CoreFileUploader.copyFilesToEdit(files),
        canSend: false,
      });
    }

    return answer;
  },
  async takeBack({ discussions }, { site, write }) {
    for (const { discussionid } of discussions) {
      const deleteIt = async () => {
        const options = { getFromCache: false };
        const { posts } = await site.read(
          'mod_forum_get_discussion_posts',
          { discussionid },
          options,
        );
        // With the first post goes the whole discussion.
        const postid = AddonModForum.extractStartingPost(posts)!.id;
        return write('mod_forum_delete_post', { postid });
      };
      await requireGone(deleteIt());
    }
  },
};

/** A new post, or a change of one that the site has: that goes by the post's own id, and needs a connection. */
export const REPLY: CoreOfflineWork<AddonModForumReply, { postid: number }> = {
  name: 'mod_forum_reply',
  updateAnswers: updatePost,
  getTitle: ({ subject }) => subject,
  getText: ({ message }) => message,
  async canSave({ id, data: { discussionid, parentid } }, cmId, options) {
    const [forum, { posts }] = await Promise.all([
      AddonModForum.getForum(cmId, options),
      AddonModForum.getDiscussionPosts(discussionid, { cmId, ...options }),
    ]);
    const postId = siteIdOf(id);
    const post = posts.find((other) => other.id === (postId ?? parentid));

    return !!(postId ? post?.capabilities.edit : post?.capabilities.reply && !isClosed(forum));
  },
  getItemId: ({ postid }) => postid,
  async send({ id, data, write, uploadFiles }) {
    const { parentid, subject, message, isprivatereply, timemodified, editid } = data;
    const postid = siteIdOf(id);
    if (postid) {
      await write('mod_forum_update_discussion_post', async () => ({
        ...{ postid, subject, message, timemodified, editid },
        ...(!data.hasSameFiles && { attachmentsid: await uploadFiles() }),
      }));
      return { postid };
    }

    return write(
      'mod_forum_add_discussion_post',
      async () => ({
        ...{ postid: parentid, subject, message, isprivatereply, editid },
        attachmentsid: await uploadFiles(),
      }),
      {
        change: (former, params) => ({
          function: 'mod_forum_update_discussion_post',
          params: { ...params, postid: former.postid, timemodified },
        }),
      },
    );
  },
  takeBack: ({ postid }, { write }) => requireGone(write('mod_forum_delete_post', { postid })),
};

/** Sends what people write in forums, at once or when there is a connection again. */
@Injectable({ providedIn: 'root' })
export class AddonModForumSyncProvider extends CoreActivitySync {
  constructor() {
    super(AddonModForum, [NEW_DISCUSSION, REPLY]);
  }

  /** With the ratings of posts. */
  override async getUnsent(forumId: number, siteId?: string): Promise<CoreUnsentWork[]> {
    const cmId = await findModuleId(forumId, siteId);
    const wanted = { component: 'mod_forum', instanceId: cmId ?? 0 };
    const [posts, ratings] = await Promise.all([
      super.getUnsent(forumId, siteId),
      CoreRatingOffline.getUnsent(wanted, siteId),
    ]);

    return [...posts, ...ratings];
  }

  override async syncActivity(
    forumId: number,
    siteId?: string,
    force?: boolean,
  ): Promise<CoreSyncResult> {
    const cmId = await findModuleId(forumId, siteId);
    const rate = async () =>
      cmId &&
      CoreRatingSync.syncRatings('mod_forum', 'post', 'module', cmId, undefined, { siteId, force });
    const [result, ratings] = await Promise.all([
      super.syncActivity(forumId, siteId, force),
      CoreUtils.ignoreErrors(rate()),
    ]);

    return ratings
      ? {
          updated: result.updated || ratings.updated,
          warnings: [...result.warnings, ...ratings.warnings],
        }
      : result;
  }

  override async discard(forumId: number, unsent: CoreUnsentWork, siteId: string): Promise<void> {
    await super.discard(forumId, unsent, siteId);
    if (unsent.work === RATING) {
      CoreEvents.trigger(CoreRatingSyncProvider.SYNCED_EVENT, setOfKey(unsent.entry.group), siteId);
    }
  }
}

async function findModuleId(forumId: number, siteId?: string): Promise<number | undefined> {
  const site = await CoreSites.getSite(siteId);
  const strategy = CoreSitesReadingStrategy.CACHE_FIRST;
  const module = await CoreUtils.ignoreErrors(
    readModuleByInstance(site, forumId, 'forum', { strategy }),
  );

  return module?.id;
}

export const AddonModForumSync = makeSingleton(AddonModForumSyncProvider);
