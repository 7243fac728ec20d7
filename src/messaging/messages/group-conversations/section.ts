/*
 * Holds one list of conversations with its paging in signals. load() replaces the list, loadMore()
 * adds to its end, and change() and remove() patch what is there. The order to show is computed
 * apart, from the list and the unsent texts.
 */
import { computed, type Signal, signal } from '@angular/core';

import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreLatest, CoreOvertakenError } from '@/services/util/latest';
import type { AddonMessagesConversation } from '../messages.contract';
import { withConversation } from '../services/by-time';
import type { AddonMessagesConversationsFilter } from '../services/conversations';
import { AddonMessages, AddonMessagesProvider } from '../services/messages';
import { exchangeWith } from '../services/offline';
import { type AddonMessagesUnsent, byTime } from '../services/unsent';

const PAGE = AddonMessagesProvider.LIMIT_CONVERSATIONS;

/** One kind of conversations in the list. It is read when it is opened. */
export class ConversationsSection {
  /**
   * Undefined until the first read has ended; an empty array means it was read and has none.
   */
  readonly conversations = signal<AddonMessagesConversation[] | undefined>(undefined);
  /** The one with the newest message stands first. */
  readonly shown = computed(() => {
    const conversations = this.conversations();
    const unsent = this.unsent();

    return (
      conversations &&
      byTime(conversations, (one) => ({
        date: one.lastmessagedate,
        unsent: unsent.get(exchangeWith(one)),
      }))
    );
  });
  /** Nothing while the site hasn't told it. */
  readonly count = signal<number | undefined>(undefined);
  readonly unread = signal(0);
  /**
   * Open from the start, so the first fetch of the page reads it.
   */
  readonly isOpen = signal(true);
  readonly canLoadMore = signal(false);
  readonly loadMoreError = signal(false);

  private readonly latest = new CoreLatest();
  /**
   * The load begun last, for which overtaken ones wait.
   */
  private newest?: Promise<void>;

  constructor(
    readonly optionName: string,
    readonly titleString: string,
    readonly emptyString: string,
    private readonly filter: AddonMessagesConversationsFilter,
    private readonly siteId: string,
    /** By exchange. */
    private readonly unsent: Signal<ReadonlyMap<string, AddonMessagesUnsent>>,
  ) {}

  /** Whether a conversation belongs here. */
  holds({ type, isfavourite }: Pick<AddonMessagesConversation, 'type' | 'isfavourite'>): boolean {
    const { favourites, types } = this.filter;

    // A favourite is refused by a filter of types, even if its type fits, so it belongs to one
    // section.
    return favourites ? isfavourite : !isfavourite && !!types?.includes(type);
  }

  /** Reads anew all that was shown so far, or the first page. Ends when that shows, or what a newer read has brought. */
  load(readingStrategy?: CoreSitesReadingStrategy): Promise<void> {
    const load = this.read(readingStrategy).catch((error) => {
      if (error instanceof CoreOvertakenError) {
        // If that load is overtaken too, its own handler leads on to the next, so the chain ends
        // with the last one.
        return this.newest;
      }
      throw error;
    });
    // Set before any handler can run, so an overtaken load finds its successor here.
    this.newest = load;

    return load;
  }

  private async read(readingStrategy?: CoreSitesReadingStrategy): Promise<void> {
    // If PAGE were 50, 60 shown conversations would need 2 pages; with none shown, the maximum
    // makes it 1.
    const pages = Math.max(1, Math.ceil((this.conversations()?.length ?? 0) / PAGE));
    const options = { siteId: this.siteId, readingStrategy };
    const answers = await this.latest.run(() =>
      Promise.all(
        Array.from({ length: pages }, (_, page) =>
          AddonMessages.getConversations(this.filter, page * PAGE, options),
        ),
      ),
    );
    this.conversations.set(withoutDoubles(answers.flatMap((answer) => answer.conversations)));
    // The last page decides, and there is at least one.
    this.canLoadMore.set(answers.at(-1)!.canLoadMore);
  }

  async loadMore(): Promise<void> {
    this.loadMoreError.set(false);
    const known = this.conversations() ?? [];
    try {
      const options = { siteId: this.siteId };
      const answer = await AddonMessages.getConversations(this.filter, known.length, options);
      this.conversations.set(withoutDoubles([...known, ...answer.conversations]));
      this.canLoadMore.set(answer.canLoadMore);
    } catch (error) {
      // Noted for the section and thrown on for the caller.
      this.loadMoreError.set(true);
      throw error;
    }
  }

  change(id: number, change: Partial<AddonMessagesConversation>): void {
    this.conversations.update((all) =>
      all?.reduce(
        (others, one) => (one.id === id ? withConversation(others, { ...one, ...change }) : others),
        all,
      ),
    );
  }

  remove(id: number): void {
    this.conversations.update((all) => all?.filter((conversation) => conversation.id !== id));
  }
}

/** A conversation may move to another page while they are read. */
function withoutDoubles(conversations: AddonMessagesConversation[]): AddonMessagesConversation[] {
  // A Map keeps the place of the first entry and the value of the last: ids 1, 2, 1 give the newer
  // 1, then 2.
  return [...new Map(conversations.map((entry) => [entry.id, entry])).values()];
}
