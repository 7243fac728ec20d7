import { PathLocationStrategy } from '@angular/common';
import { Injectable } from '@angular/core';

/**
 * The browser's history also has an entry for each page that was turned inside a frame. These count the app's own ones
 * alone, where the browser tells them apart.
 */
const canCount = () => 'navigation' in window;
const entryAfter = (steps: number) => {
  const { currentEntry } = window.navigation;

  return currentEntry && window.navigation.entries()[currentEntry.index + steps];
};

/** Whether the browser still has the entry so many steps after the present one. It drops old ones. */
export const canGo = (steps: number): boolean => !canCount() || !!entryAfter(steps);

/** Steps over what was turned inside frames. */
@Injectable()
export class CoreLocationStrategy extends PathLocationStrategy {
  override historyGo(steps = 0): void {
    if (!canCount()) {
      super.historyGo(steps);
      return;
    }
    const entry = entryAfter(steps);
    if (entry) {
      const { committed, finished } = window.navigation.traverseTo(entry.key);
      // Whoever cares hears from the router where it led.
      void Promise.allSettled([committed, finished]);
    }
  }
}
