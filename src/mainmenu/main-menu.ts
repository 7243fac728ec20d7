import { Injectable } from '@angular/core';
import { combineLatest, map, Observable } from 'rxjs';

import { CoreScreen } from '@/platform/screen';
import { makeSingleton } from '@/platform/singleton';
import { inUiZone } from '@/platform/ui-zone';
import {
  CoreMainMenuDelegate,
  type CoreMainMenuDisplayData,
} from '@/services/delegates/main-menu-delegate';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreDom } from '@/services/util/dom';
import { type CoreMainMenuCustomItem, readCustomItems } from './custom-items';

declare global {
  interface CoreEventsData {
    /** The class of the handler whose badge has changed, and its new count. */
    main_menu_handler_badge_updated: { handler: string; value: number; siteId: string };
  }
}

/** The least room of a tab button, in pixels. */
const BUTTON_WIDTH = 72;
const BUTTON_HEIGHT = 60;
/** More than these would be too narrow to read, and to hit with a thumb. */
const MOST_AT_BOTTOM = 4;

export interface CoreMainMenuEntries {
  /** Those with a tab button. */
  tabs: CoreMainMenuDisplayData[];
  /** All others, which the "more" page lists. */
  others: CoreMainMenuDisplayData[];
}

/** What the screens of the main menu share. */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuProvider {
  /** The path of the last tab, below that of the main menu. */
  static readonly MORE_PAGE_NAME = 'more';
  static readonly MAIN_MENU_HANDLER_BADGE_UPDATED = 'main_menu_handler_badge_updated';

  /** Resolves when the menu has drawn a page for the first time. What only adds to it, such as a badge, waits for that. */
  readonly firstPage = new Promise<void>((resolve) =>
    CoreEvents.on(CoreEvents.MAIN_HOME_LOADED, () => requestAnimationFrame(() => resolve())),
  );

  /** Where the tabs are: in reach of the thumb on phones that are held upright, else beside the page. */
  get tabsPlacement(): 'bottom' | 'side' {
    const isWide = CoreScreen.isLandscape && window.innerWidth > window.innerHeight;

    return CoreScreen.isTablet || isWide ? 'side' : 'bottom';
  }

  /** How many entries have room for a tab button of their own, beside the one for "more". */
  getNumItems(): number {
    const buttons =
      this.tabsPlacement === 'side'
        ? Math.floor(window.innerHeight / BUTTON_HEIGHT) - 1 // The account stands above them.
        : Math.min(Math.floor(window.innerWidth / BUTTON_WIDTH), MOST_AT_BOTTOM + 1);

    return Math.max(buttons - 1, 0);
  }

  /** The entries of the current site, highest priority first, and again when they or the window change. */
  getEntries(): Observable<CoreMainMenuEntries> {
    const windowSizes = new Observable<void>((subscriber) => {
      subscriber.next();
      const listener = CoreDom.onWindowResize(() => subscriber.next());
      return () => listener.off();
    });

    return combineLatest([CoreMainMenuDelegate.getHandlersObservable(), windowSizes]).pipe(
      map(([entries]) => {
        const tabs = entries.filter(({ onlyInMore }) => !onlyInMore).slice(0, this.getNumItems());
        return { tabs, others: entries.filter((entry) => !tabs.includes(entry)) };
      }),
      // Site plug-ins register theirs from scripts.
      inUiZone,
    );
  }

  /** The entries that the site's administrators have added, in the app's language. */
  async getCustomMenuItems(): Promise<CoreMainMenuCustomItem[]> {
    return readCustomItems(
      CoreSites.getCurrentSite()?.getStoredConfig('tool_mobile_custommenuitems'),
    );
  }
}

export const CoreMainMenu = makeSingleton(CoreMainMenuProvider);
