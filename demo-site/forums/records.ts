import type {
  AddonModForumDiscussionRecord,
  AddonModForumPostRecord,
  AddonModForumPosts,
  AddonModForumRecord,
} from '../../src/activities/forum/forum.contract.ts';
import { attachmentRecords } from '../core/attachments.ts';
import { contextOf } from '../core/contexts.ts';
import { uploadLimit } from '../core/drafts.ts';
import { fileUrl } from '../core/files.ts';
import { fullName } from '../core/people.ts';
import { authorOf } from '../core/person-records.ts';
import { pictureUrl } from '../core/pictures.ts';
import { activityRecord } from '../courses/activities.ts';
import { markup } from '../courses/contents.ts';
import { coursesOf } from '../courses/data.ts';
import { ratingsOfItems } from '../ratings/index.ts';
import { tagsOf } from '../tags/index.ts';
import type { Discussion, Post } from './seed.ts';
import {
  accessOf,
  canChange,
  canDelete,
  canManage,
  canReply,
  firstPost,
  type ForumCall,
  groupsOf,
  isUnread,
  type Place,
  readableDiscussions,
  readablePosts,
  rightsToAdd,
} from './data.ts';

const summaryLength = 150;

export function forumRecord(place: Place, call: ForumCall): AddonModForumRecord {
  const { forum, module } = place;
  const canadd = rightsToAdd(call, place);
  return {
    ...activityRecord(module, call),
    intro: markup(module.description, module.course, call),
    introfiles: [],
    type: forum.type,
    duedate: forum.duedate,
    cutoffdate: forum.cutoffdate,
    istracked: true,
    unreadpostscount: unreadPosts(place, call),
    cancreatediscussions: canadd.some(({ status }) => status),
    maxbytes: uploadLimit,
    maxattachments: forum.maxattachments,
    assessed: forum.assessed,
    scale: forum.scale,
    access: accessOf(call, place),
    canadd,
  };
}

export function unreadPosts(place: Place, call: ForumCall): number {
  return readableDiscussions(call, place).reduce(
    (sum, discussion) =>
      sum +
      readablePosts(call, place, discussion).filter((post) => isUnread(call, discussion, post))
        .length,
    0,
  );
}

export function discussionRecord(
  place: Place,
  discussion: Discussion,
  call: ForumCall,
): AddonModForumDiscussionRecord {
  const { site, say, user } = call;
  const posts = readablePosts(call, place, discussion);
  const first = firstPost(call, discussion.id)!;
  const last = posts.reduce((newest, post) => (post.created >= newest.created ? post : newest));
  const text = say(first.message)
    .replace(/<[^<>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  return {
    id: first.id,
    discussion: discussion.id,
    name: say(first.subject),
    summary: text.length > summaryLength ? `${text.slice(0, summaryLength)}…` : text,
    ...authorOf(site, first.userid),
    groupid: discussion.groupid,
    groupname: groupsOf(call, place.module).find(({ id }) => id === discussion.groupid)?.name,
    created: first.created,
    timemodified: last.created,
    usermodifiedfullname: fullName(site.person(last.userid)!),
    numreplies: posts.length - 1,
    numunread: posts.filter((post) => isUnread(call, discussion, post)).length,
    locked: discussion.locked,
    pinned: discussion.pinned,
    starred: discussion.starredBy.includes(user.id),
    canlock: canManage(call, place),
    canpin: canManage(call, place),
    canfavourite: true,
  };
}

/** How people rate the posts of a forum. */
export const ratedPosts = ({ module, forum: { assessed, scale } }: Place) => ({
  cmid: module.id,
  component: 'mod_forum',
  ratingarea: 'post',
  assessed,
  scale,
});

export function postsRecord(
  place: Place & { discussion: Discussion },
  call: ForumCall,
): AddonModForumPosts {
  const { forum, module, discussion } = place;
  const posts = readablePosts(call, place, discussion);
  const ids = posts.map(({ id }) => id);
  return {
    posts: posts.map((post) => postRecord(place, post, call)),
    discussion: discussionRecord(place, discussion, call),
    ...ratingsOfItems(call, ratedPosts(place), ids),
    courseid: module.course,
    forumid: forum.id,
    cmid: module.id,
  };
}

function postRecord(
  place: Place & { discussion: Discussion },
  post: Post,
  call: ForumCall,
): AddonModForumPostRecord {
  const { site, say } = call;
  const author = site.person(post.userid)!;
  const subject = say(post.subject);
  const placeOf = (area: string) => ({
    contextid: contextOf('module', place.module.id),
    component: 'mod_forum',
    area,
    itemid: post.id,
  });
  return {
    id: post.id,
    parentid: post.parentid,
    subject,
    replysubject: subject.startsWith('Re: ') ? subject : `Re: ${subject}`,
    message: say(post.message).replaceAll(
      '@files/',
      fileUrl(site, { ...placeOf('post'), path: '' }),
    ),
    messageinlinefiles: attachmentRecords(site, placeOf('post'), post.pictures),
    attachments: attachmentRecords(site, placeOf('attachment'), post.attachments),
    author: {
      id: author.id,
      fullname: fullName(author),
      userpictureurl: pictureUrl(site, author),
      groups: coursesOf(site)
        .groups.filter(
          ({ courseid, members }) =>
            courseid === place.module.course && members.includes(author.id),
        )
        .map(({ id, name }) => ({ id, name })),
    },
    timecreated: post.created,
    timemodified: post.modified,
    unread: isUnread(call, place.discussion, post),
    isprivatereply: post.isprivatereply,
    haswordcount: false,
    tags: tagsOf(site, 'mod_forum/forum_posts', post.id),
    capabilities: {
      reply: canReply(call, place, post),
      edit: canChange(call, place, post),
      delete: canDelete(call, place, post),
    },
  };
}
