import { CoreDomUtils } from '../dialogs/dom-utils';
import type { CoreSlidesSource } from './slides-items-source';

export interface CoreSlidesListener<Item> {
  /** Another slide is shown, the first one included. */
  onSelectedItemUpdated(item: Item): void;
}

/** Knows which item of a source is shown. The screen gives it to `core-swipe-slides`. */
export class CoreSlidesItemsManager<
  Item extends object = object,
  Source extends CoreSlidesSource<Item> = CoreSlidesSource<Item>,
> {
  private selectedItem?: Item;
  private readonly listeners = new Set<CoreSlidesListener<Item>>();
  private readonly subscription;

  constructor(private readonly source: Source & CoreSlidesSource<Item>) {
    this.subscription = source.changes.subscribe(() => this.update());
  }

  getSource(): Source {
    return this.source;
  }

  /** The item shown, or nothing before the first load. */
  getSelectedItem(): Item | undefined {
    return this.selectedItem;
  }

  /** Shows an item of the source. */
  setSelectedItem(item: Item): void {
    this.select(item);
    this.source.loadItem(item).catch((error) => void CoreDomUtils.showErrorModal(error));
  }

  /** Answers the function that removes the listener. */
  addListener(listener: CoreSlidesListener<Item>): () => void {
    this.listeners.add(listener);

    return () => this.listeners.delete(listener);
  }

  destroy(): void {
    this.subscription.unsubscribe();
    this.listeners.clear();
  }

  /** The item shown may have another record now, or be gone. */
  private update(): void {
    const { source } = this;
    const wanted = this.selectedItem ?? source.initialItem;
    const item = (wanted && source.findItem(wanted)) ?? source.getItems()?.[0];
    if (item) {
      this.select(item);
    }
  }

  private select(item: Item): void {
    const former = this.selectedItem;
    this.selectedItem = item;
    if (!former || this.source.getItemId(former) !== this.source.getItemId(item)) {
      [...this.listeners].forEach((listener) => listener.onSelectedItemUpdated(item));
    }
  }
}
