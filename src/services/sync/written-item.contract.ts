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
