import type { CoreSiteCheck } from '@/services/sites/site-check';
import { CoreSites } from '@/services/sites/sites';

let early: { siteUrl: string; check: Promise<CoreSiteCheck> } | undefined;

/** Asks a site how people sign in, while the page that needs to know is still being made. */
export function checkSiteEarly(siteUrl: string): void {
  const check = checkFixedSite(siteUrl);
  // Whoever takes the answer tells about a failure.
  check.catch(() => undefined);
  early = { siteUrl, check };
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
