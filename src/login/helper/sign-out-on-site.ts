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
  await CoreUtils.openInBrowser(`${siteUrl}/login/logout.php`, { showBrowserWarning: false });

  const isReached = await CoreWS.getPublicConfig(siteUrl).then(
    () => true,
    (error) => !isNotReached(error),
  );
  if (isReached) {
    await forgetBrowserSession(siteUrl);
  }
}
