import { Injectable, signal } from '@angular/core';

import { makeSingleton } from './singleton';

/** Whether what the app stores stays until people delete it. */
@Injectable({ providedIn: 'root' })
export class LastingStorageProvider {
  /** Whether the browser may delete all of it when nobody has opened the app for a week. */
  readonly lastsAWeek = signal(false);

  private asking?: Promise<void>;

  constructor() {
    void this.follow(navigator.storage?.persisted?.());
  }

  /**
   * Asks the browser to delete nothing by itself; others do so on full devices. Some of them ask people, so this comes when
   * there is something of theirs to keep, and once. Whatever the answer is, the app goes on.
   */
  ask(): void {
    this.asking ??= this.follow(navigator.storage?.persist?.());
  }

  private async follow(answer: Promise<boolean> | undefined): Promise<void> {
    const lasts = await Promise.resolve(answer).catch(() => false);
    this.lastsAWeek.set(!lasts && isVisitBesideApp());
  }
}

export const LastingStorage = makeSingleton(LastingStorageProvider);

/**
 * Whether the app was opened as a page where it could also run from the home screen, with a storage of its own. Only the
 * browsers that tell so delete what is in the storage of pages after a week.
 */
const isVisitBesideApp = () => (navigator as { standalone?: boolean }).standalone === false;
