import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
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
import { CORE_TAG_PAGE_NAME, CoreTag } from './tag';

const FEATURE = 'CoreMainMenuDelegate_CoreTag';

/** The search for tags, in the main menu. */
@Injectable({ providedIn: 'root' })
export class CoreTagMainMenuHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = CORE_TAG_PAGE_NAME;

  readonly name = 'CoreTag';
  readonly priority = 300;
  private readonly data: CoreMainMenuDisplayData = {
    icon: 'fas-tags',
    title: 'core.tag.tags',
    page: CoreTagMainMenuHandlerService.PAGE_NAME,
    class: 'core-tag-search-handler',
  };

  async isEnabled(): Promise<boolean> {
    return CoreTag.areTagsAvailableInSite();
  }

  getDisplayData(): CoreMainMenuDisplayData {
    return this.data;
  }
}

export const CoreTagMainMenuHandler = makeSingleton(CoreTagMainMenuHandlerService);

/** Takes links to the page of a tag. */
@Injectable({ providedIn: 'root' })
export class CoreTagIndexLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'CoreTagIndexLinkHandler';
  pattern = /\/tag\/index\.php/;
  override featureName = FEATURE;

  getActions(
    _siteIds: string[],
    _url: string,
    params: Record<string, string>,
  ): CoreContentLinksActionData[] {
    const pageParams = {
      tagId: idFrom(params, 'id'),
      tagName: params['tag'],
      collectionId: idFrom(params, 'tc'),
      areaId: idFrom(params, 'ta'),
      fromContextId: idFrom(params, 'from'),
      contextId: idFrom(params, 'ctx'),
      recursive: params['rec'] !== '0',
    };
    // Without a tag, the site shows the search there.
    const page = pageParams.tagId || pageParams.tagName ? 'index' : 'search';

    return [{ action: (siteId) => open(page, pageParams, siteId) }];
  }
}

export const CoreTagIndexLinkHandler = makeSingleton(CoreTagIndexLinkHandlerService);

/** Takes links to the search for tags. */
@Injectable({ providedIn: 'root' })
export class CoreTagSearchLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'CoreTagSearchLinkHandler';
  pattern = /\/tag\/search\.php/;
  override featureName = FEATURE;

  getActions(
    _siteIds: string[],
    _url: string,
    params: Record<string, string>,
  ): CoreContentLinksActionData[] {
    const pageParams = { collectionId: idFrom(params, 'tc'), query: params['query'] };

    return [{ action: (siteId) => open('search', pageParams, siteId) }];
  }
}

export const CoreTagSearchLinkHandler = makeSingleton(CoreTagSearchLinkHandlerService);

function open(page: string, params: Record<string, unknown>, siteId?: string): Promise<boolean> {
  return CoreNavigator.navigateToSitePath(`${CORE_TAG_PAGE_NAME}/${page}`, { params, siteId });
}
