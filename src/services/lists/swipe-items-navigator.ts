import type { ActivatedRouteSnapshot } from '@angular/router';

import { CoreNavigator } from '../navigation/navigator';
import { CoreItemsSourcesTracker } from './items-sources-tracker';
import type { CorePagedItemsSource } from './paged-items-source';

/** Nobody waits for an item that is further down. */
const MOST_PAGES = 20;

/**
 * Leads from the screen of an item to those of its neighbours in a list. The screen makes it while the screen itself is
 * made, and gives it to `core-swipe-navigation` on its content.
 */
export class CoreSwipeItemsNavigator<
  Item extends object = object,
  Source extends CorePagedItemsSource<Item> = CorePagedItemsSource<Item>,
> {
  private readonly route = CoreNavigator.getCurrentRoute()!;
  private isDestroyed = false;

  constructor(private readonly source: Source & CorePagedItemsSource<Item>) {
    CoreItemsSourcesTracker.addReference(source, this);
  }

  /**
   * Loads the list until it has the item and the next one. An item that was opened from its address may stand far below.
   */
  async start(): Promise<void> {
    try {
      for (let pages = 0; pages < MOST_PAGES && this.needsMore(); pages++) {
        await this.source.load();
      }
    } catch {
      // One can't swipe then, but the item is there.
    }
  }

  destroy(): void {
    this.isDestroyed = true;
    CoreItemsSourcesTracker.removeReference(this.source, this);
  }

  getSource(): Source {
    return this.source;
  }

  /** The item shown, if the list has it. */
  getSelectedItem(): Item | undefined {
    const path = `/${this.getSelectedItemPathFromRoute(this.route.snapshot)}`;

    return this.source
      .getItems()
      ?.find((item) => path.endsWith(`/${this.source.getItemPath(item)}`));
  }

  /** The next or the previous item to which one can swipe. */
  getNeighbour(direction: 'next' | 'previous'): Item | undefined {
    const items = (this.source.getItems() ?? []).filter((item) => !this.skipItemInSwipe(item));
    const selected = this.getSelectedItem();
    const index = selected ? items.indexOf(selected) : -1;

    return index < 0 ? undefined : items[index + (direction === 'next' ? 1 : -1)];
  }

  /** Opens that item in place of this one. Answers false when there is none, or this one may not be left. */
  async navigateTo(direction: 'next' | 'previous'): Promise<boolean> {
    const item = this.getNeighbour(direction);
    if (!item) {
      return false;
    }

    const itemPath = this.source.getItemPath(this.getSelectedItem()!);
    const path = CoreNavigator.getRouteFullPath(this.route).split('/');
    const listPath = path.slice(0, -itemPath.split('/').length).join('/');
    return CoreNavigator.navigate(`${listPath}/${this.source.getItemPath(item)}`, {
      params: this.source.getItemQueryParams(item),
      replace: true,
    });
  }

  /** The path of the item that the route shows; what comes before that makes no difference. */
  protected getSelectedItemPathFromRoute(route: ActivatedRouteSnapshot): string | undefined {
    return route.pathFromRoot.flatMap(({ url }) => url.map(({ path }) => path)).join('/');
  }

  /** Whether one swipes past the item, such as a form in the list. */
  protected skipItemInSwipe(_item: Item): boolean {
    return false;
  }

  private needsMore(): boolean {
    return !this.isDestroyed && !this.source.isCompleted() && !this.getNeighbour('next');
  }
}
