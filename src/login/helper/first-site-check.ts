import type { CoreSiteCheck } from '@/services/sites/site-check';
import { CoreSites } from '@/services/sites/sites';
import { CoreSitesFactory } from '@/services/sites/sites-factory';

let early: { siteUrl: string; check: Promise<CoreSiteCheck> } | undefined;

/** Asks a site how people sign in, while the page that needs to know is still being made. */
export function checkSiteEarly(address: string): void {
  const siteUrl = CoreSitesFactory.makeUnauthenticatedSite(address).getURL();
  const check = checkFixedSite(siteUrl);
  early = { siteUrl, check };
  // A page that comes later asks anew: the connection may be back.
  check.catch(() => (early = undefined));
}

/** Asks a site whose address isn't typed how people sign in, unless it was asked early. */
export function checkKnownSite(siteUrl: string): Promise<CoreSiteCheck> {
  const known = early;
  early = undefined;

  return known?.siteUrl === siteUrl ? known.check : checkFixedSite(siteUrl);
}

function checkFixedSite(siteUrl: string): Promise<CoreSiteCheck> {
  return CoreSites.checkSite(siteUrl, siteUrl.startsWith('http://') ? 'http://' : undefined);
}
