import { Injectable } from '@angular/core';

import {
  BrowserWindows,
  type InAppBrowserOptions,
  type InAppBrowserWindow,
} from '@/platform/browser-windows';
import { PrivateFiles } from '@/platform/private-files';
import { makeSingleton } from '@/platform/singleton';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreErrand } from './errand';

/** Opens pages outside the app's own screens. `CoreUtils` offers this to everybody. */
@Injectable({ providedIn: 'root' })
export class PagesOutsideProvider {
  async openInBrowser(url: string, isAsked: boolean): Promise<void> {
    this.checkAddress(url);
    await this.open(url, isAsked, () => BrowserWindows.openInBrowser(url));
  }

  async postInBrowser(url: string, fields: Record<string, string>): Promise<void> {
    if (!CoreUrl.isHttpURL(url)) {
      throw new CoreError(Translate.instant('core.errorlinknotallowed'));
    }
    await this.open(url, false, () => BrowserWindows.postInBrowser(url, fields));
  }

  async openInApp(url: string, options?: InAppBrowserOptions): Promise<void> {
    this.checkAddress(url);
    BrowserWindows.inApp?.close();
    await this.open(url, false, () => {
      const browser = BrowserWindows.openInApp(url, options);
      if (browser) {
        this.follow(browser);
      }
      return !!browser;
    });
  }

  async openFile(url: string): Promise<void> {
    if (!CoreUrl.isLocalFileUrl(url)) {
      throw new CoreError('Only files on this device can be opened like this');
    }
    const address = new URL(url, document.baseURI).href;
    await this.open(address, false, () => {
      PrivateFiles.tellOpening(CoreSites.getCurrentSiteId());
      return BrowserWindows.openInBrowser(address);
    });
  }

  private checkAddress(url: string): void {
    // Without a protocol, an address would lead to the app itself.
    if (!CoreUrl.isAbsoluteURL(url) || !CoreUrl.isAllowed(url, 'link')) {
      throw new CoreError(Translate.instant('core.errorlinknotallowed'));
    }
  }

  private async open(url: string, isAsked: boolean, openWindow: () => boolean): Promise<void> {
    if (CoreErrand.current?.isGivenUp) {
      return;
    }
    if (isAsked) {
      await this.ask(url);
    }
    if (openWindow()) {
      return;
    }
    // Browsers open windows only right after a tap. When the app had to fetch something first, a new one is needed.
    await this.ask(url);
    if (!openWindow()) {
      throw new CoreError(Translate.instant('core.erroropenpage'));
    }
  }

  private async ask(url: string): Promise<void> {
    const place = CoreUrl.isHttpURL(url) ? new URL(url).host : url;

    await CoreDomUtils.showConfirm(
      Translate.instant('core.leaveapp', { $a: place }),
      undefined,
      Translate.instant('core.openinbrowser'),
    );
  }

  private follow(browser: InAppBrowserWindow): void {
    BrowserWindows.inApp = browser;
    const subscriptions = [
      browser.loadStop.subscribe((page) => CoreEvents.trigger(CoreEvents.IAB_LOAD_STOP, page)),
      browser.message.subscribe((message) => CoreEvents.trigger(CoreEvents.IAB_MESSAGE, message)),
    ];
    browser.exit.subscribe(() => {
      subscriptions.forEach((subscription) => subscription.unsubscribe());
      if (BrowserWindows.inApp === browser) {
        BrowserWindows.inApp = undefined;
      }
      CoreEvents.trigger(CoreEvents.IAB_EXIT);
    });
  }
}

export const PagesOutside = makeSingleton(PagesOutsideProvider);
