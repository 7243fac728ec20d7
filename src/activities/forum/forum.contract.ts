import type { CoreRatingInfo } from '../../social/rating/rating.contract';
import type { CoreTagItem } from '../../social/tag/tag.contract';
import type { SiteDone, SiteFile, SiteFunction } from '../../services/sites/protocol.contract';
import type { SiteChangeBase, SiteEditId } from '../../services/sync/change-base.contract';

/**
 * - "single": one discussion, which the forum itself begins.
 * - "eachuser": everybody starts one.
 * - "qanda": people see what others answer once they have answered themselves.
 * - "blog", "general": as people like; only the look on the site differs.
 * - "news": teachers write, the others read.
 */
export type AddonModForumType = 'single' | 'eachuser' | 'qanda' | 'blog' | 'general' | 'news';

/** What the caller may do in one group, or with all participants. */
export interface AddonModForumCanAddRecord {
  /** 0 for all participants. */
  groupid: number;
  /** Whether they may start a discussion there. */
  status: boolean;
  canpindiscussions: boolean;
  cancreateattachment: boolean;
}

export interface AddonModForumAccessRecord {
  /** May post after the cut-off date. */
  cancanoverridecutoff: boolean;
  /** Sees the answers of a question-and-answer forum without having answered. */
  canviewqandawithoutposting: boolean;
  canpostprivatereply: boolean;
  /** May start one discussion in all of their groups at once. */
  cancanposttomygroups: boolean;
}

export interface AddonModForumRecord {
  /** The forum's own id, not that of its module. */
  id: number;
  cmid: number;
  course: number;
  name: string;
  /** Markup. */
  intro: string;
  introfiles: SiteFile[];
  type: AddonModForumType;
  /** In seconds; absent when there is none. Posts after the due date are late, after the cut-off date there are none. */
  duedate?: number;
  cutoffdate?: number;
  /** Whether the caller follows which posts are new. */
  istracked: boolean;
  unreadpostscount: number;
  /** Whether the caller may start discussions at all. */
  cancreatediscussions: boolean;
  /** The limits of attachments. With 0 files there are none. */
  maxbytes: number;
  maxattachments: number;
  /** How ratings make one value, and what can be given: see `RATING_AGGREGATES`. 0 when nobody rates. */
  assessed: number;
  scale: number;
  access: AddonModForumAccessRecord;
  /** For all participants, and for each group that the caller may see. */
  canadd: AddonModForumCanAddRecord[];
}

export interface AddonModForumDiscussionRecord {
  /** The id of its first post. */
  id: number;
  discussion: number;
  /** The subject of the first post; text, as people type it. */
  name: string;
  /** The beginning of the first post, as plain text. */
  summary: string;
  userid: number;
  userfullname: string;
  userpictureurl?: string;
  /** 0 for all participants. */
  groupid: number;
  groupname?: string;
  /** Of the first and of the last post, in seconds. */
  created: number;
  timemodified: number;
  /** Who has written the last post. */
  usermodifiedfullname: string;
  numreplies: number;
  /** New posts for the caller; 0 when they don't follow them. */
  numunread: number;
  locked: boolean;
  pinned: boolean;
  starred: boolean;
  canlock: boolean;
  canpin: boolean;
  canfavourite: boolean;
}

export interface AddonModForumPostAuthor {
  id: number;
  fullname?: string;
  userpictureurl?: string;
  groups?: { id: number; name: string }[];
}

export interface AddonModForumPostRecord {
  id: number;
  /** 0 for the first post of a discussion. */
  parentid: number;
  /** Text, as people type it. */
  subject: string;
  replysubject?: string;
  /** Markup. */
  message: string;
  messageinlinefiles?: SiteFile[];
  attachments: SiteFile[];
  author: AddonModForumPostAuthor;
  /** In seconds. */
  timecreated?: number;
  timemodified?: number;
  unread: boolean;
  /** Only its author, the author of the post above and teachers see it. */
  isprivatereply: boolean;
  haswordcount: boolean;
  wordcount?: number;
  tags: CoreTagItem[];
  capabilities: { reply: boolean; edit: boolean; delete: boolean };
}

export interface AddonModForumPosts {
  /** In no particular order. */
  posts: AddonModForumPostRecord[];
  discussion: AddonModForumDiscussionRecord;
  ratinginfo?: CoreRatingInfo;
  courseid: number;
  forumid: number;
  cmid: number;
}

export interface AddonModForumNewDiscussionParams extends SiteEditId {
  forumid: number;
  subject: string;
  message: string;
  /** One copy for each; 0 stands for all participants. */
  groupids: number[];
  discussionsubscribe: boolean;
  discussionpinned: boolean;
  /** The draft area with the files; 0 without any. */
  attachmentsid: number;
}

export interface AddonModForumNewDiscussions {
  discussions: { groupid: number; discussionid: number }[];
  /** The groups in which the caller may not start one. The others have it all the same. */
  refused: { groupid: number; name: string }[];
}

declare global {
  interface SiteFunctions {
    /** Everything about a forum except its discussions. */
    mod_forum_get_forum: SiteFunction<{ cmid: number }, AddonModForumRecord>;
    /** Pinned ones first, then starred ones. Without a group: all that the caller may see. */
    mod_forum_get_discussions: SiteFunction<
      { forumid: number; groupid: number; sortorder: number; page: number; perpage: number },
      { discussions: AddonModForumDiscussionRecord[]; canLoadMore: boolean }
    >;
    mod_forum_get_discussion_posts: SiteFunction<{ discussionid: number }, AddonModForumPosts>;
    mod_forum_view_forum: SiteFunction<{ forumid: number }, SiteDone>;
    /** The posts up to this one are read. Those after it came later: the app may tell of a view long afterwards. */
    mod_forum_view_forum_discussion: SiteFunction<
      { discussionid: number; lastpostid: number },
      SiteDone
    >;

    /** Refused only when no group gets it. */
    mod_forum_add_discussion: SiteFunction<
      AddonModForumNewDiscussionParams,
      AddonModForumNewDiscussions
    >;
    /** Puts these in place of discussions that the caller has started by one call of the function above. */
    mod_forum_replace_discussion: SiteFunction<
      AddonModForumNewDiscussionParams & Partial<SiteChangeBase> & { discussionids: number[] },
      AddonModForumNewDiscussions
    >;
    mod_forum_add_discussion_post: SiteFunction<
      SiteEditId & {
        /** The post that is answered. */
        postid: number;
        subject: string;
        message: string;
        isprivatereply: boolean;
        attachmentsid: number;
      },
      { postid: number }
    >;
    /** Fields that are absent stay as they are. Pictures in the text keep the addresses that the site gave them. */
    mod_forum_update_discussion_post: SiteFunction<
      Partial<SiteChangeBase> & {
        postid: number;
        subject: string;
        message: string;
        isprivatereply?: boolean;
        attachmentsid?: number;
      },
      SiteDone
    >;
    /** With its replies; with the first post goes the whole discussion. */
    mod_forum_delete_post: SiteFunction<{ postid: number }, SiteDone>;
    mod_forum_set_lock_state: SiteFunction<
      { discussionid: number; locked: boolean },
      { locked: boolean }
    >;
    mod_forum_set_pin_state: SiteFunction<{ discussionid: number; pinned: boolean }, SiteDone>;
    mod_forum_toggle_favourite_state: SiteFunction<
      { discussionid: number; starred: boolean },
      SiteDone
    >;
  }
}
