import { Injectable } from '@angular/core';

import { CorePlatform } from '@/platform/platform';
import { makeSingleton } from '@/platform/singleton';

/** The on-screen keyboard. */
@Injectable({ providedIn: 'root' })
export class CoreKeyboardProvider {
  /** Hides it. Browsers show it for as long as a field has the focus; where there is none, the focus stays. */
  close(): void {
    if (CorePlatform.isMobile() && document.activeElement instanceof HTMLElement) {
      document.activeElement.blur();
    }
  }
}

export const CoreKeyboard = makeSingleton(CoreKeyboardProvider);
