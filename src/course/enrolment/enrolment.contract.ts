import type { SiteFunction, SiteWarning } from '../../services/sites/protocol.contract';

/** One way into a course. */
export interface CoreEnrolmentMethod {
  id: number;
  courseid: number;
  /** "self" and "guest" work in the app; for others, such as "fee", people go to the site's own page. */
  type: string;
  name: string;
  /** Whether this person can come in by it now. */
  isopen: boolean;
  /** Whether the site first asks for a key or a password. */
  needskey: boolean;
}

interface Done {
  status: boolean;
  warnings?: SiteWarning[];
}

declare global {
  interface SiteFunctions {
    core_enrol_get_course_methods: SiteFunction<{ courseid: number }, CoreEnrolmentMethod[]>;
    /** Makes the person a student of the course. Says yes too when they are one already. */
    enrol_self_join_course: SiteFunction<{ methodid: number; password?: string }, Done>;
    /** Lets the person look inside from now on. */
    enrol_guest_enter_course: SiteFunction<{ methodid: number; password: string }, Done>;
  }
}
