import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

export interface AddonModBBBRecord {
  /** The classroom's own id, not that of its module. */
  id: number;
  coursemodule: number;
  name: string;
  /** Markup. */
  intro?: string;
}

/** How it stands in the room of a group. Times are in seconds; 0 or absent where there is none. */
export interface AddonModBBBMeetingInfo {
  openingtime?: number;
  closingtime?: number;
  canjoin: boolean;
  /** Whether people are meeting now. */
  statusrunning: boolean;
  startedat?: number;
  moderatorcount?: number;
  participantcount?: number;
  /** Whether the counts take the plural, in the caller's language. */
  moderatorplural?: boolean;
  participantplural?: boolean;
  /** Whether the caller is one. */
  ismoderator: boolean;
  /** How many people the room takes; 0 for any number. */
  userlimit: number;
  /** What the site says about it. */
  statusmessage?: string;
  /** What the classroom offers; both when absent. */
  features?: { showroom: boolean; showrecordings: boolean };
}

export interface AddonModBBBColumn {
  key: string;
  label: string;
  /** "customDate": a time in milliseconds. */
  formatter?: string;
  allowHTML?: boolean;
}

/** The recordings as the site shows them in a table. Most values are markup. */
export interface AddonModBBBRecordingsTable {
  columns: AddonModBBBColumn[];
  parsedData: Record<string, string | number | boolean | null>[];
}

/** The room of a group, or with 0 the one of all. */
interface InRoom {
  bigbluebuttonbnid: number;
  groupid: number;
}

declare global {
  interface SiteFunctions {
    mod_bigbluebuttonbn_get_bigbluebuttonbn: SiteFunction<{ cmid: number }, AddonModBBBRecord>;
    mod_bigbluebuttonbn_view_bigbluebuttonbn: SiteFunction<{ bigbluebuttonbnid: number }, SiteDone>;
    mod_bigbluebuttonbn_meeting_info: SiteFunction<InRoom, AddonModBBBMeetingInfo>;
    mod_bigbluebuttonbn_get_recordings: SiteFunction<InRoom, AddonModBBBRecordingsTable>;
    /** An address that lets the caller in, once. */
    mod_bigbluebuttonbn_get_join_url: SiteFunction<
      { cmid: number; groupid: number },
      { join_url: string }
    >;
    /** For moderators: sends everybody out. */
    mod_bigbluebuttonbn_end_meeting: SiteFunction<InRoom, SiteDone>;
  }
}
