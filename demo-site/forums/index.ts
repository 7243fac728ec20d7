import type { SiteChangeBase } from '../../src/services/sync/change-base.contract.ts';
import { setActivityDate } from '../calendar/data.ts';
import { takeDrafts } from '../core/attachments.ts';
import { html } from '../core/html.ts';
import { refuse } from '../core/refusal.ts';
import { newVersion, requireNewest } from '../core/versions.ts';
import type { DemoSite } from '../core/site.ts';
import { deleteRecords, nextId } from '../core/written-items.ts';
import { meetCondition, noteView } from '../courses/activities.ts';
import { moduleExtras } from '../courses/contents.ts';
import { addModule, coursesOf, enrol } from '../courses/data.ts';
import { itemFiles, newsOf } from '../courses/items.ts';
import { feature, type Call } from '../feature.ts';
import {
  canChange,
  canDelete,
  canManage,
  canReply,
  canStart,
  firstPost,
  type ForumCall,
  type ForumData,
  groupsOf,
  isAllowed,
  type Place,
  readableDiscussions,
  readablePosts,
  requireDiscussion,
  requireForum,
  requirePost,
} from './data.ts';
import { discussionRecord, forumRecord, postsRecord, ratedPosts, unreadPosts } from './records.ts';
import { notify } from '../notifications/data.ts';
import { radioCourse } from './radio.ts';
import type { Discussion, Post } from './seed.ts';
import { seedForums } from './seed.ts';
import { newsForum } from '../site-home/seed.ts';
import { otherUpdates } from '../course-updates/index.ts';
import { letRate } from '../ratings/index.ts';
import { searchAreas } from '../search/index.ts';
import { tagItem } from '../tags/index.ts';

/** By the number of a sort order. Those of equal rank stay as they were written, the newest first. */
const orders: ((a: ShownDiscussion, b: ShownDiscussion) => number)[] = [
  (a, b) => b.timemodified - a.timemodified,
  (a, b) => a.timemodified - b.timemodified,
  (a, b) => b.created - a.created,
  (a, b) => a.created - b.created,
  (a, b) => b.numreplies - a.numreplies,
  (a, b) => a.numreplies - b.numreplies,
];
type ShownDiscussion = ReturnType<typeof discussionRecord>;

const forums = feature({
  name: 'forums',

  seed: (site): ForumData => {
    const { modules, tags, ...data } = seedForums(site.now);
    const { courses, enrolments } = coursesOf(site);
    courses.push(structuredClone(radioCourse));
    enrolments.push(enrol(radioCourse.id, 6, 'student', site.now));
    for (const module of modules) {
      addModule(site, module);
      const { duedate = 0 } = data.forums.find(({ id }) => id === module.instance)!;
      if (duedate > site.now) {
        const task = { name: { en: 'Write a post', id: 'Tulis satu kiriman' } };
        setActivityDate(site, { cmid: module.id, kind: 'due', time: duedate, task });
      }
    }
    for (const { id } of data.forums.filter(({ assessed }) => assessed)) {
      const ids = data.discussions.filter(({ forumid }) => forumid === id).map((each) => each.id);
      data.posts
        .filter(({ discussionid }) => ids.includes(discussionid))
        .forEach((post) =>
          letRate(
            site,
            ratedPosts(placeOf(site, data, post)),
            post,
            post.userid === 5 ? { 3: 5, 20: 4 } : {},
          ),
        );
    }
    for (const post of data.posts.filter(({ id }) => id in tags)) {
      const { module } = placeOf(site, data, post);
      tagItem(site, tags[post.id], {
        area: 'mod_forum/forum_posts',
        itemid: post.id,
        course: module.course,
        cmid: module.id,
        heading: post.subject,
        path: addressOf(post),
        userid: post.userid,
      });
    }

    return data;
  },

  functions: {
    mod_forum_get_forum: ({ cmid }, call) => forumRecord(requireForum(call, { cmid }), call),

    mod_forum_get_discussions: ({ forumid, groupid, sortorder, page, perpage }, call) => {
      const place = requireForum(call, { instance: forumid });
      const order = orders[sortorder - 1] ?? refuse('invalidparameter');
      const all = readableDiscussions(call, place, groupid)
        .map((discussion) => discussionRecord(place, discussion, call))
        .sort(
          (a, b) =>
            Number(b.pinned) - Number(a.pinned) ||
            Number(b.starred) - Number(a.starred) ||
            order(a, b) ||
            b.id - a.id,
        );
      const end = (page + 1) * perpage;
      return { discussions: all.slice(page * perpage, end), canLoadMore: all.length > end };
    },

    mod_forum_get_discussion_posts: ({ discussionid }, call) =>
      postsRecord(requireDiscussion(call, discussionid), call),

    mod_forum_view_forum: ({ forumid }, call) =>
      noteView(call, requireForum(call, { instance: forumid }).module),

    mod_forum_view_forum_discussion: ({ discussionid, lastpostid }, call) => {
      const { seen } = requireDiscussion(call, discussionid).discussion;
      seen[call.user.id] = Math.max(seen[call.user.id] ?? 0, lastpostid);
      return { status: true };
    },

    mod_forum_add_discussion: (params, call) => {
      const place = requireForum(call, { instance: params.forumid });
      requireText(params);
      const allowed = params.groupids.filter((groupid) => canStart(call, place, groupid));
      if (!allowed.length) {
        refuse('nopermissions', {
          en: 'You can’t start a discussion here.',
          id: 'Anda tidak bisa memulai diskusi di sini.',
        });
      }
      return {
        discussions: allowed.map((groupid) => ({
          groupid,
          discussionid: startDiscussion(call, place, groupid, params),
        })),
        refused: groupsOf(call, place.module)
          .filter(({ id }) => params.groupids.includes(id) && !allowed.includes(id))
          .map(({ id, name }) => ({ groupid: id, name })),
      };
    },

    mod_forum_replace_discussion: ({ discussionids, ...params }, call) => {
      const place = requireForum(call, { instance: params.forumid });
      requireText(params);
      const { data, user } = call;
      const former = data.discussions.filter(({ id }) => discussionids.includes(id));
      if (former.some(({ id }) => firstPost(call, id)?.userid !== user.id)) {
        refuse('nopermissions');
      }
      former.forEach(({ id }) => requireNewest(firstPost(call, id), params));
      const discussions = params.groupids.flatMap((groupid) => {
        const same = former.find((discussion) => discussion.groupid === groupid);
        if (same) {
          changePost(call, firstPost(call, same.id)!, params);
          same.pinned = params.discussionpinned && canManage(call, place);
          return [{ groupid, discussionid: same.id }];
        }
        return canStart(call, place, groupid)
          ? [{ groupid, discussionid: startDiscussion(call, place, groupid, params) }]
          : [];
      });
      former
        .filter(({ groupid }) => !params.groupids.includes(groupid))
        .forEach(({ id }) => removePost(data, firstPost(call, id)!));
      return { discussions, refused: [] };
    },

    mod_forum_add_discussion_post: ({ postid, ...params }, call) => {
      const place = requirePost(call, postid);
      requireText(params);
      if (!canReply(call, place, place.post)) {
        refuse('cannotreply', {
          en: 'Nobody can reply to this any more.',
          id: 'Kiriman ini tidak bisa dibalas lagi.',
        });
      }
      if (params.isprivatereply && !canManage(call, place)) {
        refuse('nopermissions');
      }
      return { postid: addPost(call, place, place.discussion, postid, params).id };
    },

    mod_forum_update_discussion_post: ({ postid, ...params }, call) => {
      const place = requirePost(call, postid);
      requireText(params);
      if (!canChange(call, place, place.post)) {
        refuse('nopermissions');
      }
      requireNewest(place.post, params);
      changePost(call, place.post, params);
      return { status: true };
    },

    mod_forum_delete_post: ({ postid }, call) => {
      const place = requirePost(call, postid);
      if (!canDelete(call, place, place.post)) {
        refuse('hasreplies', {
          en: 'Somebody has replied, so this can’t be deleted.',
          id: 'Sudah ada yang membalas, jadi tidak bisa dihapus.',
        });
      }
      removePost(call.data, place.post);
      return { status: true };
    },

    mod_forum_set_lock_state: ({ discussionid, locked }, call) => {
      requireManaged(call, discussionid).locked = locked;
      return { locked };
    },

    mod_forum_set_pin_state: ({ discussionid, pinned }, call) => {
      requireManaged(call, discussionid).pinned = pinned;
      return { status: true };
    },

    mod_forum_toggle_favourite_state: ({ discussionid, starred }, call) => {
      const { discussion } = requireDiscussion(call, discussionid);
      const others = discussion.starredBy.filter((id) => id !== call.user.id);
      discussion.starredBy = starred ? [...others, call.user.id] : others;
      return { status: true };
    },
  },

  files: {
    mod_forum: itemFiles(({ area, itemid }, call) => {
      const { post, module } = requirePost(call, itemid);
      return { module, files: area === 'attachment' ? post.attachments : post.pictures };
    }),
  },
});

export default forums;

const asForumCall = (call: Call): ForumCall => ({ ...call, data: forums.of(call.site) });

/** The course tells how many posts are new. */
moduleExtras['forum'] = (module, anyCall) => {
  const call = asForumCall(anyCall);
  const forum = call.data.forums.find(({ id }) => id === module.instance);
  const unread = forum ? unreadPosts({ forum, module }, call) : 0;
  const words = call.say({ en: 'unread posts', id: 'kiriman belum dibaca' });
  return {
    customdata: JSON.stringify({ trackingtype: '2' }),
    afterlink: unread
      ? `<span class="unread"><a href="${call.site.url}/mod/forum/view.php?id=${module.id}">${unread} ${words}</a></span>`
      : '',
  };
};

otherUpdates['forum'] = ({ instance }, { site }) => {
  const { discussions, posts } = forums.of(site);
  const ids = discussions.filter(({ forumid }) => forumid === instance).map(({ id }) => id);
  return newsOf(
    'discussions',
    posts.filter(({ discussionid }) => ids.includes(discussionid)),
  );
};

searchAreas['mod_forum-post'] = (anyCall) => {
  const call = asForumCall(anyCall);
  return call.data.forums.flatMap(({ id }) => {
    if (!isAllowed(() => requireForum(call, { instance: id }))) {
      return [];
    }
    const place = requireForum(call, { instance: id });
    return readableDiscussions(call, place).flatMap((discussion) =>
      readablePosts(call, place, discussion).map((post) => ({
        area: 'mod_forum-post',
        id: post.id,
        course: place.module.course,
        cmid: place.module.id,
        title: post.subject,
        text: post.message,
        path: addressOf(post),
        userid: post.userid,
        time: post.created,
      })),
    );
  });
};

interface Written extends Partial<SiteChangeBase> {
  subject: string;
  message: string;
  attachmentsid?: number;
  isprivatereply?: boolean;
}

function requireText({ subject, message }: Written): void {
  if (!subject.trim() || !message.trim()) {
    refuse('invalidparameter');
  }
}

function requireManaged(call: ForumCall, discussionid: number): Discussion {
  const place = requireDiscussion(call, discussionid);
  return canManage(call, place) ? place.discussion : refuse('nopermissions');
}

function startDiscussion(
  call: ForumCall,
  place: Place,
  groupid: number,
  params: Written & { discussionsubscribe: boolean; discussionpinned: boolean },
): number {
  const { data, user } = call;
  const discussion: Discussion = {
    id: nextId(data.discussions),
    forumid: place.forum.id,
    groupid,
    locked: false,
    pinned: params.discussionpinned && canManage(call, place),
    starredBy: [],
    subscribers: params.discussionsubscribe ? [user.id] : [],
    seen: {},
  };
  data.discussions.push(discussion);
  addPost(call, place, discussion, 0, params);
  return discussion.id;
}

function addPost(
  call: ForumCall,
  place: Place,
  discussion: Discussion,
  parentid: number,
  params: Written,
): Post {
  const { site, data, user, now } = call;
  const { forum, module } = place;
  const post: Post = {
    id: nextId(data.posts),
    discussionid: discussion.id,
    parentid,
    userid: user.id,
    subject: params.subject,
    message: params.message,
    isprivatereply: !!params.isprivatereply,
    created: now,
    modified: now,
    editid: params.editid,
    attachments: takeDrafts(call, params.attachmentsid, forum.maxattachments),
    pictures: [],
  };
  data.posts.push(post);
  letRate(site, ratedPosts(place), post);
  meetCondition(call, module, 'submit');
  if (parentid && !discussion.subscribers.includes(user.id)) {
    discussion.subscribers.push(user.id);
  }
  tellOthers(call, { forum, module }, discussion, post);
  return post;
}

function tellOthers(call: ForumCall, place: Place, discussion: Discussion, post: Post): void {
  const { site, user } = call;
  const { forum, module } = place;
  const subscribers = new Set([...forum.subscribers, ...discussion.subscribers]);
  subscribers.delete(user.id);
  for (const to of subscribers) {
    const person = site.person(to);
    if (person && isAllowed(() => requirePost({ ...call, user: person }, post.id))) {
      notify(site, {
        to,
        from: user.id,
        subject: html`${post.subject}`.text,
        text: post.message,
        component: 'mod_forum',
        name: 'posts',
        url: addressOf(post),
        courseid: module.course,
        customdata: {
          cmid: module.id,
          instance: forum.id,
          discussionid: discussion.id,
          postid: post.id,
        },
      });
    }
  }
}

function changePost(call: ForumCall, post: Post, params: Written): void {
  const { attachmentsid, isprivatereply = post.isprivatereply, subject, message } = params;
  const discussion = call.data.discussions.find(({ id }) => id === post.discussionid);
  const forum = call.data.forums.find(({ id }) => id === discussion?.forumid);
  Object.assign(post, {
    subject,
    message,
    isprivatereply,
    ...newVersion(call.now, post, params),
    ...(attachmentsid !== undefined && {
      attachments: takeDrafts(call, attachmentsid, forum?.maxattachments ?? 0),
    }),
  });
}

/** With its replies, and with the discussion when it is the first one. */
function removePost(data: ForumData, post: Post): void {
  const removed = new Set([post.id]);
  for (const { id, parentid } of data.posts) {
    // Replies come after what they answer.
    if (removed.has(parentid)) {
      removed.add(id);
    }
  }
  deleteRecords(data.posts, ({ id }) => removed.has(id));
  if (!post.parentid) {
    deleteRecords(data.discussions, ({ id }) => id === post.discussionid);
  }
}

function placeOf(site: DemoSite, data: ForumData, { discussionid }: Post): Place {
  const { forumid } = data.discussions.find(({ id }) => id === discussionid)!;
  const isOurs = ({ modname, instance }: { modname: string; instance: number }) =>
    modname === 'forum' && instance === forumid;
  const module = coursesOf(site).modules.find(isOurs) ?? newsForum;
  return { module, forum: data.forums.find(({ id }) => id === forumid)! };
}

const addressOf = ({ id, discussionid }: Post) => `/mod/forum/discuss.php?d=${discussionid}#p${id}`;
