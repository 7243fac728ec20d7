import { signal } from '@angular/core';

import { UiZone } from '@/platform/ui-zone';
import type { SiteClock } from './site-clock';

const EVERY_SECOND = 1000;
/** With so little time left, in seconds, the site is asked whether that is true. */
const NEARLY_OVER = 15;

interface Options {
  /** With how many seconds left people see it. */
  shownFrom?: number;
  /** The time is over, and the site agrees, if it can be reached. */
  onEnd: () => void;
}

/** Waits for an end that the site has set, by the site's clock. Times are in seconds. */
export class Countdown {
  private readonly shown = signal<number | undefined>(undefined);
  /** The end, for `core-timer`; absent while nobody has to hurry. */
  readonly endTime = this.shown.asReadonly();

  private end?: number;
  private timer?: ReturnType<typeof setInterval>;
  private isEnding = false;

  constructor(
    private readonly clock: SiteClock,
    private readonly options: Options,
  ) {}

  /** Follows the end that the site has told, which teachers may change. */
  follow(end: number | undefined): void {
    if (!end) {
      this.stop();
      return;
    }
    this.end = end;
    // Only what people see of it is a reason to look at the page.
    this.timer ??= UiZone.runOutside(() => setInterval(() => void this.check(), EVERY_SECOND));
    void this.check();
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
    this.end = undefined;
    this.shown.set(undefined);
  }

  private async check(): Promise<void> {
    const { clock, options } = this;
    const left = this.getTimeLeft();
    this.shown.set(left <= (options.shownFrom ?? Infinity) ? this.end : undefined);
    if (left > 0) {
      if (left <= NEARLY_OVER || clock.isDoubtful) {
        void clock.verify();
      }
    } else if (!this.isEnding) {
      this.isEnding = true;
      await clock.verify();
      this.isEnding = false;
      if (this.getTimeLeft() <= 0) {
        this.stop();
        UiZone.run(options.onEnd);
      }
    }
  }

  private getTimeLeft(): number {
    return (this.end ?? Infinity) - this.clock.now;
  }
}
