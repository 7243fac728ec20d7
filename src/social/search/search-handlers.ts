import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseRecord } from '@/services/course/course.contract';
import type {
  CoreCourseOptionsDisplayData,
  CoreCourseOptionsHandler,
} from '@/services/delegates/courses/course-options-delegate';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
  idFrom,
} from '@/services/delegates/links/link-handler';
import type {
  CoreMainMenuDisplayData,
  CoreMainMenuHandler,
} from '@/services/delegates/main-menu-delegate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CORE_SEARCH_PAGE_NAME, CoreSearchGlobalSearch } from './global-search';

/** The search over the whole site, in the main menu. */
@Injectable({ providedIn: 'root' })
export class CoreSearchMainMenuHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = CORE_SEARCH_PAGE_NAME;

  readonly name = 'CoreSearch';
  readonly priority = 400;
  private readonly data: CoreMainMenuDisplayData = {
    icon: 'fas-magnifying-glass',
    title: 'core.search',
    page: CoreSearchMainMenuHandlerService.PAGE_NAME,
    class: 'core-search-handler',
  };

  async isEnabled(): Promise<boolean> {
    return CoreSearchGlobalSearch.isEnabledInSite();
  }

  getDisplayData(): CoreMainMenuDisplayData {
    return this.data;
  }
}

export const CoreSearchMainMenuHandler = makeSingleton(CoreSearchMainMenuHandlerService);

/** The search inside a course, in its menu. */
@Injectable({ providedIn: 'root' })
export class CoreSearchCourseOptionHandlerService implements CoreCourseOptionsHandler {
  readonly name = 'CoreSearch';
  readonly priority = 100;

  async isEnabled(): Promise<boolean> {
    return CoreSearchGlobalSearch.isEnabledInSite();
  }

  async isEnabledForCourse(): Promise<boolean> {
    return true;
  }

  getDisplayData({ id: courseId }: CoreCourseRecord): CoreCourseOptionsDisplayData {
    return {
      icon: 'fas-magnifying-glass',
      title: 'core.search.searchcourse',
      page: '',
      open: () => openSearch({ courseId }),
    };
  }
}

export const CoreSearchCourseOptionHandler = makeSingleton(CoreSearchCourseOptionHandlerService);

/** Takes links to the site's search. */
@Injectable({ providedIn: 'root' })
export class CoreSearchLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'CoreSearchLinkHandler';
  pattern = /\/search\/index\.php/;
  override featureName = 'CoreMainMenuDelegate_CoreSearch';

  getActions(
    _siteIds: string[],
    _url: string,
    params: Record<string, string>,
  ): CoreContentLinksActionData[] {
    const pageParams = { query: params['q'], courseId: idFrom(params, 'courseid') };

    return [{ action: (siteId) => openSearch(pageParams, siteId) }];
  }
}

export const CoreSearchLinkHandler = makeSingleton(CoreSearchLinkHandlerService);

function openSearch(params: Record<string, unknown>, siteId?: string): Promise<boolean> {
  return CoreNavigator.navigateToSitePath(CORE_SEARCH_PAGE_NAME, { params, siteId });
}
