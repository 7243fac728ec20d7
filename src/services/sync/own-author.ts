import { CoreSites } from '../sites/sites';
import type { SiteWrittenItem } from './written-item.contract';

/** Who is signed in, as the site names the authors of items. */
export async function getOwnAuthor(
  siteId: string,
): Promise<Pick<SiteWrittenItem, 'userid' | 'userfullname' | 'userpictureurl'>> {
  const { userid, fullname, userpictureurl } = (await CoreSites.getSite(siteId)).getInfo()!;

  return { userid, userfullname: fullname, userpictureurl };
}
