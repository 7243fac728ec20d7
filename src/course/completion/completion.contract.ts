import type { SiteFunction, SiteWarning } from '../../services/sites/protocol.contract';

/** Something that completes a course. */
export interface CoreCourseCompletionCriterion {
  /** "self" when the person says that they are done; else what the site looks at. */
  criterion: 'self' | 'activity' | 'grade' | 'date' | 'role';
  complete: boolean;
  /** Seconds; 0 when it isn't complete. */
  timecompleted?: number;
  /** As the site words it. Texts may hold markup. */
  details: { type: string; criteria: string; requirement: string; status: string };
}

/** How far somebody is in a course. */
export interface CoreCourseCompletionRecord {
  completed: boolean;
  /** 1 when all criteria are required, 2 when any one is enough. */
  aggregation: number;
  completions: CoreCourseCompletionCriterion[];
}

declare global {
  interface SiteFunctions {
    /** Refuses with "notenroled" when nobody follows how far the person is. */
    core_completion_get_course_completion_status: SiteFunction<
      { courseid: number; userid: number },
      CoreCourseCompletionRecord
    >;
    core_completion_mark_course_self_completed: SiteFunction<
      { courseid: number },
      { status: boolean; warnings?: SiteWarning[] }
    >;
  }
}
