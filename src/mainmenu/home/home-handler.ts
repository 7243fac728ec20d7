import { Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { makeSingleton } from '@/platform/singleton';
import {
  CoreMainMenuDisplayData,
  CoreMainMenuHandler,
  CoreMainMenuHomeDelegate,
} from '@/services/delegates/main-menu-delegate';

/** The main menu waits for its tabs. A site that takes longer to say what is on one has the tab. In milliseconds. */
export const HOME_TAB_TIMEOUT = 3000;

/** The tab of the main menu that holds the home tabs. A site without any of them doesn't have it. */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuHomeHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = 'home';

  readonly name = 'CoreHome';
  readonly priority = 1000;
  private readonly data: CoreMainMenuDisplayData = {
    icon: 'fas-gauge-high',
    title: 'core.mainmenu.home',
    page: CoreMainMenuHomeHandlerService.PAGE_NAME,
    class: 'core-home-handler',
  };

  async isEnabled(): Promise<boolean> {
    return (await this.getHomeTabs()).length > 0;
  }

  /** The home tabs that the current site has. */
  async getHomeTabs(): Promise<CoreMainMenuDisplayData[]> {
    // Both delegates hear of a new account in the same moment: the other one may not have begun yet.
    await Promise.resolve();
    await CoreMainMenuHomeDelegate.ready();

    return firstValueFrom(CoreMainMenuHomeDelegate.getHandlersObservable());
  }

  getDisplayData(): CoreMainMenuDisplayData {
    return this.data;
  }
}

export const CoreMainMenuHomeHandler = makeSingleton(CoreMainMenuHomeHandlerService);
