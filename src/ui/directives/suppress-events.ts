import { Directive, ElementRef, EventEmitter, inject, input, OnInit, Output } from '@angular/core';

import { CoreLogger } from '@/services/util/logger';

const ALL = ['click', 'mousedown', 'touchdown', 'touchmove', 'touchstart'];

/** Keeps taps on an element from the item around it, and reports them itself: `<ion-button core-suppress-events (onClick)="edit()">`. */
@Directive({ selector: '[core-suppress-events]' })
export class CoreSupressEventsDirective implements OnInit {
  /** "all", the name of an event, or a list of them. */
  readonly suppressEvents = input<string | string[] | undefined>(undefined, {
    alias: 'core-suppress-events',
  });
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  @Output() readonly onClick = new EventEmitter<Event>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly logger = CoreLogger.getInstance('CoreSupressEventsDirective');

  ngOnInit(): void {
    if (!this.onClick.observed) {
      this.logger.error(
        'No onClick output was defined causing this directive to fail',
        this.element,
      );
      return;
    }

    const events = this.suppressEvents() || 'all';
    for (const name of events === 'all' ? ALL : [events].flat()) {
      this.element.addEventListener(name, (event) => this.suppress(event));
    }
    this.element.addEventListener('mouseup', (event) => this.onClick.emit(event));
    this.element.addEventListener('touchend', (event) => {
      this.suppress(event);
      this.onClick.emit(event);
    });
    this.element.addEventListener('click', (event) => {
      // Keys and screen readers click without a pointer.
      if (!event.detail) {
        this.onClick.emit(event);
      }
    });
  }

  private suppress(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
  }
}
