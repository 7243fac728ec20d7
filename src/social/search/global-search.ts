import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { requireDone } from '@/services/sites/failures';
import { CoreCacheUpdateFrequency, CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type {
  CoreSearchAreaCategory,
  CoreSearchFiltersParams,
  CoreSearchGlobalSearchFilters,
  CoreSearchGlobalSearchResult,
} from './search.contract';

declare global {
  interface CoreEventsData {
    core_search_global_search_filters_updated: CoreSearchGlobalSearchFilters;
  }
}

/** Somebody has changed the filters in the panel. */
export const CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED =
  'core_search_global_search_filters_updated';
export const CORE_SEARCH_PAGE_NAME = 'search';

/** Finds courses, activities and what people have written, on the whole of the current site. */
@Injectable({ providedIn: 'root' })
export class CoreSearchGlobalSearchService {
  /** Whether the current site can be searched. */
  isEnabledInSite(): boolean {
    return !!CoreSites.getCurrentSite()?.wsAvailable('core_search_get_results');
  }

  /** A page of what fits best; 0 is the first. */
  async getResults(
    query: string,
    filters: CoreSearchGlobalSearchFilters,
    page: number,
    siteId?: string,
  ): Promise<{ results: CoreSearchGlobalSearchResult[]; canLoadMore: boolean }> {
    const site = await CoreSites.getSite(siteId);
    const { results, hasmore } = await site.read(
      'core_search_get_results',
      { query, filters: toParams(filters), page },
      // People look for what is there now. Without a connection, they still see what they found before.
      { readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST },
    );

    return { results, canLoadMore: hasmore };
  }

  async getSearchAreaCategories(): Promise<CoreSearchAreaCategory[]> {
    const site = CoreSites.getRequiredCurrentSite();
    const { categories } = await site.read(
      'core_search_get_search_area_categories',
      {},
      { updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_RARELY },
    );

    return categories;
  }

  /** Tells the site that somebody sees what a search found. */
  async logViewResults(query: string, filters: CoreSearchGlobalSearchFilters): Promise<void> {
    const site = CoreSites.getRequiredCurrentSite();
    const params = { query, filters: toParams(filters) };
    requireDone(await site.write('core_search_view_results', params));
  }
}

export const CoreSearchGlobalSearch = makeSingleton(CoreSearchGlobalSearchService);

function toParams(filters: CoreSearchGlobalSearchFilters): CoreSearchFiltersParams {
  const params = {
    courseids: filters.courseIds,
    areaids: filters.searchAreaIds,
    categoryids: filters.searchAreaCategoryIds,
    contextids: filters.contextIds,
  };

  return Object.fromEntries(Object.entries(params).filter(([, ids]) => ids?.length));
}
