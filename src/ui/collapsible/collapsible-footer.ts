import {
  afterNextRender,
  booleanAttribute,
  DestroyRef,
  Directive,
  ElementRef,
  inject,
  input,
} from '@angular/core';

import { findPageScroll } from '../loading/page-scroll';
import { type Footer, FooterStack } from './footer-stack';

/**
 * Fixes an element to the bottom of the page's content, from where it makes room while people scroll down:
 * `<div collapsible-footer appearOnBottom>`. It comes back as they scroll up, when it changes or the page is entered again and,
 * with `appearOnBottom`, at the end.
 */
@Directive({ selector: '[collapsible-footer]', host: { class: 'core-collapsible-footer' } })
export class CoreCollapsibleFooterDirective implements Footer {
  readonly appearOnBottom = input(false, { transform: booleanAttribute });

  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);

  constructor() {
    afterNextRender(() => this.attach());
  }

  private async attach(): Promise<void> {
    const scroll = await findPageScroll(this.element);
    const content = this.element.closest('ion-content');
    if (scroll && content && !this.destroyRef.destroyed) {
      const stack = FooterStack.of(content, scroll);
      stack.add(this);
      this.destroyRef.onDestroy(() => stack.remove(this));
    }
  }
}
