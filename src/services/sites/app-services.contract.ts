import type { SiteDone, SiteFunction } from './protocol.contract';

/** A site as the site finder lists it. */
export interface CoreSiteListing {
  url: string;
  name?: string;
  alias?: string;
  city?: string;
  countrycode?: string;
  imageurl?: string;
}

// Offered by the app's own services, not by learning sites. None needs a login.
declare global {
  interface SiteFunctions {
    local_apps_find_sites: SiteFunction<{ search: string; appid: string }, CoreSiteListing[]>;
    local_apps_submit_feedback: SiteFunction<{ feedbacktext: string; appid: string }, SiteDone>;
    local_apps_report_error: SiteFunction<
      { appid: string; siteurl: string; errorcode?: string; errordetails?: string },
      SiteDone
    >;
  }
}
