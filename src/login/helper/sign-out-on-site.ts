import { CoreNetwork } from '@/platform/network';
import { forgetBrowserSession } from '@/services/sites/browser-sessions';
import { isNotReached, notReachedError } from '@/services/sites/failures';
import { CoreWS } from '@/services/sites/ws';
import { CoreUtils } from '@/services/util/utils';

/**
 * Opens the page on which people sign out of the site itself. Call it right after a tap: only then do browsers open a
 * window. Where the site doesn't answer, the browser still counts as signed in.
 */
export async function signOutOnSite(siteUrl: string): Promise<void> {
  if (!CoreNetwork.isOnline()) {
    throw notReachedError();
  }
  // Asked first: phones put the app to sleep behind the window.
  const isReached = CoreWS.getPublicConfig(siteUrl).then(
    () => true,
    (error) => !isNotReached(error),
  );
  await CoreUtils.openInBrowser(`${siteUrl}/login/logout.php`, { showBrowserWarning: false });
  if (await isReached) {
    await forgetBrowserSession(siteUrl);
  }
}
