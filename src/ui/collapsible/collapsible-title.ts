import { afterNextRender, DestroyRef, Directive, ElementRef, inject } from '@angular/core';

import { scrollsInside } from './page-scrolls';

/** Small moves of a finger don't count. */
const TOLERANCE = 8;

/**
 * A large title below the header, which the header's own title replaces as people read on. Both carry the attribute:
 *
 *     <ion-header collapsible> ... </ion-header>
 *     <ion-item collapsible><h1>{{ title }}</h1></ion-item>
 *
 * In the page's content, the large title scrolls away with it. Between the header and content that scrolls by itself, as
 * in tabs, it folds up. A header without the attribute shows its title always.
 */
@Directive({
  selector: '[collapsible]:not(ion-header):not(core-page-header)',
  host: { class: 'core-large-title' },
})
export class CoreCollapsibleTitleDirective {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);

  constructor() {
    afterNextRender(() => {
      const page = this.element.closest('.ion-page');
      const header = page?.querySelector(':scope > ion-header, :scope > core-item > ion-header');
      if (page && header) {
        const stop =
          this.element.parentElement === page
            ? this.foldWith(page, header)
            : this.scrollAway(header);
        this.destroyRef.onDestroy(() => {
          stop();
          showLargeTitle(header, false);
        });
      }
    });
  }

  private scrollAway(header: Element): () => void {
    const observer = new IntersectionObserver(([{ isIntersecting }]) =>
      showLargeTitle(header, isIntersecting),
    );
    observer.observe(this.element);

    return () => observer.disconnect();
  }

  private foldWith(page: Element, header: Element): () => void {
    const fold = (isFolded: boolean) => {
      this.element.style.marginBlockEnd = isFolded ? `${-this.element.offsetHeight}px` : '';
      this.element.classList.toggle('is-folded', isFolded);
      showLargeTitle(header, !isFolded);
    };
    fold(false);

    return scrollsInside(page, ({ scrollTop, scrollHeight, clientHeight }) => {
      const hidden = scrollHeight - clientHeight;
      // Folding gives the content more room. If it didn't scroll any more then, the title would come and go.
      if (scrollTop > TOLERANCE && hidden > this.element.offsetHeight + TOLERANCE) {
        fold(true);
      } else if (scrollTop <= 0) {
        fold(false);
      }
    });
  }
}

function showLargeTitle(header: Element, isShown: boolean): void {
  header.classList.toggle('has-large-title', isShown);
}
