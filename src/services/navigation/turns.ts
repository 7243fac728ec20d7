import { inject, Injectable } from '@angular/core';
import { type Navigation, Router } from '@angular/router';

import { CoreWait } from '@/services/util/wait';
import { CoreNavigationHistory } from './history';
import { CoreMainMenuTabs } from './main-menu-tabs';

/**
 * Has one navigation begin after the other: the router would drop the first for the second, whatever they are. Of what
 * people choose, the newest counts. It ends the one before, unless that page is there already.
 */
@Injectable({ providedIn: 'root' })
export class CoreNavigationTurns {
  private readonly router = inject(Router);
  private readonly history = inject(CoreNavigationHistory);
  private readonly tabs = inject(CoreMainMenuTabs);

  private newest?: () => Promise<boolean>;
  /** What was chosen last, while it is under way. On the way into an account, nothing is ended. */
  private chosen: Navigation | null = null;

  get isUnderWay(): boolean {
    return !!this.router.currentNavigation() || this.history.isMoving;
  }

  /** Starts what people have chosen. Answers false when they chose something else before it could begin. */
  choose(start: () => Promise<boolean>): Promise<boolean> {
    this.newest = start;
    if (this.chosen === this.router.currentNavigation()) {
      this.chosen?.abort();
    }

    return this.take(async () => {
      if (this.newest !== start) {
        return false;
      }
      const result = start();
      this.chosen = this.tabs.current ? this.router.currentNavigation() : null;

      return result;
    });
  }

  /** Starts the next navigation once none is under way. */
  async take<Result>(start: () => Promise<Result>): Promise<Result> {
    while (this.isUnderWay) {
      await CoreWait.wait(10);
    }

    return start();
  }
}
