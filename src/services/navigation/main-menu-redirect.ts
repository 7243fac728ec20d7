import { Location } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreRedirectData } from '@/services/sites/redirect';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreNavigator } from './navigator';
import { CorePageParams } from './page-params';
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

  private async follow(redirect: CoreRedirectData): Promise<void> {
    if (redirect.redirectPath) {
      const options: unknown = redirect.redirectOptions;
      await CoreNavigator.navigateToSitePath(redirect.redirectPath, {
        // From an address, they come as a text.
        ...(typeof options === 'string' ? CoreText.parseJSON(options) : redirect.redirectOptions),
        // An address may not sign people in to another account.
        siteId: undefined,
      });
    }
    if (redirect.urlToOpen) {
      await CoreSites.visitLink(redirect.urlToOpen);
    }
  }
}
