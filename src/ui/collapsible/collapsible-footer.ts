import {
  afterNextRender,
  booleanAttribute,
  DestroyRef,
  Directive,
  ElementRef,
  inject,
  input,
} from '@angular/core';

import { CoreDom } from '@/services/util/dom';
import { findPageScroll } from '../loading/page-scroll';

/** Holds all footers of a page's content. */
const STACK = 'core-footers';
/** How much of the page's height a footer may take. */
const LARGEST_SHARE = 0.35;

/**
 * Fixes an element to the bottom of the page's content, from where it makes room while people scroll down:
 * `<div collapsible-footer appearOnBottom>`. It comes back as they scroll up and, with `appearOnBottom`, at the end.
 * Where there are several, the one that came last stands on top.
 */
@Directive({
  selector: '[collapsible-footer]',
  host: { class: 'core-collapsible-footer', '(focusin)': 'show(true)' },
})
export class CoreCollapsibleFooterDirective {
  readonly appearOnBottom = input(false, { transform: booleanAttribute });

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);

  constructor() {
    afterNextRender(() => this.attach());
  }

  protected show(isShown: boolean): void {
    this.element.closest(`.${STACK}`)?.classList.toggle('is-away', !isShown);
  }

  private async attach(): Promise<void> {
    const content = this.element.closest('ion-content');
    const scroll = await findPageScroll(this.element);
    if (!content || !scroll) {
      return;
    }
    // Only there can anything be fixed. Pieces of a page may bring a footer from deeper inside.
    const stack = content.querySelector<HTMLElement>(`:scope > .${STACK}`) ?? createStack(content);
    const place = document.createComment('footer');
    this.element.before(place);
    stack.prepend(this.element);

    const size = new ResizeObserver(() => {
      // In a low window it would leave nothing of the page to read: there it stays in the text.
      const isTooHigh = this.element.offsetHeight > content.clientHeight * LARGEST_SHARE;
      const isFixed = this.element.parentElement === stack;
      if (isTooHigh && isFixed) {
        place.after(this.element);
      } else if (!isTooHigh && !isFixed) {
        stack.prepend(this.element);
      }
      content.style.setProperty('--padding-bottom', `${stack.offsetHeight}px`);
      content.style.setProperty('--footer-height', `${stack.offsetHeight}px`);
    });
    size.observe(stack);
    size.observe(this.element);
    size.observe(content);

    const listeners = new AbortController();
    let lastTop = scroll.scrollTop;
    scroll.addEventListener(
      'scroll',
      () => {
        const isAtEnd = this.appearOnBottom() && CoreDom.scrollIsBottom(scroll);
        this.show(isAtEnd || scroll.scrollTop <= Math.max(lastTop, 0));
        lastTop = scroll.scrollTop;
      },
      { passive: true, signal: listeners.signal },
    );

    this.destroyRef.onDestroy(() => {
      size.disconnect();
      listeners.abort();
      this.element.remove();
      place.remove();
      if (!stack.childElementCount) {
        content.style.removeProperty('--padding-bottom');
        content.style.removeProperty('--footer-height');
        stack.remove();
      }
    });
  }
}

function createStack(content: HTMLElement): HTMLElement {
  const stack = document.createElement('div');
  stack.className = STACK;
  stack.slot = 'fixed';
  content.append(stack);

  return stack;
}
