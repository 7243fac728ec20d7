import { Injectable } from '@angular/core';

import { CoreNativePlugins } from '@/platform/native-plugins';
import { makeSingleton } from '@/platform/singleton';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import type { CoreSite } from '@/services/sites/site';
import { parseUrl } from '@/services/text/parse-url';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';

/** A foreign page may do all that it needs, except to lead the whole app elsewhere. */
const SANDBOX =
  'allow-downloads allow-forms allow-modals allow-popups allow-popups-to-escape-sandbox allow-presentation allow-same-origin allow-scripts';

/** Knows what pages in frames need, and which ones can't be shown in a frame. */
@Injectable({ providedIn: 'root' })
export class CoreIframeUtilsProvider {
  /** Prepares a frame for an address. Call it before the frame gets the address, and again before it gets another. */
  treatFrame(frame: HTMLIFrameElement, _isSubframe = false, url = frame.src): void {
    // The browser's own viewer doesn't start in a sandbox. What a file of this device holds is known.
    if (isPdf(url) && CoreUrl.isLocalFileUrl(url)) {
      frame.removeAttribute('sandbox');
    } else {
      frame.setAttribute('sandbox', SANDBOX);
    }
  }

  /** Whether an address can only be opened outside the app, and the text of the button that does so. */
  frameShouldLaunchExternal(url: string): { launchExternal: boolean; label: string } {
    const address = parseUrl(url, document.baseURI);
    // Browsers show no unprotected pages inside a protected one.
    const isUnprotected =
      address?.protocol === 'http:' &&
      !/(^|\.)localhost$/.test(address.hostname) &&
      address.origin !== location.origin;
    const isOther = !CoreUrl.isAllowed(url, 'frame') && CoreUrl.isAllowed(url, 'link');

    return {
      launchExternal: isUnprotected || isOther || this.isForeignPdf(url),
      label: Translate.instant('core.openinbrowser'),
    };
  }

  /**
   * Whether an address promises a document that frames can't show: its viewer needs a frame without sandbox, and a page in
   * its place could lead the whole app elsewhere.
   */
  isForeignPdf(url: string): boolean {
    return isPdf(url) && !CoreUrl.isLocalFileUrl(url);
  }

  /** Opens the address outside the app; pages of the site signed in. */
  async frameLaunchExternal(url: string, { site }: { site?: CoreSite } = {}): Promise<void> {
    if (!CoreUrl.isAllowed(url, 'link')) {
      throw new CoreError(Translate.instant('core.errorlinknotallowed'));
    }
    if (CoreUrl.isLocalFileUrl(url)) {
      await CoreUtils.openFile(url);
    } else {
      await CoreUtils.openInBrowser(site ? await site.getAutoLoginUrl(url) : url);
    }
  }

  /** Whether the device keeps cookies from frames until somebody allows them. */
  shouldDisplayHelp(): boolean {
    return !!CoreNativePlugins.plugin('frames')?.needsCookiePermission();
  }

  /** Whether to offer help beside a page: many pages refuse to be shown in a frame, and nobody is told. */
  shouldDisplayHelpForUrl(url: string): boolean {
    return (
      CoreUrl.isHttpURL(url) && !CoreUrl.getYoutubeEmbedUrl(url) && !CoreUrl.isVimeoVideoUrl(url)
    );
  }

  /** Makes the cookies for an address known to frames. Browsers do so themselves. */
  async fixIframeCookies(url: string): Promise<void> {
    await CoreNativePlugins.plugin('frames')?.shareCookies(url);
  }

  /** Says why a page may not show. Answers whether to open it in the browser. */
  openIframeHelpModal(): Promise<boolean> {
    return CoreUtils.promiseWorks(
      CoreDomUtils.showConfirm(
        Translate.instant('core.iframehelptext'),
        Translate.instant('core.iframehelp'),
        Translate.instant('core.openinbrowser'),
      ),
    );
  }

  /** Installs the scripts that frames need in the web view of iOS. */
  injectiOSScripts(target: Window): void {
    CoreNativePlugins.plugin('frames')?.installScripts(target);
  }
}

const isPdf = (url: string) => /\.pdf$/i.test(CoreUrl.removeUrlParts(url, ['query', 'fragment']));

export const CoreIframeUtils = makeSingleton(CoreIframeUtilsProvider);
