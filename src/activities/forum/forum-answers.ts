import { modulesOf, withModule } from '@/services/course/sections';
import type { CoreSite } from '@/services/sites/site';
import type { CoreSentThing } from '@/services/sync/offline-work';
import { getOwnAuthor } from '@/services/sync/own-author';
import { updateOne } from '@/services/sync/update-one';
import { updatePages } from '@/services/sync/update-pages';
import { asWritten, withItem } from '@/services/sync/with-item';
import { CoreText } from '@/services/text/text';
import { withUnread } from './after-link';
import { sortDiscussions } from './discussion-order';
import type {
  AddonModForumDiscussionRecord,
  AddonModForumNewDiscussions,
  AddonModForumPostRecord,
} from './forum.contract';
import type { AddonModForumNewDiscussion, AddonModForumReply } from './forum-sync';

/*
 * What people have just done, as the site will tell of it: these bring up to date what it has answered before.
 */

interface DiscussionPlace {
  forumid: number;
  discussionid: number;
}

/** Puts a new discussion into the lists to which it belongs, and lets people open it before the site can be asked. */
export async function addDiscussion({
  site,
  data,
  time: created,
  ...sent
}: CoreSentThing<AddonModForumNewDiscussion, AddonModForumNewDiscussions>): Promise<void> {
  const { forumid, subject, message } = data;
  const { userid, userfullname, userpictureurl } = await getOwnAuthor(site.id);
  let place = { cmid: 0, courseid: 0 };
  await updateOne(site, 'mod_forum_get_forum', forumid, (forum) => {
    place = { cmid: forum.cmid, courseid: forum.course };
    const canadd = forum.canadd.map((one) => ({ ...one, status: false }));

    // Everybody starts one there.
    return forum.type === 'eachuser' ? { ...forum, canadd, cancreatediscussions: false } : forum;
  });

  const discussions = sent.answer.discussions.map(({ groupid, discussionid }) => ({
    ...{ id: 0, discussion: discussionid, groupid, name: subject, summary: summaryOf(message) },
    ...{ userid, userfullname, userpictureurl, usermodifiedfullname: userfullname },
    ...{ created, timemodified: created, numreplies: 0, numunread: 0 },
    ...{ locked: false, pinned: data.discussionpinned, starred: false },
    ...{ canlock: false, canpin: false, canfavourite: false },
  }));
  await updateLists(site, forumid, (list, groupId) => {
    const isHere = ({ groupid }: AddonModForumDiscussionRecord) =>
      !groupId || !groupid || groupid === groupId;
    const known = new Set(list.map(({ discussion }) => discussion));

    return [...discussions.filter((one) => isHere(one) && !known.has(one.discussion)), ...list];
  });

  const text = { subject, message, attachments: sent.files };
  // Only the site knows the post's id, by which it is answered or changed.
  const capabilities = { reply: false, edit: false, delete: false };
  const author = { id: userid, fullname: userfullname, userpictureurl };
  const post = {
    ...BLANK,
    ...text,
    id: 0,
    parentid: 0,
    author,
    capabilities,
    timecreated: created,
  };
  for (const discussion of discussions) {
    const discussionid = discussion.discussion;
    // It may have been changed before the site could tell of it.
    await updatePosts(site, { forumid, discussionid }, (posts) =>
      posts.map((one) => (one.parentid ? one : { ...one, ...text })),
    );
    await site.foretellAnswer(
      'mod_forum_get_discussion_posts',
      { discussionid },
      { discussion, posts: [post], forumid, ...place },
      { component: 'mod_forum', componentId: place.cmid },
    );
  }
}

/** Puts a new post into its discussion, or changes one. */
export async function updatePost({
  site,
  data,
  ...sent
}: CoreSentThing<AddonModForumReply>): Promise<void> {
  const { id, group, time: timecreated } = sent;
  const { discussionid, parentid, subject, message, isprivatereply } = data;
  const { userid, userfullname: fullname, userpictureurl } = await getOwnAuthor(site.id);
  const text = { subject, message, attachments: sent.files };
  const blank = {
    ...{ ...BLANK, ...text, id, parentid, isprivatereply, timecreated },
    author: { id: userid, fullname, userpictureurl },
    capabilities: { reply: !isprivatereply, edit: true, delete: true },
  };
  await updatePosts(site, { forumid: Number(group), discussionid }, (posts) =>
    withItem(posts, id, (former) => asWritten(former, sent, text, blank)),
  );
}

/** Takes out a post with its replies. */
export function removePost(site: CoreSite, place: DiscussionPlace, postid: number): Promise<void> {
  return updatePosts(site, place, (posts) => {
    const gone = new Set([postid]);
    // Replies have higher ids.
    for (const { id, parentid } of posts.toSorted((a, b) => a.id - b.id)) {
      if (gone.has(parentid)) {
        gone.add(id);
      }
    }

    return posts.filter(({ id }) => !gone.has(id));
  });
}

export async function removeDiscussion(
  site: CoreSite,
  { forumid, discussionid }: DiscussionPlace,
): Promise<void> {
  await updateLists(site, forumid, (list) =>
    list.filter(({ discussion }) => discussion !== discussionid),
  );
  await site.updateAnswers('mod_forum_get_discussion_posts', { discussionid }, () => undefined);
}

/** Notes that the person has read the posts up to one. */
export const markRead = (
  site: CoreSite,
  place: DiscussionPlace,
  lastPostId: number,
): Promise<void> =>
  updatePosts(site, place, (posts) => {
    const isNew = ({ id, unread }: AddonModForumPostRecord) => unread && id <= lastPostId;

    return posts.some(isNew)
      ? posts.map((post) => (isNew(post) ? { ...post, unread: false } : post))
      : posts;
  });

/** Changes a discussion wherever it stands. */
export async function updateDiscussion(
  site: CoreSite,
  { forumid, discussionid }: DiscussionPlace,
  state: Partial<AddonModForumDiscussionRecord>,
): Promise<void> {
  await updateLists(site, forumid, (list) =>
    list.map((one) => (one.discussion === discussionid ? { ...one, ...state } : one)),
  );
  await site.updateAnswers('mod_forum_get_discussion_posts', { discussionid }, (answer) => ({
    ...answer,
    discussion: { ...answer.discussion, ...state },
  }));
}

/** Changes the posts of a discussion, with all that lists and the forum tell of them. */
async function updatePosts(
  site: CoreSite,
  { forumid, discussionid }: DiscussionPlace,
  update: (posts: AddonModForumPostRecord[]) => AddonModForumPostRecord[],
): Promise<void> {
  const told: { lastpost: number; course: ForumInCourse; news: ReturnType<typeof newsOf> }[] = [];
  await site.updateAnswers('mod_forum_get_discussion_posts', { discussionid }, (answer) => {
    const posts = update(answer.posts);
    if (posts === answer.posts) {
      return answer;
    }
    const { discussion, courseid, cmid } = answer;
    const news = newsOf(discussion, answer.posts, posts);
    told.push({ lastpost: discussion.timemodified, course: { courseid, cmid }, news });

    return { ...answer, posts, discussion: { ...discussion, ...news.text, ...news.numbers } };
  });
  for (const { lastpost, course, news } of told) {
    await updateLists(site, forumid, (list) =>
      list.map((one) => {
        // A list that knows of later posts has their number from the site.
        const numbers = one.timemodified <= lastpost && news.numbers;

        return one.discussion === discussionid ? { ...one, ...news.text, ...numbers } : one;
      }),
    );
    await updateOne(site, 'mod_forum_get_forum', forumid, (forum) => ({
      ...forum,
      unreadpostscount: Math.max(0, forum.unreadpostscount + news.unread),
    }));
    if (news.unread) {
      await updateCourse(site, course, news.unread);
    }
  }
}

interface ForumInCourse {
  courseid: number;
  cmid: number;
}

/** Changes how many unread posts the course's page counts. */
const updateCourse = (site: CoreSite, { courseid, cmid }: ForumInCourse, more: number) =>
  site.updateAnswers('core_course_get_contents', { courseid }, (sections) => {
    const forum = modulesOf(sections).find(({ id }) => id === cmid);

    return forum?.afterlink
      ? withModule(sections, { ...forum, afterlink: withUnread(forum.afterlink, more) })
      : sections;
  });

/** What a discussion tells of its posts, after these have changed. */
function newsOf(
  { numreplies, numunread }: AddonModForumDiscussionRecord,
  before: AddonModForumPostRecord[],
  now: AddonModForumPostRecord[],
) {
  const [former, first] = [before, now].map((posts) => posts.find(({ parentid }) => !parentid));
  const isSame = first?.subject === former?.subject && first?.message === former?.message;
  const more = now.length - before.length;
  const timeOf = ({ timecreated = 0 }: AddonModForumPostRecord) => timecreated;
  const last = now.toSorted((a, b) => timeOf(a) - timeOf(b) || a.id - b.id).at(-1)!;
  const countUnread = (posts: AddonModForumPostRecord[]) =>
    posts.filter((post) => post.unread).length;
  const unread = countUnread(now) - countUnread(before);

  return {
    text: first && !isSame ? { name: first.subject, summary: summaryOf(first.message) } : {},
    numbers: {
      numunread: numunread + unread,
      ...(more && {
        numreplies: numreplies + more,
        timemodified: timeOf(last),
        usermodifiedfullname: last.author.fullname ?? '',
      }),
    },
    unread,
  };
}

const updateLists = (
  site: CoreSite,
  forumid: number,
  update: (
    discussions: AddonModForumDiscussionRecord[],
    groupId: number,
  ) => AddonModForumDiscussionRecord[],
) =>
  updatePages(
    site,
    'mod_forum_get_discussions',
    { forumid },
    'discussions',
    ({ discussions }, { groupid, sortorder }) => ({
      discussions: sortDiscussions(update(discussions, groupid), sortorder),
    }),
  );

const summaryOf = (message: string) => CoreText.cleanTags(message, { singleLine: true });

/** What a new post doesn't have yet. */
const BLANK = { unread: false, isprivatereply: false, haswordcount: false, tags: [] };
