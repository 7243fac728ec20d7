import type { SiteFunction } from '../../services/sites/protocol.contract';

/** An activity that the caller has opened. */
export interface AddonBlockRecentlyAccessedItemRecord {
  cmid: number;
  name: string;
  modname: string;
  courseid: number;
  coursename: string;
  /** Its page on the site. */
  viewurl: string;
  iconurl: string;
  purpose: string;
  /** Whether the icon has colours of its own. */
  branded: boolean;
}

declare global {
  interface SiteFunctions {
    /** At most `limit` of them, the latest first. */
    block_recentlyaccesseditems_get_recent_items: SiteFunction<
      { limit: number },
      AddonBlockRecentlyAccessedItemRecord[]
    >;
  }
}
