import { CoreNetwork } from '@/platform/network';
import { notReachedError } from '@/services/sites/failures';
import { CoreUtils } from '@/services/util/utils';

/**
 * Opens the page on which people sign out of the site itself. Call it right after a tap: only then do browsers open a
 * window. Most sites ask there, and nobody else hears the answer.
 */
export async function signOutOnSite(siteUrl: string): Promise<void> {
  if (!CoreNetwork.isOnline()) {
    throw notReachedError();
  }
  await CoreUtils.openInBrowser(`${siteUrl}/login/logout.php`, { showBrowserWarning: false });
}
