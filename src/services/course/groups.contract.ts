import type { SiteFunction } from '../sites/protocol.contract';

export interface CoreGroup {
  id: number;
  name: string;
}

/** How an activity keeps groups apart, and which of them somebody may see. */
export interface CoreActivityGroups {
  /** 0: not at all. 1: groups don't see each other. 2: they do. */
  groupmode: number;
  groups: CoreGroup[];
  /** Whether the person may see everybody together, whatever the mode. */
  canaccessallgroups: boolean;
}

declare global {
  interface SiteFunctions {
    /** For the caller, unless a teacher asks for somebody else. */
    core_group_get_activity_groups: SiteFunction<
      { cmid: number; userid?: number },
      CoreActivityGroups
    >;
    /** The caller's groups in a course; all of them for its teachers. */
    core_group_get_user_groups: SiteFunction<{ courseid: number }, { groups: CoreGroup[] }>;
  }
}
