import { Injectable } from '@angular/core';

import { makeSingleton } from './singleton';

/** What the device's clock gains in less time than this, it gains by being kept right. */
const SHORTEST_SLEEP = 2000;

/**
 * A clock that nobody can set, in milliseconds: only what passes between two of its times means something.
 *
 * Many browsers count no time while the device sleeps. It sleeps only after the page was hidden, so what the device's own
 * clock gains while the page is hidden counts as well.
 */
@Injectable({ providedIn: 'root' })
export class SteadyClockService {
  private slept = 0;
  private leadWhenHidden?: number;

  constructor() {
    this.followPage();
    document.addEventListener('visibilitychange', () => this.followPage());
  }

  now(): number {
    return performance.now() + this.slept + this.getSleep();
  }

  /** How far the device's own clock is ahead: another number than before tells that it was set, or that the device slept. */
  get deviceLead(): number {
    return Date.now() - performance.now();
  }

  private followPage(): void {
    this.slept += this.getSleep();
    this.leadWhenHidden = document.hidden ? this.deviceLead : undefined;
  }

  /** How long the device has slept since the page was hidden. */
  private getSleep(): number {
    const gained = this.deviceLead - (this.leadWhenHidden ?? Infinity);

    return gained > SHORTEST_SLEEP ? gained : 0;
  }
}

export const SteadyClock = makeSingleton(SteadyClockService);
