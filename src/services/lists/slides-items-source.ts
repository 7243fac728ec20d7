import { Subject } from 'rxjs';

type ItemId = string | number;

/** The items of slides, of which one is shown. */
export abstract class CoreSlidesSource<Item extends object> {
  /** Emits when the items have changed, or another one was asked for. */
  readonly changes = new Subject<void>();

  /** The one shown first. Any record will do from which its id can be told. */
  constructor(public initialItem?: Partial<Item>) {}

  /** Tells the items apart. */
  abstract getItemId(item: Partial<Item>): ItemId;

  /** The items known so far, or nothing before the first load. */
  abstract getItems(): Item[] | undefined;

  /** The next (1) or the previous (-1) item. */
  abstract getNeighbour(item: Item, step: 1 | -1): Item | undefined;

  /** Gets ready what an item shows. */
  abstract loadItem(item: Item): Promise<void>;

  /** The known item with the same id. */
  findItem(item: Partial<Item>): Item | undefined {
    const id = this.getItemId(item);

    return this.getItems()?.find((other) => this.getItemId(other) === id);
  }

  /** The same for an item that somebody wants to see. */
  getWantedItem(item: Partial<Item>): Item | undefined {
    return this.findItem(item);
  }
}

/** Slides that are all known, such as the chapters of a book. */
export abstract class CoreSlidesItemsSource<Item extends object> extends CoreSlidesSource<Item> {
  private items?: Item[];

  abstract loadItems(): Promise<Item[]>;

  /** Loads all items. The one shown stays, if it is still there. */
  async load(): Promise<void> {
    this.items = await this.loadItems();
    this.changes.next();
  }

  getItems(): Item[] | undefined {
    return this.items;
  }

  getNeighbour(item: Item, step: 1 | -1): Item | undefined {
    const items = this.items ?? [];
    const index = items.indexOf(item);

    return index < 0 ? undefined : items[index + step];
  }

  async loadItem(): Promise<void> {}
}

/** Kept by the source in each item. */
export interface CoreDynamicSlide {
  /** Whether all that the slide shows is there. */
  loaded?: boolean;
  /** Whether it is to be loaded again before it is shown next. */
  dirty?: boolean;
}

/** Slides without an end, such as days. Each is loaded when it is shown. */
export abstract class CoreDynamicSlidesItemsSource<
  Item extends CoreDynamicSlide,
> extends CoreSlidesSource<Item> {
  private readonly items: Item[] = [];
  private readonly readings = new WeakMap<Item, Promise<void>>();

  constructor(override readonly initialItem: Item) {
    super(initialItem);
  }

  abstract getPreviousItem(item: Item): Item | undefined;

  abstract getNextItem(item: Item): Item | undefined;

  /** Answers the item with all that its slide shows; with `preferOffline`, with what is known without asking the site. */
  abstract loadItemData(item: Item, preferOffline?: boolean): Promise<Item>;

  /** Loads what all items need. */
  async fetchData(): Promise<void> {}

  getItems(): Item[] | undefined {
    return this.items.length ? this.items : undefined;
  }

  getNeighbour(item: Item, step: 1 | -1): Item | undefined {
    const neighbour = step > 0 ? this.getNextItem(item) : this.getPreviousItem(item);

    return neighbour && this.keep(neighbour);
  }

  /** Its slide shows at once, however far it is: what is on it comes later. */
  override getWantedItem(item: Item): Item {
    return this.keep(item);
  }

  /** Loads an item (the first one when absent), unless it is there and still good. */
  async load(item: Item = this.initialItem): Promise<void> {
    const kept = this.keep(item);
    this.changes.next();
    const reading = this.readings.get(kept);
    if (kept.dirty || (!kept.loaded && !reading)) {
      await this.read(kept);
    } else {
      await reading;
    }
  }

  loadItem(item: Item): Promise<void> {
    return this.load(item);
  }

  /** Has every item load again before it is shown next. Until then it shows what it has. */
  markAllItemsDirty(): void {
    this.items.forEach((item) => (item.dirty = true));
  }

  /** The same, and nothing shows what was there. */
  markAllItemsUnloaded(): void {
    this.items.forEach((item) => Object.assign(item, { dirty: true, loaded: false }));
  }

  /** There is one record of each item, which changes in place. */
  private keep(item: Item): Item {
    const known = this.findItem(item);
    if (!known) {
      this.items.push(item);
      void this.prepare(item);
    }

    return known ?? item;
  }

  /** One sees the next slide before it is loaded. */
  private async prepare(item: Item): Promise<void> {
    const data = await this.loadItemData(item, true).catch(() => undefined);
    if (!item.loaded) {
      Object.assign(item, data, { loaded: false, dirty: item.dirty });
    }
  }

  private read(item: Item): Promise<void> {
    item.dirty = false;
    const reading: Promise<void> = this.loadItemData(item, false).then(
      (data) => {
        if (this.readings.get(item) === reading) {
          this.readings.delete(item);
          Object.assign(item, data, { loaded: true, dirty: item.dirty });
        }
      },
      (error) => {
        if (this.readings.get(item) === reading) {
          this.readings.delete(item);
          item.dirty = true;
          throw error;
        }
      },
    );
    this.readings.set(item, reading);

    return reading;
  }
}
