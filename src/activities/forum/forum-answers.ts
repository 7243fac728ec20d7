import type { SiteFile } from '@/services/sites/protocol.contract';
import type { CoreSite } from '@/services/sites/site';
import type { CoreSentThing } from '@/services/sync/offline-send';
import { getOwnAuthor } from '@/services/sync/own-author';
import { withItem } from '@/services/sync/with-item';
import { CoreText } from '@/services/text/text';
import { AddonModForum } from './forum-service';
import type {
  AddonModForumDiscussionRecord,
  AddonModForumNewDiscussions,
  AddonModForumPostRecord,
} from './forum.contract';
import type { AddonModForumNewDiscussion, AddonModForumReply } from './forum-sync';

/*
 * What people have just sent, as the site will tell of it: these bring up to date what it has answered before.
 */

/** Puts a new discussion into the lists to which it belongs, and lets people open it before the site can be asked. */
export async function addDiscussion({
  site,
  ...sent
}: CoreSentThing<AddonModForumNewDiscussion, AddonModForumNewDiscussions>): Promise<void> {
  const { data, files, time: created } = sent;
  const { userid, userfullname, userpictureurl } = await getOwnAuthor(site.id);
  const author = { id: userid, fullname: userfullname, userpictureurl };
  const discussions = sent.answer.discussions.map(({ groupid, discussionid }) => ({
    ...{ userid, userfullname, userpictureurl, usermodifiedfullname: userfullname },
    ...{ id: 0, discussion: discussionid, groupid, created, timemodified: created },
    name: data.subject,
    summary: CoreText.cleanTags(data.message, { singleLine: true }),
    ...{ numreplies: 0, numunread: 0, locked: false, pinned: data.discussionpinned },
    ...{ starred: false, canlock: false, canpin: false, canfavourite: false },
  }));
  await site.updateAnswers(
    'mod_forum_get_discussions',
    { forumid: data.forumid, page: 0 },
    (list, place) => {
      const isHere = ({ groupid, discussion }: AddonModForumDiscussionRecord) =>
        (!place.groupid || !groupid || groupid === place.groupid) &&
        !list.discussions.some((one) => one.discussion === discussion);

      return { ...list, discussions: [...discussions.filter(isHere), ...list.discussions] };
    },
  );

  const { component } = AddonModForum;
  const forums = await site.getStoredAnswers('mod_forum_get_forum', { component });
  const { cmid = 0, course = 0 } = forums.find(({ id }) => id === data.forumid) ?? {};
  // Only the site knows the post's id, by which it is answered or changed.
  const capabilities = { reply: false, edit: false, delete: false };
  const reply = { ...data, discussionid: 0, parentid: 0, isprivatereply: false };
  const post = {
    ...toPost(0, reply, files as SiteFile[]),
    author,
    timecreated: created,
    capabilities,
  };
  for (const discussion of discussions) {
    await site.foretellAnswer(
      'mod_forum_get_discussion_posts',
      { discussionid: discussion.discussion },
      { discussion, posts: [post], forumid: data.forumid, cmid, courseid: course },
      { component, componentId: cmid },
    );
  }
}

/** Puts a new post into its discussion, or changes one. */
export async function updatePost({
  site,
  ...sent
}: CoreSentThing<AddonModForumReply>): Promise<void> {
  const { id, data, files, isNew, time: timecreated } = sent;
  const { discussionid } = data;
  const { userid, userfullname: fullname, userpictureurl } = await getOwnAuthor(site.id);
  const post = toPost(id, data, files as SiteFile[]);
  await site.updateAnswers('mod_forum_get_discussion_posts', { discussionid }, (answer) => ({
    ...answer,
    posts: withItem(answer.posts, id, (former) => {
      const { subject, message, attachments } = post;
      return former
        ? { ...former, subject, message, attachments }
        : isNew
          ? { ...post, author: { id: userid, fullname, userpictureurl }, timecreated }
          : undefined;
    }),
  }));
}

/** Takes out a post with its replies; with the first post, the whole discussion. */
export async function removePost(
  site: CoreSite,
  forumid: number,
  { postid, discussionid }: { postid: number; discussionid: number },
): Promise<void> {
  await site.updateAnswers('mod_forum_get_discussion_posts', { discussionid }, (answer) => {
    const gone = new Set([postid]);
    // Replies have higher ids.
    for (const { id, parentid } of answer.posts.toSorted((a, b) => a.id - b.id)) {
      if (gone.has(parentid)) {
        gone.add(id);
      }
    }
    const posts = answer.posts.filter(({ id }) => !gone.has(id));

    return posts.length ? { ...answer, posts } : undefined;
  });
  await site.updateAnswers('mod_forum_get_discussions', { forumid }, (list) => ({
    ...list,
    discussions: list.discussions.filter(({ id }) => id !== postid),
  }));
}

/** Changes a discussion wherever it stands. */
export async function updateDiscussion(
  site: CoreSite,
  forumid: number,
  discussionid: number,
  state: Partial<AddonModForumDiscussionRecord>,
): Promise<void> {
  const update = (one: AddonModForumDiscussionRecord) =>
    one.discussion === discussionid ? { ...one, ...state } : one;
  await site.updateAnswers('mod_forum_get_discussions', { forumid }, (list) => ({
    ...list,
    discussions: list.discussions.map(update),
  }));
  await site.updateAnswers('mod_forum_get_discussion_posts', { discussionid }, (answer) => ({
    ...answer,
    discussion: update(answer.discussion),
  }));
}

const toPost = (
  id: number,
  { parentid, subject, message, isprivatereply }: AddonModForumReply,
  attachments: SiteFile[],
): Omit<AddonModForumPostRecord, 'author'> => ({
  ...{ id, parentid, subject, message, attachments, isprivatereply },
  ...{ unread: false, haswordcount: false, tags: [] },
  capabilities: { reply: true, edit: true, delete: true },
});
