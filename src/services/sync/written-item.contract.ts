/** An activity in which people write items. */
export interface SiteActivityWithItems {
  /** Its own id, not that of its module. */
  id: number;
  cmid: number;
  name: string;
  /** Whether the caller may write one. */
  canadd: boolean;
}

/** What the site tells of everything that people write and can change. */
export interface SiteWrittenItem {
  id: number;
  userid: number;
  userfullname: string;
  userpictureurl?: string;
  /** In seconds. */
  timecreated: number;
  timemodified: number;
  /** Whether the caller may change it. */
  canedit: boolean;
}
