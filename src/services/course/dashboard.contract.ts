import type { SiteFunction } from '../sites/protocol.contract';

/** A block on one of the person's own pages. */
export interface CoreCoursesDashboardBlock {
  /** 0 when the block is part of the page itself. */
  instanceid: number;
  /** The kind of block, as in "timeline". */
  name: string;
  /** The part of the page where the site shows it, as in "content" or "side-pre". */
  region: string;
  visible: boolean;
  /** Markup that the site has made. */
  contents?: { title: string; content: string; footer: string };
  /** Of the overview of courses: choices of courses beside the usual ones. */
  customfilters?: { name: string; courseids: number[] }[];
}

declare global {
  interface SiteFunctions {
    /** `mypage` is "__default" for the dashboard or "__courses"; sites before 4.0 only have the first. */
    core_block_get_dashboard_blocks: SiteFunction<
      { returncontents?: boolean; mypage?: string; userid?: number },
      { blocks?: CoreCoursesDashboardBlock[] }
    >;
  }
}
