import { UiZone } from '@/platform/ui-zone';

/** Closer to the end than this, in pixels, somebody reads what is new. */
const NEAR_END = 40;

/**
 * Keeps the place of whoever reads a conversation, whatever is added above or below, however late pictures get their
 * height, and when the keyboard opens: at the end it stays at the end, elsewhere the message at the top stays there.
 */
export class ScrollKeeper {
  isAtEnd = true;

  private readonly observer = new ResizeObserver(() => this.restore());
  private anchor?: Element;
  /** Where the anchor stands below the top of what is visible. */
  private offset = 0;
  private height = 0;

  /** `list` lies inside `scroll`, and the messages are its children that match the selector. */
  constructor(
    private readonly scroll: HTMLElement,
    private readonly list: HTMLElement,
    private readonly selector: string,
    private readonly onScroll?: () => void,
  ) {
    scroll.style.overflowAnchor = 'none';
    // It begins by telling both heights, before anybody sees the page.
    this.observer.observe(scroll);
    this.observer.observe(list);
    UiZone.runOutside(() => scroll.addEventListener('scroll', this.follow, { passive: true }));
  }

  goToEnd(): void {
    this.isAtEnd = true;
    this.restore();
  }

  stop(): void {
    this.observer.disconnect();
    this.scroll.removeEventListener('scroll', this.follow);
  }

  private readonly follow = () => {
    // A change of the height comes with a scrolling of its own, by nobody.
    if (this.height !== this.scroll.scrollHeight) {
      this.restore();
    } else {
      this.remember();
    }
    this.onScroll?.();
  };

  private remember(): void {
    const { scrollHeight, scrollTop, clientHeight } = this.scroll;
    this.isAtEnd = scrollHeight - scrollTop - clientHeight < NEAR_END;
    this.anchor = this.findFirstVisible();
    this.offset = this.anchor ? this.topOf(this.anchor) : 0;
  }

  /** Does so now. It happens by itself, but may come a moment after much was added at once. */
  restore(): void {
    this.height = this.scroll.scrollHeight;
    if (this.isAtEnd) {
      this.scroll.scrollTop = this.height;
    } else if (this.anchor?.isConnected) {
      this.scroll.scrollTop += this.topOf(this.anchor) - this.offset;
    }
  }

  private findFirstVisible(): Element | undefined {
    const messages = this.list.querySelectorAll(this.selector);
    let [from, to] = [0, messages.length];
    while (from < to) {
      const middle = (from + to) >> 1;
      if (this.topOf(messages[middle]) < 0) {
        from = middle + 1;
      } else {
        to = middle;
      }
    }

    return messages[from] ?? messages[messages.length - 1];
  }

  private topOf(element: Element): number {
    return element.getBoundingClientRect().top - this.scroll.getBoundingClientRect().top;
  }
}
