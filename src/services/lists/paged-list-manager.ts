import { signal, type Type, type WritableSignal } from '@angular/core';
import { Subscription } from 'rxjs';

import { CoreScreen } from '@/platform/screen';
import { CoreNavigator } from '../navigation/navigator';
import type { CoreRouteParams } from '../navigation/page-params';
import { isWithin, plainPath } from '../navigation/paths';
import { CoreLogger } from '../util/logger';
import { CoreUtils } from '../util/utils';
import { CoreItemsSourcesTracker } from './items-sources-tracker';
import type { CorePagedItemsSource } from './paged-items-source';

/** What the `core-split-view` around a list tells. */
export interface CoreListSplitView {
  /** Whether the items open beside the list. */
  readonly isWide: boolean;
  readonly outletActivated: boolean;
}

/**
 * Stands between a list's screen and its source: the screen shows `items`, and opens the chosen one with `select`. Beside
 * a list on a wide window there is always an item, and it is marked in the list.
 */
export class CorePagedListManager<
  Item extends object = object,
  Source extends CorePagedItemsSource<Item> = CorePagedItemsSource<Item>,
> {
  private readonly source: WritableSignal<Source & CorePagedItemsSource<Item>>;
  /** The path of the list. */
  private readonly path: string;
  /** The path of the item shown, below that of the list. */
  private readonly shownItemPath = signal('');
  private splitView?: CoreListSplitView;
  private isStarted = false;
  private isViewLogged = false;
  private readonly isGivenUp = signal(false);
  private readonly subscriptions = new Subscription();

  constructor(
    source: Source & CorePagedItemsSource<Item>,
    pageComponent: Type<unknown>,
    /** What stands between the path of the page and those of its items, where the page is made for other things too. */
    private readonly itemsPath = '',
  ) {
    this.source = signal(source);
    const route = CoreNavigator.getCurrentRoute({ pageComponent });
    this.path = route ? CoreNavigator.getRouteFullPath(route) : CoreNavigator.getCurrentPath();
    CoreItemsSourcesTracker.addReference(source, this);
    this.subscriptions.add(CoreNavigator.pageChanges.subscribe((path) => this.noteShown(path)));
    this.subscriptions.add(CoreScreen.layoutObservable.subscribe(() => this.openDefaultItem()));
  }

  get items(): Item[] {
    return this.source().getItems() ?? [];
  }

  /** Whether there is something to show, be it that nothing could be read. */
  get loaded(): boolean {
    return this.source().isLoaded() || this.isGivenUp();
  }

  get empty(): boolean {
    return this.loaded && !this.items.length;
  }

  /** Whether there is nothing more to load. */
  get completed(): boolean {
    return this.source().isCompleted() || this.isGivenUp();
  }

  getSource(): Source {
    return this.source();
  }

  /** Shows another source, such as the results of a search. */
  setSource(source: Source): void {
    if (source === this.source()) {
      return;
    }
    CoreItemsSourcesTracker.addReference(source, this);
    CoreItemsSourcesTracker.removeReference(this.source(), this);
    this.source.set(source);
    this.isGivenUp.set(false);
  }

  /** Called by the screen after its first load, with its split view, and again each time it is shown. */
  async start(splitView = this.splitView): Promise<void> {
    this.watchSplitViewOutlet(splitView);
    this.isStarted = true;
    if (this.source().isDirty()) {
      await CoreUtils.ignoreErrors(this.load());
    }
    this.logView();
    await this.openDefaultItem();
  }

  /** Marks the item shown in the split view, without opening one. */
  watchSplitViewOutlet(splitView?: CoreListSplitView): void {
    this.splitView = splitView;
    this.noteShown(CoreNavigator.getCurrentPath());
  }

  /** Loads the next page. */
  async load(): Promise<void> {
    await this.source().load();
    this.endLoad();
  }

  /** Loads the list anew. */
  async reload(): Promise<void> {
    await this.source().reload();
    this.endLoad();
  }

  /** Empties the list, when it couldn't be loaded. A refresh fills it again. */
  reset(): void {
    this.source().reset();
    this.isGivenUp.set(true);
  }

  /** Opens the item's screen: beside the list where there is room, else on top of it. */
  select(item: Item): Promise<void> {
    const source = this.source();

    return this.open(source.getItemPath(item), source.getItemQueryParams(item));
  }

  /** Opens what is no item but has its place among them, such as the form for a new one. */
  async open(path: string, params: CoreRouteParams = {}): Promise<void> {
    await CoreNavigator.navigate(this.pathOf(path), { params, reset: !!this.splitView?.isWide });
  }

  /** Marks the item that is shown: `[attr.aria-current]="manager.getItemAriaCurrent(item)"`. */
  getItemAriaCurrent(item: Item): 'page' | null {
    return isWithin(this.shownItemPath(), this.source().getItemPath(item)) ? 'page' : null;
  }

  destroy(): void {
    this.subscriptions.unsubscribe();
    CoreItemsSourcesTracker.removeReference(this.source(), this);
  }

  /** Tells that the list is looked at, once in the screen's life. A failure shows nowhere. */
  protected async logActivity(): Promise<void> {}

  /** What opens by itself beside the list. Nothing leaves the choice to the user. */
  protected getDefaultItem(): Item | undefined {
    return this.items[0];
  }

  /** Whether people look at the list, or at one of its items. */
  protected get isInSight(): boolean {
    return isWithin(plainPath(CoreNavigator.getCurrentPath()), plainPath(this.path));
  }

  private endLoad(): void {
    this.isGivenUp.set(false);
    if (this.isStarted) {
      this.logView();
    }
  }

  private logView(): void {
    if (!this.isViewLogged && this.source().isLoaded()) {
      this.isViewLogged = true;
      this.logActivity().catch((error) =>
        CoreLogger.getInstance('CorePagedListManager').warn('The view was not logged', error),
      );
    }
  }

  private async openDefaultItem(): Promise<void> {
    const item = this.isStarted ? this.getDefaultItem() : undefined;
    if (item && this.splitView?.isWide && !this.splitView.outletActivated) {
      await CoreNavigator.openInnerPage(this.pathOf(this.source().getItemPath(item)), {
        params: this.source().getItemQueryParams(item),
        insteadOf: this.path,
      });
    }
  }

  private pathOf(itemPath: string): string {
    return `${this.path}/${this.itemsPath}${itemPath}`;
  }

  private noteShown(path: string): void {
    const listPath = `${plainPath(this.path)}/${this.itemsPath}`;
    const shown = plainPath(path);
    this.shownItemPath.set(shown.startsWith(listPath) ? shown.slice(listPath.length) : '');
  }
}
