import { signal } from '@angular/core';

import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { CoreSilentError } from '@/services/errors/errors';
import { CoreLatest } from '@/services/util/latest';
import type { AddonMessagesMember } from '../messages.contract';

interface Page {
  people: AddonMessagesMember[];
  canLoadMore: boolean;
}

/** One of the lists of the contacts screen, read page by page. */
export class PeopleTab {
  readonly people = signal<AddonMessagesMember[]>([]);
  readonly loaded = signal(false);
  readonly canLoadMore = signal(false);
  readonly loadMoreError = signal(false);
  readonly failure = new CoreReadFailure('addon.messages.errorwhileretrievingcontacts');
  isInitialising = false;

  private readonly latest = new CoreLatest();

  constructor(
    /** The key of what shows when nobody is listed. */
    readonly emptyText: string,
    private readonly invalidate: () => Promise<void>,
    private readonly read: (limitFrom: number) => Promise<Page>,
  ) {}

  /** Reads the first page anew, or the next one. A refresh overtakes a page under way. */
  async fetch(isRefresh: boolean): Promise<void> {
    this.loadMoreError.set(false);
    const known = isRefresh ? [] : this.people();
    if (!known.length) {
      await this.invalidate();
    }
    try {
      const { people, canLoadMore } = await this.latest.run(() => this.read(known.length));
      const all = [...known, ...people];
      this.people.set([...new Map(all.map((person) => [person.id, person])).values()]);
      this.canLoadMore.set(canLoadMore);
      this.failure.clear();
    } catch (error) {
      this.loadMoreError.set(known.length > 0 && !(error instanceof CoreSilentError));
      this.failure.tell(error, { hasContent: this.people().length > 0 });
    }
  }

  remove(userId: number): void {
    this.people.update((people) => people.filter(({ id }) => id !== userId));
  }

  setBlocked(userId: number, isblocked: boolean): void {
    this.people.update((people) =>
      people.map((person) => (person.id === userId ? { ...person, isblocked } : person)),
    );
  }
}
