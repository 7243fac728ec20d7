import type { CoreStoredSiteEntry } from '@/services/sites/stored-sites';
import type { CoreSiteInfoRecord } from '@/services/sites/site.contract';

/** The shapes in which sites and the app describe somebody. */
export interface CoreUserAvatarUser {
  id?: number;
  userid?: number;
  fullname?: string;
  userfullname?: string;
  firstname?: string;
  lastname?: string;
  profileimageurl?: string | null;
  userprofileimageurl?: string | null;
  userpictureurl?: string | null;
  profileimageurlsmall?: string | null;
  urls?: { profileimage?: string };
  courseid?: number;
  isonline?: boolean | number | null;
  /** Seconds. */
  lastaccess?: number | null;
}

export type CoreUserAvatarSite = Partial<CoreStoredSiteEntry> | Partial<CoreSiteInfoRecord>;

/** The address of the person's picture, wherever the record has it. */
export function pictureOf(user: CoreUserAvatarUser): string | undefined {
  return (
    user.profileimageurl ||
    user.userprofileimageurl ||
    user.userpictureurl ||
    user.profileimageurlsmall ||
    user.urls?.profileimage
  );
}

/** The person who uses a site, described like any other. */
export function userOfSite(site: CoreUserAvatarSite): CoreUserAvatarUser {
  const { fullname, firstname, lastname, userpictureurl } = site;
  const id =
    ('userid' in site ? site.userid : undefined) ?? ('userId' in site ? site.userId : undefined);

  return { id, fullname, firstname, lastname, userpictureurl };
}
