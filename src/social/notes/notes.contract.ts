import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

/** Who can read a note: those who teach on the site, those who teach the course, or its author alone. */
export type AddonNotesPublishState = 'site' | 'course' | 'personal';

/** A note about somebody in a course. */
export interface AddonNotesRecord {
  id: number;
  /** Whom it is about. */
  userid: number;
  userfullname: string;
  userpictureurl?: string;
  /** Who has written it. */
  usermodified: number;
  /** Markup. */
  content: string;
  /** Seconds. */
  lastmodified: number;
}

/** The newest come first. Kinds that nobody has written may be absent. */
export type AddonNotesAnswer = {
  [Type in AddonNotesPublishState as `${Type}notes`]?: AddonNotesRecord[];
};

declare global {
  interface SiteFunctions {
    /** About everybody in the course for user 0. */
    core_notes_get_course_notes: SiteFunction<
      { courseid: number; userid: number },
      AddonNotesAnswer
    >;
    core_notes_view_notes: SiteFunction<{ courseid: number; userid: number }, SiteDone>;
    /** Takes what somebody typed: plain text. */
    core_notes_create_notes: SiteFunction<
      { courseid: number; userid: number; publishstate: AddonNotesPublishState; text: string },
      AddonNotesRecord
    >;
    core_notes_update_notes: SiteFunction<
      { id: number; publishstate: AddonNotesPublishState; text: string },
      AddonNotesRecord
    >;
    core_notes_delete_notes: SiteFunction<{ id: number }, SiteDone>;
  }
}
