import type { SiteDone, SiteFunction, SiteWarning } from '../sites/protocol.contract';

/** A person as others may see them. Everything but the id and the name may be missing. */
export interface CoreUserProfileRecord {
  id: number;
  fullname: string;
  firstname?: string;
  lastname?: string;
  username?: string;
  email?: string;
  profileimageurl?: string;
  profileimageurlsmall?: string;
  description?: string;
  address?: string;
  phone1?: string;
  phone2?: string;
  city?: string;
  country?: string;
  timezone?: string;
  institution?: string;
  department?: string;
  idnumber?: string;
  url?: string;
  /** Separated by commas. */
  interests?: string;
  /** Seconds; 0 when never. */
  firstaccess?: number;
  lastaccess?: number;
  isonline?: boolean;
  /** 0 when the person doesn't follow which forum posts are new. */
  trackforums?: number;
  customfields?: { type: string; name: string; shortname: string; value: string }[];
  /** In the course that was asked for. */
  roles?: CoreUserRole[];
  groups?: { id: number; name: string }[];
}

export interface CoreUserRole {
  roleid: number;
  name: string;
  shortname: string;
}

export interface CoreUserParticipant {
  id: number;
  fullname: string;
  firstname?: string;
  lastname?: string;
  profileimageurl?: string;
  profileimageurlsmall?: string;
  lastaccess?: number;
  lastcourseaccess?: number;
}

/** A page of participants, and how many there are in all. */
export interface CoreUserParticipantsAnswer {
  participants: CoreUserParticipant[];
  total: number;
}

declare global {
  interface SiteFunctions {
    core_user_get_profile: SiteFunction<
      { userid: number; courseid?: number },
      CoreUserProfileRecord
    >;
    core_user_get_participants: SiteFunction<
      { courseid: number; offset: number; limit: number },
      CoreUserParticipantsAnswer
    >;
    core_user_search_participants: SiteFunction<
      { courseid: number; search: string; offset: number; limit: number },
      CoreUserParticipantsAnswer
    >;
    core_user_view_user_profile: SiteFunction<
      { userid: number; courseid?: number },
      { status: boolean; warnings?: SiteWarning[] }
    >;
    core_user_view_user_list: SiteFunction<
      { courseid: number },
      { status: boolean; warnings?: SiteWarning[] }
    >;
    /** The preferences of the person who is signed in, by name: the ones asked for, or all. */
    core_user_get_preferences: SiteFunction<{ names?: string[] }, Record<string, string>>;
    /** A preference without a value is removed. `disablenotifications` switches all of them off, or on again. */
    core_user_update_preferences: SiteFunction<
      { preferences: { name: string; value?: string }[]; disablenotifications?: boolean },
      SiteDone
    >;
    /** Takes the picture from a draft area. */
    core_user_update_picture: SiteFunction<
      { userid: number; draftitemid: number },
      { profileimageurl: string }
    >;
  }
}
