import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

export interface AddonModLtiRecord {
  /** The tool's own id, not that of its module. */
  id: number;
  cmid: number;
  name: string;
  intro: string;
}

/** What signs somebody in at a tool. It is good for a moment, and for the tool alone. */
export interface AddonModLtiLaunchData {
  /** The tool's address, to which the parameters are posted. */
  endpoint: string;
  parameters: { name: string; value: string }[];
}

declare global {
  interface SiteFunctions {
    mod_lti_get_tools_by_courses: SiteFunction<
      { courseids: number[] },
      { tools: AddonModLtiRecord[] }
    >;
    /** Both by the tool's own id. */
    mod_lti_get_launch_data: SiteFunction<{ toolid: number }, AddonModLtiLaunchData>;
    mod_lti_view_tool: SiteFunction<{ toolid: number }, SiteDone>;
  }
}
