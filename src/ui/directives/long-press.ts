import { Directive, ElementRef, inject, OnDestroy, OnInit, output } from '@angular/core';

import { UiZone } from '@/platform/ui-zone';

const PRESS_MS = 500;
/** A finger never rests quite still. */
const TOLERANCE = 10;

/** Fires when somebody keeps a finger on the element: `<p (longPress)="copy()">`. */
@Directive({ selector: '[longPress]' })
export class CoreLongPressDirective implements OnInit, OnDestroy {
  readonly longPress = output<PointerEvent>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** Ends what is listened to from a press on. Long lists have many of these elements, and few are ever pressed. */
  private following?: AbortController;
  private timer?: ReturnType<typeof setTimeout>;
  private wasLong = false;

  ngOnInit(): void {
    UiZone.runOutside(() =>
      this.element.addEventListener('pointerdown', (event) => this.press(event)),
    );
  }

  ngOnDestroy(): void {
    clearTimeout(this.timer);
  }

  private press(start: PointerEvent): void {
    clearTimeout(this.timer);
    this.wasLong = false;
    this.following?.abort();
    if (!start.isPrimary || start.button !== 0) {
      return;
    }
    this.timer = setTimeout(() => {
      this.wasLong = true;
      UiZone.run(() => this.longPress.emit(start));
    }, PRESS_MS);

    const { signal } = (this.following = new AbortController());
    const end = () => clearTimeout(this.timer);
    this.element.addEventListener('pointermove', (event) => isAway(start, event) && end(), {
      signal,
    });
    // The last one tells that the page began to scroll.
    for (const name of ['pointerup', 'pointerleave', 'pointercancel']) {
      this.element.addEventListener(name, end, { signal });
    }
    this.element.addEventListener('click', (event) => this.click(event), { signal, capture: true });
  }

  /** Letting go after a long press is no tap. The keyboard's clicks have no detail. */
  private click(event: MouseEvent): void {
    if (this.wasLong && event.detail) {
      event.preventDefault();
      event.stopPropagation();
    }
  }
}

const isAway = (start: PointerEvent, { clientX, clientY }: PointerEvent) =>
  Math.hypot(clientX - start.clientX, clientY - start.clientY) > TOLERANCE;
