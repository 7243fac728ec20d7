/**
 * What a change builds on. The site refuses a change when there is a newer version of the item, so that nobody overwrites
 * unseen what others have written meanwhile.
 */
export interface SiteChangeBase {
  /** The time of the version that the person saw before, in seconds; 0 when there was nothing. Later versions have later times. */
  timemodified: number;
  /** The same for all changes that somebody makes without looking at the site's version again. */
  editid: string;
}

/** What something new is sent with: whoever goes on with it before the site has told of it changes it with the same `editid`. */
export type SiteEditId = Partial<Pick<SiteChangeBase, 'editid'>>;
