import { Injectable } from '@angular/core';

import { makeSingleton } from './singleton';

@Injectable({ providedIn: 'root' })
export class ClipboardProvider {
  /** Puts the text on the device's clipboard. Fails when the user doesn't allow it. */
  async write(text: string): Promise<void> {
    await navigator.clipboard.writeText(text);
  }
}

export const Clipboard = makeSingleton(ClipboardProvider);
