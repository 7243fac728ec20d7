import { inject, Injectable } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';

import { isWithin, MAIN_MENU_PATH, mainMenuTabOf, pathOf } from './paths';

/**
 * Remembers on which page each tab of the main menu was left. Ionic would return to the outer page alone, and forget
 * which of its inner tabs was open.
 */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuTabs {
  private readonly router = inject(Router);
  private readonly lastAddresses = new Map<string, string>();

  constructor() {
    this.router.events.subscribe((event) => {
      if (event instanceof NavigationEnd && this.current) {
        this.lastAddresses.set(this.current, event.urlAfterRedirects);
      }
    });
  }

  /** The tab shown, as it stands in the address. */
  get current(): string | undefined {
    // Asked with each look at the menu, and `router.url` would be put together anew each time.
    return mainMenuTabOf(this.router.routerState.snapshot.url);
  }

  /** The page that the tab opens on. */
  addressOf(tab: string): string {
    return this.lastAddresses.get(tab) ?? `${MAIN_MENU_PATH}/${tab}`;
  }

  /** The page at this path is gone: its tab opens on the next one, or on its own first page. */
  forgetPage(path: string, nextPath = ''): void {
    const tab = mainMenuTabOf(path);
    if (tab && isWithin(pathOf(this.addressOf(tab)), path)) {
      this.lastAddresses.set(tab, mainMenuTabOf(nextPath) ? nextPath : `${MAIN_MENU_PATH}/${tab}`);
    }
  }

  forget(): void {
    this.lastAddresses.clear();
  }
}
