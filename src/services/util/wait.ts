import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';

const CHECK_EVERY = 50;

/** Waiting: for a time, for the screen, for a condition. */
@Injectable({ providedIn: 'root' })
export class CoreWaitProvider {
  /** Resolves after the time. */
  wait(milliseconds: number): Promise<void> {
    return new Promise((resolve) => setTimeout(resolve, milliseconds));
  }

  /** Resolves once the screen shows what was changed before. */
  nextTick(): Promise<void> {
    return this.wait(0);
  }

  /** The same several times, for what is drawn in steps. */
  async nextTicks(count: number): Promise<void> {
    for (let tick = 0; tick < count; tick++) {
      await this.nextTick();
    }
  }

  /** Resolves when the condition holds, or when the timeout (in milliseconds) is over. */
  async waitFor(condition: () => boolean, options: { timeout?: number } = {}): Promise<void> {
    const end = Date.now() + (options.timeout ?? Infinity);

    while (!condition() && Date.now() < end) {
      await this.wait(Math.min(CHECK_EVERY, end - Date.now()));
    }
  }
}

export const CoreWait = makeSingleton(CoreWaitProvider);
