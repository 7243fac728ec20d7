import { CoreSiteError } from '@/services/errors/errors';
import type { CoreSiteCheck } from '@/services/sites/site-check';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreLoginHelper } from '../../login-helper';

/** Finds the site at an address, or the one that the address of a page belongs to. */
export async function findSite(address: string): Promise<CoreSiteCheck> {
  try {
    return await CoreSites.checkSite(address);
  } catch (error) {
    const guess = CoreUrl.guessTavrekDomain(address);
    if (!guess || isSame(guess, address) || isRefusal(error)) {
      throw error;
    }

    // Whoever typed no protocol may mean either.
    const hasProtocol = !!CoreUrl.getUrlProtocol(address);
    const site = hasProtocol ? guess : CoreUrl.removeUrlParts(guess, 'protocol');

    return CoreSites.checkSite(site).catch(() => {
      // People know the address that they typed, not the guessed one.
      throw error;
    });
  }
}

function isSame(guess: string, address: string): boolean {
  return guess === CoreUrl.formatURL(address).toLowerCase();
}

/** A site that says no is the right one: another one must not take its place. */
function isRefusal(error: unknown): boolean {
  return error instanceof CoreSiteError && CoreLoginHelper.isAppUnsupportedError(error);
}
