import { Directive, ElementRef, inject, OnDestroy, OnInit, output } from '@angular/core';

const PRESS_MS = 500;
/** A finger never rests quite still. */
const TOLERANCE = 10;

/** Fires when somebody keeps a finger on the element: `<p (longPress)="copy()">`. */
@Directive({ selector: '[longPress]' })
export class CoreLongPressDirective implements OnInit, OnDestroy {
  readonly longPress = output<PointerEvent>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private start?: PointerEvent;
  private timer?: ReturnType<typeof setTimeout>;
  private wasLong = false;

  ngOnInit(): void {
    const end = () => clearTimeout(this.timer);

    this.element.addEventListener('pointerdown', (event) => this.press(event));
    this.element.addEventListener('pointermove', (event) => this.move(event));
    this.element.addEventListener('pointerup', end);
    this.element.addEventListener('pointerleave', end);
    // The page began to scroll.
    this.element.addEventListener('pointercancel', end);
    this.element.addEventListener('click', (event) => this.click(event), { capture: true });
  }

  ngOnDestroy(): void {
    clearTimeout(this.timer);
  }

  private press(event: PointerEvent): void {
    clearTimeout(this.timer);
    this.wasLong = false;
    if (event.isPrimary && event.button === 0) {
      this.start = event;
      this.timer = setTimeout(() => {
        this.wasLong = true;
        this.longPress.emit(event);
      }, PRESS_MS);
    }
  }

  /** Letting go after a long press is no tap. The keyboard's clicks have no detail. */
  private click(event: MouseEvent): void {
    if (this.wasLong && event.detail) {
      event.preventDefault();
      event.stopPropagation();
    }
  }

  private move({ clientX, clientY }: PointerEvent): void {
    const { start } = this;
    if (start && Math.hypot(clientX - start.clientX, clientY - start.clientY) > TOLERANCE) {
      clearTimeout(this.timer);
    }
  }
}
