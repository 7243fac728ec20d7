import type { CoreSiteBranding } from '../styles/branding.contract';
import type { SiteFunction } from './protocol.contract';

/** What a site tells about itself before anybody signs in. */
export interface CoreSitePublicConfigRecord {
  wwwroot: string;
  httpswwwroot?: string;
  sitename: string;
  /** 1: with a form in the app, 2: in the browser, 3: in a browser inside the app. */
  typeoflogin: number;
  launchurl?: string;
  authinstructions?: string;
  /** "email" when people may sign up by e-mail. */
  registerauth?: string;
  showloginform?: number;
  rememberusername?: number;
  guestlogin?: number;
  forgottenpasswordurl?: string;
  identityproviders?: CoreSiteIdentityProvider[];
  supportname?: string;
  supportemail?: string;
  supportpage?: string;
  country?: string;
  agedigitalconsentverification?: boolean;
  logourl?: string;
  compactlogourl?: string;
  tool_mobile_qrcodetype?: number;
  tool_mobile_disabledfeatures?: string;
  /** The oldest version of this app that the site accepts, as in "4.5.0". */
  tool_mobile_minimumversion?: string;
  /** Changes to the app's configuration while the site is used. */
  tool_mobile_appconfig?: Record<string, unknown>;
  /** How the app should look. People who are signed in get the same in the site's configuration, as JSON. */
  tool_mobile_branding?: CoreSiteBranding;
}

export interface CoreSiteIdentityProvider {
  name: string;
  iconurl?: string;
  url: string;
}

declare global {
  interface SiteFunctions {
    tool_mobile_get_public_config: SiteFunction<Record<never, never>, CoreSitePublicConfigRecord>;
  }
}
