import { CoreDomUtils } from '../dialogs/dom-utils';
import { CoreToasts } from '../dialogs/toasts';
import { CoreErrorHelper } from '../errors/error-helper';
import { Translate } from '../lang/translate';
import type { CoreSitesCommonWSOptions, CoreSitesReadingStrategy } from '../sites/read-options';
import { CoreSites } from '../sites/sites';
import { CoreUtils } from '../util/utils';
import { type CoreItemsPage, CorePagedItemsSource } from './paged-items-source';

/**
 * What people collect on a site: first the items that wait on this device, then those of the site, as people have chosen
 * to see them. A subclass reads them, and says which paths they have.
 */
export abstract class CoreSiteItemsSource<
  Item extends object = object,
  Choice extends object = object,
  About = unknown,
> extends CorePagedItemsSource<Item, About> {
  /** What people have chosen to see, such as an order or a search. */
  choice?: Choice;
  readingStrategy?: CoreSitesReadingStrategy;
  /** Why only unsent items are there: the site can't be reached. */
  problem?: string;

  /** What people read when another choice needs a connection. */
  readonly needsConnectionText: string = 'core.listneedsconnection';

  protected readonly siteId = CoreSites.getCurrentSiteId();
  private readonly unsent = new WeakSet<Item>();
  /** What the items are that are loaded. */
  private loadedChoice?: Choice;

  /** Reads a page of the site's items; the first one is 0. */
  protected abstract readPage(
    page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<Item, About>>;

  /** Reads what has to be known before the items. Another choice needs only these. */
  protected async prepare(_options: CoreSitesCommonWSOptions): Promise<void> {}

  /** The items that the site doesn't have yet. They are read after the first page. */
  protected async readUnsent(): Promise<Item[]> {
    return [];
  }

  isUnsent(item: Item): boolean {
    return this.unsent.has(item);
  }

  /** Items that are loaded again come back as many as they were, so that nobody loses their place. */
  async loadPageItems(page: number): Promise<CoreItemsPage<Item, About>> {
    const { siteId, readingStrategy } = this;
    const options = { siteId, readingStrategy };
    if (!page && (!this.isLoaded() || this.choice === this.loadedChoice)) {
      await this.prepare(options);
    }
    const { choice } = this;
    const count = page || choice !== this.loadedChoice ? 1 : Math.max(1, this.getPagesLoaded());
    const pages = await this.readPages(page, count, options);
    // In this order: what was sent meanwhile is among those of the site, and nothing comes twice.
    const unsent = page ? [] : await this.readUnsent();
    unsent.forEach((item) => this.unsent.add(item));

    return { ...pages, items: [...unsent, ...pages.items] };
  }

  /** Says why another choice can't be had. */
  tellFailure(error: unknown): void {
    if (CoreUtils.isWebServiceError(error)) {
      void CoreDomUtils.showErrorModal(error);
    } else {
      void CoreToasts.show({ message: this.needsConnectionText, translateMessage: true });
    }
  }

  /** What the items are that people see now, when another choice couldn't be loaded. */
  returnToLoadedChoice(): void {
    this.choice = this.loadedChoice ?? this.choice;
    const items = this.getItems();
    if (items) {
      super.setItems(items, !this.isCompleted());
    }
  }

  protected override setItems(items: Item[], hasMoreItems: boolean): void {
    super.setItems(items, hasMoreItems);
    this.loadedChoice = this.choice;
  }

  private async readPages(
    first: number,
    count: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<Item, About>> {
    const items: Item[] = [];
    let pages = 0;
    let hasMoreItems = true;
    let about: About | undefined;
    try {
      while (hasMoreItems && pages < count) {
        const found = await this.readPage(first + pages, options);
        items.push(...found.items);
        hasMoreItems = !!found.hasMoreItems;
        about = found.about;
        pages++;
      }
      this.problem = undefined;
    } catch (error) {
      const hasOthers = this.getItems()?.some((item) => !this.isUnsent(item));
      if (first || hasOthers || CoreUtils.isWebServiceError(error)) {
        throw error;
      }
      this.problem =
        CoreErrorHelper.getErrorMessageFromError(error) ??
        Translate.instant('core.networkerrormsg');
      hasMoreItems = false;
    }

    return { items, hasMoreItems, pages, about };
  }
}
