import { signal } from '@angular/core';

import type { CoreRouteParams } from '../navigation/page-params';

export interface CoreItemsPage<Item, About = unknown> {
  items: Item[];
  /** Whether another page follows. No when absent. */
  hasMoreItems?: boolean;
  /** How many pages these are; one when absent. */
  pages?: number;
  /** What came with them about the whole list, such as how many items it has. */
  about?: About;
}

/**
 * The items of a list, read page by page, and the way to each item's screen. `CoreItemsSourcesTracker` shares a source
 * between the list and the screens of its items, so that these can lead on to the next one.
 */
export abstract class CorePagedItemsSource<Item extends object = object, About = unknown> {
  /** What came with the page that was read last. An answer that was overtaken leaves nothing here. */
  about?: About;

  /** Lists show what belongs to them, too: whatever changes, they are drawn again. */
  private readonly items = signal<Item[] | undefined>(undefined, { equal: () => false });
  private hasMoreItems = true;
  private pagesLoaded = 0;
  private dirty = false;
  /** The newest read, while it is under way. */
  private reading?: Promise<void>;

  /** Tells sources of one class apart by what they were made with. Absent last arguments make no difference. */
  static getSourceId(...args: unknown[]): string {
    const last = args.findLastIndex((arg) => arg !== undefined && arg !== null);

    return JSON.stringify(args.slice(0, last + 1));
  }

  /** Reads a page; the first one is 0. */
  abstract loadPageItems(page: number): Promise<CoreItemsPage<Item, About>>;

  /** The path of the item's screen, below that of the list. */
  abstract getItemPath(item: Item): string;

  /** What the item's screen is opened with. */
  getItemQueryParams(_item: Item): CoreRouteParams {
    return {};
  }

  /** Has the site be asked again. For sources that keep answers. */
  async invalidateCache(): Promise<void> {}

  /** Reads the next page, if there is one. Items that may be out of date are read anew from the first page on. */
  load(): Promise<void> {
    if (this.dirty) {
      return this.reload();
    }

    return this.reading ?? (this.isCompleted() ? Promise.resolve() : this.read());
  }

  /** Reads the first page anew. The former items stay until it is there, and when it can't be had. */
  async reload(): Promise<void> {
    const { dirty } = this;
    this.dirty = false;
    this.reading = undefined;
    try {
      await this.read(0);
    } catch (error) {
      this.dirty ||= dirty;
      throw error;
    }
  }

  /** Forgets all that was read. */
  reset(): void {
    this.items.set(undefined);
    this.hasMoreItems = true;
    this.pagesLoaded = 0;
    this.dirty = false;
    this.reading = undefined;
  }

  /** The items read so far, or nothing before the first page. */
  getItems(): Item[] | undefined {
    return this.items();
  }

  isLoaded(): boolean {
    return !!this.items();
  }

  /** Whether no page is left to read. */
  isCompleted(): boolean {
    return this.isLoaded() && !this.hasMoreItems;
  }

  isEmpty(): boolean {
    return this.items()?.length === 0;
  }

  /** Tells that the items may be out of date: they are read again when the list is shown next. */
  setDirty(dirty: boolean): void {
    this.dirty = dirty;
  }

  isDirty(): boolean {
    return this.dirty;
  }

  /** Which page comes next. Pages may hold fewer items than were asked for, so the items alone don't tell. */
  protected getPagesLoaded(): number {
    return this.pagesLoaded;
  }

  /** Keeps the whole list. Sources override it to change the order, and call this one. */
  protected setItems(items: Item[], hasMoreItems: boolean): void {
    this.hasMoreItems = hasMoreItems;
    this.items.set(items);
  }

  /** A read that was overtaken, by a reload or a reset, changes nothing any more. */
  private read(page = this.getPagesLoaded()): Promise<void> {
    const finish = (action: () => void) => {
      if (this.reading !== reading) {
        return this.reading;
      }
      this.reading = undefined;
      return action();
    };
    const reading: Promise<void> = this.loadPageItems(page).then(
      ({ items, hasMoreItems = false, pages = 1, about }) =>
        finish(() => {
          this.pagesLoaded = page + pages;
          this.about = about;
          const all = page ? [...(this.items() ?? []), ...items] : items;
          this.setItems(this.withoutRepeated(all), hasMoreItems);
        }),
      (error) =>
        finish(() => {
          throw error;
        }),
    );
    this.reading = reading;

    return reading;
  }

  /** Something new may have moved an item to the next page since its own was read. */
  private withoutRepeated(items: Item[]): Item[] {
    const paths = new Set<string>();

    return items.filter((item) => {
      const path = this.getItemPath(item);
      const isRepeated = !!path && paths.has(path);
      paths.add(path);

      return !isRepeated;
    });
  }
}
