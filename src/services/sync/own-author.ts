import { CoreSites } from '../sites/sites';

/** Who is signed in, as the site names the authors of items. */
export async function getOwnAuthor(
  siteId: string,
): Promise<{ userid: number; userfullname: string; userpictureurl?: string }> {
  const { userid, fullname, userpictureurl } = (await CoreSites.getSite(siteId)).getInfo()!;

  return { userid, userfullname: fullname, userpictureurl };
}
