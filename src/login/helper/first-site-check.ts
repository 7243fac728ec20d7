import type { CoreSiteCheck } from '@/services/sites/site-check';
import { CoreSites } from '@/services/sites/sites';
import { CoreSitesFactory } from '@/services/sites/sites-factory';
import { currentLocale } from '@/services/util/numbers';
import { CoreWait } from '@/services/util/wait';

/** A page that comes later than this asks anew: the connection may be back. In milliseconds. */
const FRESH = 5000;

let early: { siteUrl: string; check: Promise<CoreSiteCheck> } | undefined;

/** Asks a site how people sign in, while the page that needs to know is still being made. */
export function checkSiteEarly(address: string): void {
  const siteUrl = CoreSitesFactory.makeUnauthenticatedSite(address).getURL();
  const check = checkFixedSite(siteUrl);
  // Whoever takes the answer tells about a failure.
  check.catch(() => undefined);
  early = { siteUrl, check };
  void CoreWait.wait(FRESH).then(() => (early = undefined));
}

/** Asks a site whose address isn't typed how people sign in, unless it was asked early. */
export async function checkKnownSite(siteUrl: string): Promise<CoreSiteCheck> {
  const asked = early?.siteUrl === siteUrl ? early.check : undefined;
  early = undefined;
  const known = await asked;

  // The person's own choice of a language comes later than the browser's.
  return known?.language === currentLocale() ? known : checkFixedSite(siteUrl);
}

function checkFixedSite(siteUrl: string): Promise<CoreSiteCheck> {
  return CoreSites.checkSite(siteUrl, siteUrl.startsWith('http://') ? 'http://' : undefined);
}
