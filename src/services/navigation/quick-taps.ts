import { inject, Injectable } from '@angular/core';
import { ChildrenOutletContexts, Router } from '@angular/router';

import { outletOf, pageBelow, shownOutlets } from './framework';
import { CoreNavigationTurns } from './turns';

/** The second of two taps comes that soon, in milliseconds. */
const DOUBLE_TAP_TIME = 300;

/**
 * Slow phones go on showing a page after a tap has led away from it, and people tap again. Who taps the same place twice
 * means it once, and no part of the next page. Who taps something else wants that instead.
 */
@Injectable({ providedIn: 'root' })
export class CoreQuickTaps {
  private readonly contexts = inject(ChildrenOutletContexts);
  private readonly router = inject(Router);
  private readonly turns = inject(CoreNavigationTurns);

  private lastTap = { time: 0, address: '' };
  /** The address of the page that had come, unseen, above the one on which the last tap fell. */
  private unwantedAddress?: string;

  constructor() {
    document.addEventListener('click', (event) => this.hear(event), { capture: true });
  }

  /** Whether what people have tapped is to take the place of the page at the top. */
  get replacesPage(): boolean {
    return this.unwantedAddress === this.router.url;
  }

  private hear(event: MouseEvent): void {
    const { time, address } = this.lastTap;
    const hasLedOn = this.turns.isUnderWay || address !== this.router.url;
    if (event.detail > 1 && event.timeStamp - time < DOUBLE_TAP_TIME && hasLedOn) {
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }

    this.lastTap = { time: event.timeStamp, address: this.router.url };
    const isBelow = shownOutlets(this.contexts).some((context) =>
      pageBelow(outletOf(context)!)?.element.contains(event.target as Node),
    );
    this.unwantedAddress = isBelow ? this.router.url : undefined;
  }
}
