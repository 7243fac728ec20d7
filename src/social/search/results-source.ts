import { CorePagedItemsSource, type CoreItemsPage } from '@/services/lists/paged-items-source';
import { CoreSites } from '@/services/sites/sites';
import { CoreSearchGlobalSearch } from './global-search';
import type {
  CoreSearchGlobalSearchFilters,
  CoreSearchGlobalSearchResult,
} from './search.contract';

/** What a search finds, page by page. After a change of the query or the filters, it has to be read anew. */
export class CoreSearchResultsSource extends CorePagedItemsSource<CoreSearchGlobalSearchResult> {
  private readonly siteId = CoreSites.getCurrentSiteId();

  constructor(
    private query: string,
    private filters: CoreSearchGlobalSearchFilters,
  ) {
    super();
  }

  getQuery(): string {
    return this.query;
  }

  hasEmptyQuery(): boolean {
    return !this.query.trim();
  }

  setQuery(query: string): void {
    if (query !== this.query) {
      this.query = query;
      this.setDirty(true);
    }
  }

  getFilters(): CoreSearchGlobalSearchFilters {
    return this.filters;
  }

  setFilters(filters: CoreSearchGlobalSearchFilters): void {
    if (JSON.stringify(filters) !== JSON.stringify(this.filters)) {
      this.filters = filters;
      this.setDirty(true);
    }
  }

  /** Also before anything was searched for. */
  override isEmpty(): boolean {
    return !this.getItems()?.length;
  }

  async loadPageItems(page: number): Promise<CoreItemsPage<CoreSearchGlobalSearchResult>> {
    const { results, canLoadMore } = await CoreSearchGlobalSearch.getResults(
      this.query,
      this.filters,
      page,
      this.siteId,
    );

    return { items: results, hasMoreItems: canLoadMore };
  }

  getItemPath({ id }: CoreSearchGlobalSearchResult): string {
    return id;
  }
}
