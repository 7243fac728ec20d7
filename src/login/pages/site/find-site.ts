import { CoreSiteError } from '@/services/errors/errors';
import { SiteClosedError } from '@/services/sites/failures';
import type { CoreSiteCheck } from '@/services/sites/site-check';
import { CoreSites } from '@/services/sites/sites';
import { isPageOfSite } from '@/services/text/site-address';
import { CoreUrl } from '@/services/text/url';
import { CoreLoginHelper } from '../../login-helper';

export interface FoundSite {
  check: CoreSiteCheck;
  /** Whether it is at another address than the one that was typed, so that people have to be asked. */
  isOther: boolean;
}

/** Finds the site at a typed address, or the one that the address of a page belongs to. Listed sites have no other one. */
export async function findSite(address: string, isListed: boolean): Promise<FoundSite> {
  try {
    return { check: await CoreSites.checkSite(address), isOther: false };
  } catch (error) {
    const guess = CoreUrl.guessTavrekDomain(address);
    if (isListed || !guess || CoreUrl.sameDomainAndPath(guess, address) || isRefusal(error)) {
      throw error;
    }

    // Whoever typed no protocol may mean either.
    const hasProtocol = !!CoreUrl.getUrlProtocol(address);
    const site = hasProtocol ? guess : CoreUrl.removeUrlParts(guess, 'protocol');
    const check = await CoreSites.checkSite(site).catch(() => {
      // People know the address that they typed, not the guessed one.
      throw error;
    });

    return { check, isOther: !isPageOfSite(address) };
  }
}

/** A site that says no, or not now, is the right one: another one must not take its place. */
function isRefusal(error: unknown): boolean {
  if (error instanceof SiteClosedError) {
    return true;
  }

  return error instanceof CoreSiteError && CoreLoginHelper.isAppUnsupportedError(error);
}
