import { Injectable } from '@angular/core';
import { Observable, filter, fromEvent, map } from 'rxjs';

import { makeSingleton } from './singleton';
import { inUiZone, UiZone } from './ui-zone';

/**
 * What the app runs on, and when it comes and goes.
 *
 * Callers of `isIOS` and `isAndroid` want what only the native apps have there: an inbox of shared files, "open with",
 * scripts of the web view. So in a browser both are false, on any phone. Callers of `isMobile` want to know how people
 * hold and type: it is true on phones and tablets, in the browser as well. For the layout there is `CoreScreen`.
 */
@Injectable({ providedIn: 'root' })
export class CorePlatformService {
  /** Emits each time the app comes back to the foreground. */
  readonly resume = this.onVisibility('visible');
  /** Emits each time the app goes to the background. */
  readonly pause = this.onVisibility('hidden');

  /** Whether the text runs from right to left. */
  get isRTL(): boolean {
    return document.documentElement.dir === 'rtl';
  }

  isIOS(): boolean {
    return false;
  }

  isAndroid(): boolean {
    return false;
  }

  /** On a phone or a tablet. */
  isMobile(): boolean {
    return /Android|iPhone|iPod|Mobile/.test(navigator.userAgent) || this.isIPad();
  }

  is(device: 'tablet'): boolean {
    const isAndroidTablet = /Android(?!.*Mobile)/.test(navigator.userAgent);

    return device === 'tablet' && (isAndroidTablet || this.isIPad());
  }

  /** Whether a program drives the app, as in browser tests. */
  isAutomated(): boolean {
    return navigator.webdriver === true;
  }

  /** Resolves when the device's facilities can be used. */
  async ready(): Promise<void> {}

  /** An iPad calls itself a Mac, but no Mac has a touch screen. */
  private isIPad(): boolean {
    return /iPad|Macintosh/.test(navigator.userAgent) && navigator.maxTouchPoints > 1;
  }

  /** Screens are refreshed only for what is told: most listen for the way back, and would hold up whoever leaves. */
  private onVisibility(state: DocumentVisibilityState): Observable<void> {
    const changes = fromEvent(document, 'visibilitychange').pipe(
      filter(() => document.visibilityState === state),
      map(() => undefined),
    );

    return new Observable<void>((subscriber) =>
      UiZone.runOutside(() => changes.subscribe(subscriber)),
    ).pipe(inUiZone);
  }
}

export const CorePlatform = makeSingleton(CorePlatformService);
