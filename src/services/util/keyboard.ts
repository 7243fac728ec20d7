import { Injectable } from '@angular/core';
import { filter, fromEvent, map, pairwise, startWith } from 'rxjs';

import { CorePlatform } from '@/platform/platform';
import { makeSingleton } from '@/platform/singleton';

/** Toolbars that browsers hide are lower than any keyboard. */
const KEYBOARD_HEIGHT = 120;

/** The on-screen keyboard. */
@Injectable({ providedIn: 'root' })
export class CoreKeyboardProvider {
  /** Somebody has closed it where that leaves the focus in the field: the page gets its room back. */
  readonly closed = fromEvent(window, 'resize').pipe(
    startWith(undefined),
    map(() => ({ width: innerWidth, height: innerHeight })),
    pairwise(),
    filter(([from, to]) => from.width === to.width && to.height - from.height > KEYBOARD_HEIGHT),
  );

  /** Hides it. Browsers show it for as long as a field has the focus; where there is none, the focus stays. */
  close(): void {
    if (CorePlatform.isMobile() && document.activeElement instanceof HTMLElement) {
      document.activeElement.blur();
    }
  }
}

export const CoreKeyboard = makeSingleton(CoreKeyboardProvider);
