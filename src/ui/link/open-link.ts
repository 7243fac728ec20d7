import { CoreContentLinksHelper } from '@/services/delegates/links/links-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';

export interface OpenLinkOptions {
  /** Offer the address to the app's own screens first. */
  capture?: boolean;
  /** False: open a page of the site without signing in there. */
  autoLogin?: boolean;
  /** Open it inside the app, not in the system's browser. */
  inApp?: boolean;
  /** False: say nothing before the app is left. */
  showBrowserWarning?: boolean;
  /** The site that the link belongs to; the current one when absent. */
  siteId?: string;
}

/** Opens what a tapped link leads to, and tells when that can't be done. */
export async function openLink(url: string, options: OpenLinkOptions = {}): Promise<void> {
  try {
    await open(url, options);
  } catch (error) {
    await CoreDomUtils.showErrorModal(error);
  }
}

async function open(url: string, options: OpenLinkOptions): Promise<void> {
  if (!CoreUrl.isAllowed(url, 'link')) {
    throw new CoreError(Translate.instant('core.errorlinknotallowed'));
  }
  if (CoreUrl.isLocalFileUrl(url)) {
    return CoreUtils.openFile(url);
  }

  const site = options.siteId
    ? await CoreUtils.ignoreErrors(CoreSites.getSite(options.siteId))
    : CoreSites.getCurrentSite();
  if (
    options.capture &&
    (await CoreContentLinksHelper.handleLink(url, undefined, false, false, site?.id))
  ) {
    return;
  }

  const address = await addressFor(url, site, options);
  if (options.inApp) {
    await CoreUtils.openInApp(address);
  } else {
    // Mail and phone links open an app, which asks by itself.
    const isAsked = options.showBrowserWarning !== false && CoreUrl.isHttpURL(url);
    await CoreUtils.openInBrowser(address, { showBrowserWarning: isAsked });
  }
}

/** Files of the site open with the person's file key, and its pages with a sign-in. */
async function addressFor(
  url: string,
  site: CoreSite | undefined,
  { autoLogin }: OpenLinkOptions,
): Promise<string> {
  if (!site?.containsUrl(url) || autoLogin === false) {
    return url;
  }

  return CoreUrl.isPluginFileUrl(url)
    ? site.checkAndFixPluginfileURL(url)
    : site.getAutoLoginUrl(url);
}
