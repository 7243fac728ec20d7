import type { SiteFunction } from '../sites/protocol.contract';

/** A forum in a course, by the ids that lead to it. */
export interface CoreNewsForumRecord {
  /** The forum's own id. */
  id: number;
  cmid: number;
  course: number;
}

declare global {
  interface SiteFunctions {
    /** The forum in which a site, or a course, tells its news. Refused with "invalidrecord" when there is none. */
    core_course_get_news_forum: SiteFunction<{ courseid: number }, CoreNewsForumRecord>;
  }
}
