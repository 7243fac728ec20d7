import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

export interface AddonModUrlRecord {
  /** The link's own id, not that of its module. */
  id: number;
  cmid: number;
  name: string;
  intro: string;
  externalurl: string;
  /** One of the `RESOURCELIB_DISPLAY_...` values. */
  display: number;
  /** Further settings, as PHP serialises them. */
  displayoptions?: string;
}

declare global {
  interface SiteFunctions {
    mod_url_get_url: SiteFunction<{ cmid: number }, AddonModUrlRecord>;
    /** By the link's own id. */
    mod_url_view_url: SiteFunction<{ urlid: number }, SiteDone>;
  }
}
