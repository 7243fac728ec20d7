import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

/** Narrows a search. What is absent or empty narrows nothing. */
export interface CoreSearchGlobalSearchFilters {
  courseIds?: number[];
  /** Kinds of things, such as "mod_forum-post". */
  searchAreaIds?: string[];
  searchAreaCategoryIds?: string[];
  contextIds?: number[];
}

/** The same, as sites name it. */
export interface CoreSearchFiltersParams {
  courseids?: number[];
  areaids?: string[];
  categoryids?: string[];
  contextids?: number[];
}

export interface CoreSearchGlobalSearchResult {
  /** Unique among all results. */
  id: string;
  /** Text. */
  title: string;
  /** A part of what was found, as markup. */
  content?: string;
  /** Its page on the site. */
  url: string;
  /** The icon of its activity. */
  iconurl?: string;
  courseid?: number;
  coursefullname?: string;
  /** Whoever has written it. */
  userid?: number;
  userfullname?: string;
  userpictureurl?: string;
  /** Seconds. */
  timemodified?: number;
}

/** Several kinds of things under one name, such as "Activities". */
export interface CoreSearchAreaCategory {
  id: string;
  name: string;
}

declare global {
  interface SiteFunctions {
    core_search_get_results: SiteFunction<
      { query: string; filters: CoreSearchFiltersParams; page: number },
      { totalcount: number; results: CoreSearchGlobalSearchResult[]; hasmore: boolean }
    >;
    core_search_get_search_area_categories: SiteFunction<
      Record<never, never>,
      { categories: CoreSearchAreaCategory[] }
    >;
    /** Notes that somebody has seen what a search found. */
    core_search_view_results: SiteFunction<
      { query: string; filters: CoreSearchFiltersParams },
      SiteDone
    >;
  }
}
