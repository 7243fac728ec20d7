import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreContentLinksHelper } from '@/services/delegates/links/links-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreError } from '@/services/errors/errors';
import { CoreFileHelper } from '@/services/files/file-helper';
import { Translate } from '@/services/lang/translate';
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
  /** What a file behind the link belongs to. */
  component?: string;
  componentId?: string | number;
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
  if (options.capture && (await openInApp(url, site?.id))) {
    return;
  }

  if (site?.containsUrl(url) && CoreUrl.isPluginFileUrl(url)) {
    return openSiteFile(url, site.id, options);
  }

  const withSignIn = site && options.autoLogin !== false;
  const address = withSignIn ? await site.getAutoLoginUrl(url) : url;
  if (options.inApp) {
    await CoreUtils.openInApp(address);
  } else {
    // Mail and phone links open an app, which asks by itself.
    const isAsked = options.showBrowserWarning !== false && CoreUrl.isHttpURL(url);
    await CoreUtils.openInBrowser(address, { showBrowserWarning: isAsked });
  }
  if (CoreUrl.isHttpURL(url)) {
    // What follows the path may open somebody's room or document.
    const { origin, pathname } = new URL(url);
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.OPEN_LINK,
      link: origin + pathname,
    });
  }
}

/** Answers whether the app has a screen for it. Until that is there, people can only wait or give it up. */
function openInApp(url: string, siteId?: string): Promise<boolean> {
  return CoreLoadings.showErrand(() =>
    CoreContentLinksHelper.handleLink(url, undefined, true, false, siteId),
  );
}

/** Opens the copy on this device, so that it also works without a connection. */
function openSiteFile(
  url: string,
  siteId: string,
  { component, componentId }: OpenLinkOptions,
): Promise<void> {
  return CoreLoadings.showErrand(() =>
    CoreFileHelper.downloadAndOpenFile({ fileurl: url }, component, componentId, siteId),
  );
}
