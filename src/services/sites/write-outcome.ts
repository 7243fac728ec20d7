import type { CoreAuthenticatedSite } from './authenticated-site';
import type { CoreSiteWriteOutcome } from './site.contract';

type Site = Pick<CoreAuthenticatedSite, 'write' | 'wsAvailable'>;

/** Whether the site does a write with a key only once, and tells what became of it. */
export const canTellOutcomes = (site: Site) => site.wsAvailable('core_site_get_write_outcome');

/** What became of a write. One that wasn't done never will be. Nothing where sites can't tell. */
export async function getWriteOutcome(
  site: Site,
  key: string,
): Promise<CoreSiteWriteOutcome | undefined> {
  return canTellOutcomes(site)
    ? site.write('core_site_get_write_outcome', { key }, { onlyAsks: true, canRepeat: true })
    : undefined;
}
