import type {
  AddonModForumAccessRecord,
  AddonModForumCanAddRecord,
} from '../../src/activities/forum/forum.contract.ts';
import type { Person } from '../core/people.ts';
import { refuse, Refusal, requireById } from '../core/refusal.ts';
import { requireActivity } from '../courses/activities.ts';
import { coursesOf, enrolmentOf, siteHomeId, teaches } from '../courses/data.ts';
import type { Call } from '../feature.ts';
import type { Module } from '../courses/seed.ts';
import type { Discussion, Forum, Post } from './seed.ts';

export interface ForumData {
  forums: Forum[];
  discussions: Discussion[];
  posts: Post[];
}

/** A forum with its module. */
export interface Place {
  forum: Forum;
  module: Module;
}

export type ForumCall = Call<ForumData>;

export function requireForum(call: ForumCall, ids: { cmid?: number; instance?: number }): Place {
  const module = requireActivity(call, 'forum', ids);
  const forum = call.data.forums.find(({ id }) => id === module.instance);
  return { module, forum: forum ?? refuse('invalidrecord') };
}

export function requireDiscussion(
  call: ForumCall,
  discussionid: number,
): Place & { discussion: Discussion } {
  const discussion = requireById(call.data.discussions, discussionid);
  const place = requireForum(call, { instance: discussion.forumid });
  return canReadGroup(call, place, discussion.groupid)
    ? { ...place, discussion }
    : refuse('nopermissions');
}

export function requirePost(
  call: ForumCall,
  postid: number,
): Place & { discussion: Discussion; post: Post } {
  const post = requireById(call.data.posts, postid);
  const found = requireDiscussion(call, post.discussionid);
  return readablePosts(call, found, found.discussion).includes(post)
    ? { ...found, post }
    : refuse('nopermissions');
}

/** Whether somebody takes part, and doesn't only look on. */
function participates({ site, user }: Call, { course }: Module): boolean {
  return course === siteHomeId || !!user.admin || !!enrolmentOf(site, user, course);
}

const isTeacher = ({ site, user }: Call, { module }: Place) => teaches(site, user, module.course);

const isClosed = ({ now }: Call, { forum }: Place) => now >= (forum.cutoffdate ?? Infinity);

export function groupsOf({ site }: Call, { course }: Module, person?: Person) {
  return coursesOf(site).groups.filter(
    ({ courseid, members }) => courseid === course && (!person || members.includes(person.id)),
  );
}

const isInGroup = (call: Call, { module }: Place, groupid: number) =>
  groupsOf(call, module, call.user).some(({ id }) => id === groupid);

function canReadGroup(call: Call, place: Place, groupid: number): boolean {
  return (
    place.module.groups !== 'separate' ||
    !groupid ||
    isTeacher(call, place) ||
    isInGroup(call, place, groupid)
  );
}

/** The discussions of a forum that the caller may read; with a group only those that it has to do with. */
export function readableDiscussions(call: ForumCall, place: Place, groupid = 0): Discussion[] {
  return call.data.discussions.filter(
    (discussion) =>
      discussion.forumid === place.forum.id &&
      canReadGroup(call, place, discussion.groupid) &&
      (!groupid || !discussion.groupid || discussion.groupid === groupid),
  );
}

export function readablePosts(call: ForumCall, place: Place, discussion: Discussion): Post[] {
  const { user, data } = call;
  const posts = data.posts.filter(({ discussionid }) => discussionid === discussion.id);
  if (isTeacher(call, place)) {
    return posts;
  }
  const isOwn = ({ userid }: Post) => userid === user.id;
  const hasAnswered = place.forum.type !== 'qanda' || posts.some(isOwn);
  return posts.filter((post) => {
    const above = posts.find(({ id }) => id === post.parentid);
    const isForCaller = !post.isprivatereply || isOwn(post) || (!!above && isOwn(above));
    return isForCaller && (hasAnswered || !post.parentid);
  });
}

// What people may do.

export function accessOf(call: ForumCall, place: Place): AddonModForumAccessRecord {
  const canManage = isTeacher(call, place);
  return {
    cancanoverridecutoff: canManage,
    canviewqandawithoutposting: canManage,
    canpostprivatereply: canManage,
    cancanposttomygroups: !!place.module.groups && groupsFor(call, place).length > 1,
  };
}

/** Those in which the caller may write. */
function groupsFor(call: ForumCall, place: Place) {
  return groupsOf(call, place.module, isTeacher(call, place) ? undefined : call.user);
}

/** Why the caller can't start a discussion in a group; nothing when they can. */
export function canStart(call: ForumCall, place: Place, groupid: number): boolean {
  const { forum, module } = place;
  const canManage = isTeacher(call, place);
  const hasStarted = () =>
    call.data.discussions.some(
      ({ id, forumid }) => forumid === forum.id && firstPost(call, id)?.userid === call.user.id,
    );
  const isAllowed = {
    single: false,
    news: canManage,
    qanda: canManage,
    eachuser: !hasStarted(),
    blog: true,
    general: true,
  }[forum.type];
  const isGroup = module.groups
    ? groupid
      ? groupsFor(call, place).some(({ id }) => id === groupid)
      : canManage
    : !groupid;
  return (
    isAllowed && isGroup && participates(call, module) && (canManage || !isClosed(call, place))
  );
}

export function rightsToAdd(call: ForumCall, place: Place): AddonModForumCanAddRecord[] {
  const groups = place.module.groups ? groupsOf(call, place.module) : [];
  return [0, ...groups.map(({ id }) => id)]
    .filter((groupid) => canReadGroup(call, place, groupid))
    .map((groupid) => ({
      groupid,
      status: canStart(call, place, groupid),
      canpindiscussions: isTeacher(call, place),
      cancreateattachment: place.forum.maxattachments > 0,
    }));
}

export function canReply(
  call: ForumCall,
  place: Place & { discussion: Discussion },
  post: Post,
): boolean {
  const { module, discussion, forum } = place;
  const isOpen = !discussion.locked && !isClosed(call, place) && forum.type !== 'news';
  const isInside =
    !module.groups || !discussion.groupid || isInGroup(call, place, discussion.groupid);
  return (
    !post.isprivatereply &&
    participates(call, module) &&
    (isTeacher(call, place) || (isOpen && isInside))
  );
}

export const canChange = (call: ForumCall, place: Place & { discussion: Discussion }, post: Post) =>
  isTeacher(call, place) ||
  (post.userid === call.user.id && !place.discussion.locked && !isClosed(call, place));

export const canDelete = (call: ForumCall, place: Place & { discussion: Discussion }, post: Post) =>
  isTeacher(call, place) ||
  (canChange(call, place, post) && !call.data.posts.some(({ parentid }) => parentid === post.id));

export const canManage = isTeacher;

// Posts.

export const firstPost = ({ data }: ForumCall, discussion: number) =>
  data.posts.find(({ discussionid, parentid }) => discussionid === discussion && !parentid);

/** New ones are those of others after the last that the caller has seen. */
export const isUnread = ({ user }: Call, { seen }: Discussion, { id, userid }: Post) =>
  userid !== user.id && id > (seen[user.id] ?? 0);

/** Whether the caller would be let do it. */
export function isAllowed(look: () => unknown): boolean {
  try {
    look();
    return true;
  } catch (error) {
    if (error instanceof Refusal) {
      return false;
    }
    throw error;
  }
}
