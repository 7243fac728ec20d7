import { Location } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreRedirectData } from '@/services/sites/redirect';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { type CoreNavigationOptions, CoreNavigator } from './navigator';
import { addTextsToPath, CorePageParams } from './page-params';
import { isWithin, MAIN_MENU_PATH, mainMenuTabOf, pathOf } from './paths';

/**
 * Follows a redirect that was given to the main menu, once: after its first tab is shown, so that the way back leads
 * there. The redirect comes as parameters of "/main", or in its address, where it doesn't stay.
 */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuRedirect {
  private readonly router = inject(Router);
  private readonly location = inject(Location);
  private readonly pageParams = inject(CorePageParams);

  constructor() {
    this.router.events.subscribe((event) => {
      if (
        !(event instanceof NavigationEnd) ||
        !isWithin(pathOf(event.urlAfterRedirects), MAIN_MENU_PATH)
      ) {
        return;
      }

      this.takeFromAddress();
      const redirect = this.pageParams.get(MAIN_MENU_PATH);
      if (redirect && mainMenuTabOf(event.urlAfterRedirects)) {
        this.pageParams.delete(MAIN_MENU_PATH);
        this.follow(redirect).catch((error) => CoreDomUtils.showErrorModal(error));
      }
    });
  }

  private takeFromAddress(): void {
    const { redirectPath, redirectOptions, urlToOpen } =
      this.router.routerState.snapshot.root.queryParams;
    if (!redirectPath && !urlToOpen) {
      return;
    }

    this.pageParams.store(MAIN_MENU_PATH, { redirectPath, redirectOptions, urlToOpen });
    this.location.replaceState(pathOf(this.location.path()), '', this.location.getState());
  }

  private async follow({
    redirectPath,
    redirectOptions,
    urlToOpen,
  }: CoreRedirectData): Promise<void> {
    if (redirectPath) {
      // From an address, options come as a text.
      await (typeof redirectOptions === 'string'
        ? CoreNavigator.navigateToSitePath(addOptions(redirectPath, redirectOptions))
        : CoreNavigator.navigateToSitePath(redirectPath, redirectOptions));
    }
    if (urlToOpen) {
      await CoreSites.visitLink(urlToOpen);
    }
  }
}

/**
 * The address of the page, as somebody could have typed it: with the texts and numbers among the options. Anybody can send
 * a link, so records in it don't reach the page, and nothing counts as given by the app.
 */
function addOptions(path: string, options: string): string {
  const params = CoreText.parseJSON<CoreNavigationOptions | null>(options)?.params ?? {};
  const texts = Object.entries(params).filter(([, value]) =>
    ['string', 'number'].includes(typeof value),
  );

  return addTextsToPath(path, texts);
}
