import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

export interface AddonModPageRecord {
  /** The page's own id, not that of its module. */
  id: number;
  cmid: number;
  /** Markup, with the addresses of its files. */
  content: string;
  timemodified: number;
}

declare global {
  interface SiteFunctions {
    mod_page_get_page: SiteFunction<{ cmid: number }, AddonModPageRecord>;
    /** By the page's own id. */
    mod_page_view_page: SiteFunction<{ pageid: number }, SiteDone>;
  }
}
