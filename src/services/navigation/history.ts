import { Location } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import {
  NavigationCancel,
  NavigationCancellationCode,
  NavigationEnd,
  NavigationError,
  NavigationSkipped,
  NavigationStart,
  Router,
} from '@angular/router';
import { filter, firstValueFrom, fromEvent, map, merge, takeUntil, timer } from 'rxjs';

import { historyIndexOf } from './framework';
import { CoreLeaveQuestions } from './leave-questions';
import { canGo } from './own-history';
import { MAIN_MENU_PATH, pathOf } from './paths';

const STORAGE_KEY = 'CoreNavigationHistory';
/** How long a browser may take to begin a move, in milliseconds. */
const MAX_TIME_TO_START = 2000;
/** Stands for the pages of an account that was left. */
const CLOSED = '';

/**
 * Knows which page each entry of the browser's history leads to, which the browser doesn't tell. So the app can go
 * back through the real history: adding entries instead would let the browser's own back button return to pages that
 * were left.
 */
@Injectable({ providedIn: 'root' })
export class CoreNavigationHistory {
  private readonly router = inject(Router);
  private readonly location = inject(Location);
  private readonly leaveQuestions = inject(CoreLeaveQuestions);

  /** The paths by history index. */
  private paths: (string | null)[] = [];
  /** The entry of the page shown. */
  private index = 0;
  /** How the browser has described the closed entries to which it moved. */
  private readonly closedStates = new WeakSet<object>();
  private addsEntry = false;
  private isOwnMove = false;
  private movesUnderWay = 0;

  constructor() {
    this.restore();
    // Whoever goes back quickly is further already when the router follows, and so are the paths.
    this.location.subscribe(({ state }) => {
      if (this.paths[historyIndexOf(this.location)] === CLOSED && state) {
        this.closedStates.add(state);
      }
    });
    this.router.events.subscribe((event) => {
      if (event instanceof NavigationStart) {
        const extras = this.router.currentNavigation()?.extras;
        this.addsEntry = event.navigationTrigger === 'imperative' && !extras?.replaceUrl;
      } else if (event instanceof NavigationEnd) {
        this.arrive(pathOf(event.urlAfterRedirects));
      } else if (event instanceof NavigationSkipped) {
        this.index = historyIndexOf(this.location);
      }
    });
  }

  /** Whether the browser has just moved to an entry before the page shown. */
  isMovingBack(): boolean {
    return historyIndexOf(this.location) < this.index;
  }

  /** The same, when the app didn't ask for it: somebody used the browser's or the phone's back button. */
  isBackButton(): boolean {
    return this.isMovingBack() && !this.isOwnMove;
  }

  /** Whether the browser has moved to an entry of an account that was left. */
  isMovingToClosedEntry({ restoredState }: NavigationStart): boolean {
    return !!restoredState && this.closedStates.has(restoredState);
  }

  /** The newest entry before the page shown whose path passes the test. */
  findBefore(test: (path: string) => boolean): number | undefined {
    const index = this.paths.findLastIndex(
      (path, at) => at < this.index && !!path && test(path) && canGo(at - this.index),
    );

    return index < 0 ? undefined : index;
  }

  /** Whether the app is moving to an earlier entry. The router learns of it only when the browser has moved. */
  get isMoving(): boolean {
    return this.movesUnderWay > 0;
  }

  /** Moves to an earlier entry. Answers whether its page is shown, which a page with unsaved input may have refused. */
  async moveTo(index: number): Promise<boolean> {
    this.movesUnderWay++;
    try {
      // Once the browser has moved, the way back would turn the frames of a page that refuses to their first page.
      return await this.leaveQuestions.askBefore(this.paths[index]!, () => this.move(index));
    } finally {
      this.movesUnderWay--;
    }
  }

  private async move(index: number): Promise<boolean> {
    const outcome = this.router.events.pipe(
      filter(
        (event) =>
          event instanceof NavigationEnd ||
          event instanceof NavigationError ||
          event instanceof NavigationSkipped ||
          (event instanceof NavigationCancel &&
            event.code !== NavigationCancellationCode.Redirect &&
            event.code !== NavigationCancellationCode.SupersededByNewNavigation),
      ),
      map((event) => event instanceof NavigationEnd),
    );
    const standstill = timer(MAX_TIME_TO_START).pipe(
      takeUntil(fromEvent(window, 'popstate')),
      map(() => false),
    );
    const result = firstValueFrom(merge(outcome, standstill));
    this.isOwnMove = true;
    this.location.historyGo(index - historyIndexOf(this.location));

    return result.finally(() => (this.isOwnMove = false));
  }

  /** Makes all earlier entries lead to the main menu, since their account was left. */
  closeEarlierEntries(): void {
    this.paths = [...Array<string>(this.index).fill(CLOSED), ...this.paths.slice(this.index)];
    this.save();
  }

  private arrive(path: string): void {
    const index = historyIndexOf(this.location);
    if (this.addsEntry && index > this.index) {
      this.paths.length = index;
    }
    this.index = index;
    this.paths[index] = path;
    this.save();
  }

  private save(): void {
    try {
      sessionStorage.setItem(STORAGE_KEY, JSON.stringify(this.paths));
    } catch {
      // Storage is full or closed: only a reload will miss it.
    }
  }

  private restore(): void {
    this.index = historyIndexOf(this.location);
    if (!this.location.getState()) {
      // Another address typed into the same window starts a history of its own.
      return;
    }
    try {
      const paths = JSON.parse(sessionStorage.getItem(STORAGE_KEY) ?? '[]') as string[];
      if (paths[this.index] === CLOSED) {
        // Reloaded on the way back there.
        this.location.replaceState(MAIN_MENU_PATH, '', this.location.getState());
        paths[this.index] = MAIN_MENU_PATH;
      }
      this.paths = paths[this.index] === pathOf(this.location.path()) ? paths : [];
    } catch {
      this.paths = [];
    }
  }
}
