import { AfterViewInit, Directive, ElementRef, inject, input, OnDestroy } from '@angular/core';
import { createGesture, type Gesture, type GestureDetail } from '@ionic/core/components';

import { CorePlatform } from '@/platform/platform';
import { UiZone } from '@/platform/ui-zone';
import type { CoreSwipeItemsNavigator } from '@/services/lists/swipe-items-navigator';

type Direction = 'next' | 'previous';

const DURATION = 180;
/** The part of the width after which the neighbour opens, and the speed (pixels in a millisecond) that will do as well. */
const FAR = 0.3;
const FAST = 0.4;
/** What has a use of its own for a finger that moves sideways. */
const CONTROLS = 'input, textarea, select, [contenteditable], ion-range, ion-segment, .swiper';

/** From where the page comes in that is being opened by a swipe. */
let entering: Direction | undefined;

/**
 * On a page's content: swiping opens the next or the previous item of the list that the page was opened from.
 * `<ion-content [core-swipe-navigation]="participants">`; without a navigator nothing happens.
 */
@Directive({ selector: 'ion-content[core-swipe-navigation]' })
export class CoreSwipeNavigationDirective implements AfterViewInit, OnDestroy {
  readonly manager = input<CoreSwipeItemsNavigator | undefined>(undefined, {
    alias: 'core-swipe-navigation',
  });

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private gesture?: Gesture;
  private isNavigating = false;

  ngAfterViewInit(): void {
    if (entering) {
      void this.slide(this.outside(entering), 'none');
      entering = undefined;
    }

    // A moving finger is no reason to check every screen.
    UiZone.zone.runOutsideAngular(() => {
      this.gesture = createGesture({
        el: this.element,
        gestureName: 'core-swipe-navigation',
        threshold: 15,
        maxAngle: 30,
        canStart: ({ event }) => this.isFree(event),
        onMove: (detail) => this.follow(detail),
        onEnd: (detail) => void this.release(detail),
      });
      this.gesture.enable();
    });
  }

  ngOnDestroy(): void {
    this.gesture?.destroy();
  }

  private isFree(event: Event): boolean {
    const touched = event.composedPath().filter((target) => target instanceof Element);
    const inside = touched.slice(0, touched.indexOf(this.element));

    return (
      !!this.manager() &&
      !this.isNavigating &&
      // With a mouse, people mark text.
      event.type === 'touchstart' &&
      !inside.some((element) => element.matches(CONTROLS) || scrollsSideways(element))
    );
  }

  private follow({ deltaX }: GestureDetail): void {
    // It gives way only a little where there is nothing to come.
    const distance = this.manager()?.getNeighbour(directionOf(deltaX)) ? deltaX : deltaX / 6;
    this.element.style.transform = `translateX(${distance}px)`;
  }

  private async release({ deltaX, velocityX }: GestureDetail): Promise<void> {
    const direction = directionOf(deltaX);
    const isMeant =
      Math.abs(deltaX) > FAR * this.element.offsetWidth ||
      (Math.abs(velocityX) > FAST && Math.sign(velocityX) === Math.sign(deltaX));
    const from = this.element.style.transform;

    if (isMeant && this.manager()?.getNeighbour(direction)) {
      this.isNavigating = true;
      const opposite = direction === 'next' ? 'previous' : 'next';
      this.element.style.transform = this.outside(opposite);
      await this.slide(from, this.outside(opposite));
      entering = direction;
      if (await this.manager()?.navigateTo(direction)) {
        return;
      }
      entering = undefined;
      this.isNavigating = false;
    }

    const left = this.element.style.transform;
    this.element.style.transform = '';
    await this.slide(left, 'none');
  }

  private outside(side: Direction): string {
    return `translateX(${(side === 'next') === CorePlatform.isRTL ? '-' : ''}100%)`;
  }

  private async slide(from: string, to: string): Promise<void> {
    const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
    await this.element.animate([{ transform: from }, { transform: to }], {
      duration: isStill ? 0 : DURATION,
      easing: 'ease-out',
    }).finished;
  }
}

/** The next page lies where the reading goes on. */
function directionOf(deltaX: number): Direction {
  return deltaX < 0 === CorePlatform.isRTL ? 'previous' : 'next';
}

function scrollsSideways(element: Element): boolean {
  return (
    element.scrollWidth > element.clientWidth &&
    ['auto', 'scroll'].includes(getComputedStyle(element).overflowX)
  );
}
