import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

/** Which comments: those on one item. */
export interface CoreCommentsAreaParams {
  contextlevel: string;
  instanceid: number;
  component: string;
  itemid: number;
  area: string;
}

export interface CoreCommentsItem {
  id: number;
  /** Markup. */
  content: string;
  /** Seconds. */
  timecreated: number;
  userid: number;
  /** Whether the person who asks may delete it. */
  delete?: boolean;
}

/** One page of comments, in any order. */
export interface CoreCommentsPageResult {
  comments: CoreCommentsItem[];
  canpost: boolean;
  /** Of all comments on the item. Some sites don't tell. */
  count?: number;
}

declare global {
  interface SiteFunctions {
    /** Page 0 has the newest comments. */
    core_comment_get_comments: SiteFunction<
      CoreCommentsAreaParams & { page: number },
      CoreCommentsPageResult
    >;
    /** Takes what somebody typed: plain text. */
    core_comment_add_comment: SiteFunction<
      CoreCommentsAreaParams & { text: string },
      CoreCommentsItem
    >;
    /** Only for one's own. */
    core_comment_update_comment: SiteFunction<{ id: number; text: string }, CoreCommentsItem>;
    core_comment_delete_comment: SiteFunction<{ id: number }, SiteDone>;
  }
}
