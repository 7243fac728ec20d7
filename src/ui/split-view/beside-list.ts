import { DestroyRef, ElementRef, inject } from '@angular/core';

import type { CorePagedItemsSource } from '@/services/lists/paged-items-source';
import { CoreSwipeItemsNavigator } from '@/services/lists/swipe-items-navigator';
import { type CoreNavigationOptions, CoreNavigator } from '@/services/navigation/navigator';
import { CoreSplitViewComponent } from './split-view';

/**
 * What ties the screen of an item to the list from which it was opened. Make it while the screen is made, with the
 * list's source, and give `navigator` to `core-swipe-navigation`.
 */
export class CoreBesideList<
  Item extends object = object,
  Source extends CorePagedItemsSource<Item> = CorePagedItemsSource<Item>,
> {
  /** Leads to the next item; nothing for those opened by a link. */
  readonly navigator?: CoreSwipeItemsNavigator<Item, Source>;

  private readonly route = CoreNavigator.getCurrentRoute();
  /** The path to which those of the list's items are added; nothing when the item was opened without its list. */
  private readonly itemsPath = findItemsPath(this.route);
  private readonly splitView = inject(CoreSplitViewComponent, { optional: true });
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor(source?: Source & CorePagedItemsSource<Item>) {
    if (source) {
      const navigator = new CoreSwipeItemsNavigator<Item, Source>(source);
      this.navigator = navigator;
      void navigator.start();
      inject(DestroyRef).onDestroy(() => navigator.destroy());
    }
  }

  /** Whether the list is there beside the screen. */
  get isBeside(): boolean {
    return !!this.splitView?.isWide;
  }

  /** Whether people see the screen now, and no other on top of it. */
  async isShown(): Promise<boolean> {
    return (
      (await CoreNavigator.isInSight(this.element)) &&
      CoreNavigator.isCurrent(CoreNavigator.getRouteFullPath(this.route!))
    );
  }

  /** Opens another item of the list, or what stands among them, such as an editor. Answers nothing when there is no list. */
  open(itemPath: string, options?: CoreNavigationOptions): Promise<boolean> | undefined {
    const { itemsPath } = this;

    return itemsPath ? CoreNavigator.navigate(`${itemsPath}/${itemPath}`, options) : undefined;
  }

  /** Back to the list, when there is nothing to see here any more. Whoever has gone elsewhere is led there on their return. */
  async leave(): Promise<void> {
    await CoreNavigator.untilInSight(this.element);
    await (this.splitView?.closeItem() ?? CoreNavigator.back());
  }
}

function findItemsPath(
  route: ReturnType<typeof CoreNavigator.getCurrentRoute>,
): string | undefined {
  const { stepsToItems } = route ? CoreNavigator.getRouteData(route) : {};

  return stepsToItems
    ? CoreNavigator.getRouteFullPath(route!).split('/').slice(0, -stepsToItems).join('/')
    : undefined;
}
