import type { SiteFunction } from '../../sites/protocol.contract';

/** When parts of a module last changed, such as its "configuration" and its "contentfiles". */
export interface CoreCourseModuleUpdates {
  cmid: number;
  updates: { name: string; time: number }[];
}

declare global {
  interface SiteFunctions {
    core_course_get_updates: SiteFunction<{ courseid: number }, CoreCourseModuleUpdates[]>;
  }
}
