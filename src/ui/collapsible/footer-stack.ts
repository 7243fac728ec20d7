import { CoreDom } from '@/services/util/dom';

/** How much of the page's height all footers together may take. */
const LARGEST_SHARE = 1 / 3;
/** Marks a footer whose height is known, and with it its place. Until then nobody sees it. */
const PLACED = 'is-placed';

export interface Footer {
  element: HTMLElement;
  /** Whether it comes back at the end of the page. */
  appearOnBottom(): boolean;
}

/**
 * The footers at the bottom of a page's content, in the order of the page. From the last one up, as many are there as leave
 * enough of the page to read; the others stay in the text.
 */
export class FooterStack {
  private static readonly stacks = new WeakMap<Element, FooterStack>();

  static of(content: HTMLElement, scroll: HTMLElement): FooterStack {
    const stack = this.stacks.get(content) ?? new FooterStack(content, scroll);
    this.stacks.set(content, stack);

    return stack;
  }

  private readonly element = document.createElement('div');
  /** Where each footer stands in the text. */
  private readonly places = new Map<Footer, Comment>();
  private readonly listeners = new AbortController();
  private readonly sizes = new ResizeObserver(() => this.arrange());
  private readonly changes = new MutationObserver(() => this.show(true));

  private constructor(
    private readonly content: HTMLElement,
    private readonly scroll: HTMLElement,
  ) {
    // Only there can anything be fixed.
    this.element.slot = 'fixed';
    this.element.className = 'core-footers';
    content.append(this.element);
    this.sizes.observe(content);

    const { signal } = this.listeners;
    this.element.addEventListener('focusin', () => this.show(true), { signal });
    this.followReading(signal);
    // Whoever comes back finds the page as if it were new. Some pages hold others, and nobody else hears of their events.
    document.addEventListener(
      'ionViewWillEnter',
      ({ target }) => (target as Element).contains(content) && this.show(true),
      { capture: true, signal },
    );
  }

  add(footer: Footer): void {
    const { element } = footer;
    const place = document.createComment('footer');
    element.before(place);
    this.places.set(footer, place);
    // It tells the size at once, and arranges all before they are seen.
    this.sizes.observe(element);
    this.changes.observe(element, {
      attributeFilter: ['hidden'],
      characterData: true,
      childList: true,
      subtree: true,
    });
  }

  remove(footer: Footer): void {
    this.sizes.unobserve(footer.element);
    footer.element.remove();
    this.places.get(footer)?.remove();
    this.places.delete(footer);
    if (this.places.size) {
      this.arrange();
    } else {
      this.end();
    }
  }

  private end(): void {
    FooterStack.stacks.delete(this.content);
    this.sizes.disconnect();
    this.changes.disconnect();
    this.listeners.abort();
    this.element.remove();
    this.content.style.removeProperty('--padding-bottom');
    this.content.style.removeProperty('--footer-height');
  }

  private arrange(): void {
    let room = this.content.clientHeight * LARGEST_SHARE;
    let next: HTMLElement | null = null;
    for (const [{ element }, place] of [...this.places].sort(byPlace).reverse()) {
      const height = element.offsetHeight;
      if (height > room) {
        if (element.parentElement === this.element) {
          place.after(element);
        }
      } else {
        room -= height;
        if (element.parentElement !== this.element || element.nextElementSibling !== next) {
          this.element.insertBefore(element, next);
        }
        next = element;
      }
      element.classList.toggle(PLACED, height > 0);
    }
    const height = `${this.element.offsetHeight}px`;
    this.content.style.setProperty('--padding-bottom', height);
    this.content.style.setProperty('--footer-height', height);
  }

  /** They make room while people read on. */
  private followReading(signal: AbortSignal): void {
    const { scroll } = this;
    // To measure the page while it is made would take long.
    let lastTop = 0;
    let lastHeight: number | undefined;
    scroll.addEventListener(
      'scroll',
      () => {
        const { scrollTop, scrollHeight } = scroll;
        // Where the text has changed, it has moved by itself.
        const hasChanged = lastHeight !== undefined && scrollHeight !== lastHeight;
        const readsOn = scrollTop > Math.max(lastTop, 0) && !hasChanged;
        this.show(!readsOn || (CoreDom.scrollIsBottom(scroll) && this.appearsOnBottom));
        lastTop = scrollTop;
        lastHeight = scrollHeight;
      },
      { passive: true, signal },
    );
  }

  private get appearsOnBottom(): boolean {
    return [...this.places.keys()].some((footer) => footer.appearOnBottom());
  }

  private show(isShown: boolean): void {
    this.element.classList.toggle('is-away', !isShown);
  }
}

const byPlace = ([, one]: [Footer, Comment], [, other]: [Footer, Comment]) =>
  one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1;
