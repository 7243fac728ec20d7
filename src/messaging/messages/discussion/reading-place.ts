import { computed, signal } from '@angular/core';

import { UiZone } from '@/platform/ui-zone';
import { ScrollKeeper } from '@/ui/message/scroll-keeper';
import type { ConversationMessages } from './conversation-messages';

/** Older messages are fetched when so many heights of the view are left above. */
const SCREENS_ABOVE = 2;

/** Where somebody reads in a conversation: what they have seen of it, and what has come since. */
export class ReadingPlace {
  /** Whether the page is in front. */
  isShown = false;
  /** The message above which the unread ones are announced. */
  readonly unreadFrom = signal<number | undefined>(undefined);
  /** How many have come from others, and weren't seen yet. */
  readonly newMessages = computed(() => this.unseen().length);

  private readonly seenId = signal<number | undefined>(undefined);
  private readonly unseen = computed(() => {
    const seenId = this.seenId() ?? Infinity;

    return this.messages
      .all()
      .flatMap(({ id, useridfrom }) =>
        id && id > seenId && useridfrom !== this.currentUserId ? id : [],
      );
  });
  private keeper?: ScrollKeeper;
  private scroll?: HTMLElement;
  private list?: HTMLElement;

  constructor(
    private readonly messages: ConversationMessages,
    private readonly currentUserId: number,
    /** Called near the oldest message, and with the newest one seen. */
    private readonly reader: { loadPrevious(): void; markAsRead(messageId: number): void },
  ) {}

  get isAtEnd(): boolean {
    return this.keeper?.isAtEnd ?? true;
  }

  /** The list opens at its end. */
  start(scroll: HTMLElement, list: HTMLElement): void {
    this.scroll = scroll;
    this.list = list;
    this.keeper = new ScrollKeeper(scroll, list, '.entry', () => this.follow());
  }

  stop(): void {
    this.keeper?.stop();
  }

  /** Keeps the place while messages are drawn above it, before anybody sees them. */
  keep(): void {
    this.keeper?.restore();
  }

  goToEnd(): void {
    this.keeper?.goToEnd();
  }

  goToFirstNew(): void {
    const [first] = this.unseen();
    this.elementOf(first)?.scrollIntoView({ block: 'start', behavior: 'smooth' });
  }

  /** Marks where the unread messages begin. */
  announceUnread(): void {
    this.unreadFrom.update((id) => this.messages.firstUnreadId() ?? id);
  }

  /** Notes what can be seen now, if anybody looks. */
  look(): void {
    const newest = this.messages.all().findLast(({ id }) => id)?.id;
    if (!newest || !this.isShown || document.visibilityState !== 'visible') {
      return;
    }
    // A conversation opens at its end.
    const isAllSeen = this.isAtEnd || this.seenId() === undefined;
    const seenId = isAllSeen ? newest : this.unseen().findLast((id) => this.isInView(id));
    if (seenId && seenId > (this.seenId() ?? 0)) {
      this.seenId.set(seenId);
    }
    const unreadId = this.messages.firstUnreadId();
    if (unreadId && (this.seenId() ?? 0) >= unreadId) {
      this.reader.markAsRead(this.seenId()!);
    }
  }

  private follow(): void {
    const { scrollTop, clientHeight } = this.scroll!;
    if (this.newMessages()) {
      UiZone.run(() => this.look());
    }
    // Whoever comes to "Load more" with the Tab key may be on the way to the field below.
    const isAsked = this.list!.querySelector('.older:focus-within');
    if (scrollTop < SCREENS_ABOVE * clientHeight && this.messages.canLoadMore() && !isAsked) {
      this.reader.loadPrevious();
    }
  }

  private isInView(id: number): boolean {
    const bottom = this.elementOf(id)?.getBoundingClientRect().bottom ?? Infinity;

    return bottom <= this.scroll!.getBoundingClientRect().bottom;
  }

  private elementOf(id: number): Element | null | undefined {
    return this.list?.querySelector(`[data-id="${id}"]`);
  }
}
