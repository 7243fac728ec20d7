import type { SiteFunction } from './protocol.contract';

/** What a site tells about itself and the person who is signed in. */
export interface CoreSiteInfoRecord {
  sitename: string;
  siteurl: string;
  /** As in "4.5" or "4.0.8". */
  release: string;
  theme: string;
  /** The id of the course that stands for the site's front page. */
  sitehomeid: number;
  userid: number;
  username: string;
  fullname: string;
  firstname: string;
  lastname: string;
  userpictureurl: string;
  lang?: string;
  /** The page that this person wants to see first. */
  userhomepage?: number;
  userissiteadmin?: boolean;
  /** Space for private files, in bytes. */
  userquota?: number;
  /** The largest file that may be sent, in bytes; 0 or absent when unknown. */
  usermaxuploadfilesize?: number;
  usercanmanageownfiles?: boolean;
  downloadfiles?: boolean;
  uploadfiles?: boolean;
  /** Opens files for elements that can't send headers, and nothing else. Absent when the site doesn't hand one out. */
  userprivateaccesskey?: string;
  /** The functions that this person may call. */
  functions: string[];
  /** Optional features that are on, such as "messaging". */
  advancedfeatures?: string[];
}

/** Settings of a site, by name. */
export type CoreSiteConfigRecord = Record<string, string>;

export interface CoreSiteLoginKey {
  /** Signs in once and then shows the page in its parameter "urltogo", which has to lie inside the site. */
  loginurl: string;
  /** When the address stops working. */
  expires: number;
}

/** What became of a write whose answer got lost. One that wasn't done won't be, should it still arrive. */
export type CoreSiteWriteOutcome = { done: true; answer: unknown } | { done: false };

declare global {
  interface SiteFunctions {
    core_site_get_info: SiteFunction<Record<never, never>, CoreSiteInfoRecord>;
    core_site_get_config: SiteFunction<Record<never, never>, CoreSiteConfigRecord>;
    /** The site's time, in seconds. */
    core_site_get_time: SiteFunction<Record<never, never>, { timenow: number }>;
    /** Asks by the key that the write was sent with. */
    core_site_get_write_outcome: SiteFunction<{ key: string }, CoreSiteWriteOutcome>;
    /** An address that opens the site's own pages signed in. Needs the private token beside the session. */
    tool_mobile_create_login_key: SiteFunction<{ privatetoken: string }, CoreSiteLoginKey>;
  }
}
