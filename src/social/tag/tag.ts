import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import {
  CoreCacheUpdateFrequency,
  type CoreSitesCommonWSOptions,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type {
  CoreTagAreaResult,
  CoreTagCloudAnswer,
  CoreTagCollectionRecord,
  CoreTagIndexParams,
} from './tag.contract';

/** The path of the tags' pages. */
export const CORE_TAG_PAGE_NAME = 'tag';

const COLLECTIONS_KEY = 'CoreTag:collections';

/** Words under which people find what belongs together on the current site. */
@Injectable({ providedIn: 'root' })
export class CoreTagProvider {
  areTagsAvailableInSite(): boolean {
    const site = CoreSites.getCurrentSite();

    return (
      !!site?.wsAvailable('core_tag_get_tagindex_per_area') &&
      !site.isFeatureDisabled('NoDelegate_CoreTag')
    );
  }

  async getTagCollections(
    options: CoreSitesCommonWSOptions = {},
  ): Promise<CoreTagCollectionRecord[]> {
    const site = await CoreSites.getSite(options.siteId);
    const { collections } = await site.read(
      'core_tag_get_tag_collections',
      {},
      {
        cacheKey: COLLECTIONS_KEY,
        updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_RARELY,
        ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
      },
    );

    return collections;
  }

  invalidateTagCollections(): Promise<void> {
    return CoreSites.getRequiredCurrentSite().invalidateWsCacheForKey(COLLECTIONS_KEY);
  }

  /** The tags of a collection whose name holds the text; of all collections for 0. */
  async getTagCloud(
    collectionId = 0,
    isStandard?: boolean,
    limit?: number,
    search = '',
    options: CoreSitesCommonWSOptions = {},
  ): Promise<CoreTagCloudAnswer> {
    const site = await CoreSites.getSite(options.siteId);
    const params = {
      collectionid: collectionId,
      ...(isStandard !== undefined && { isstandard: isStandard }),
      ...(limit && { limit }),
      search,
    };

    return site.read('core_tag_get_tag_cloud', params, {
      cacheKey: cloudKey(collectionId, isStandard, limit, search),
      updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_SOMETIMES,
      ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
    });
  }

  invalidateTagCloud(
    collectionId = 0,
    isStandard?: boolean,
    limit?: number,
    search = '',
  ): Promise<void> {
    const key = cloudKey(collectionId, isStandard, limit, search);

    return CoreSites.getRequiredCurrentSite().invalidateWsCacheForKey(key);
  }

  /** What carries a tag: a page of each area, or of the one that is asked for. The id or the name is enough. */
  async getTagIndexPerArea(
    tagId: number,
    tagName = '',
    collectionId = 0,
    areaId = 0,
    fromContextId = 0,
    contextId = 0,
    recursive = true,
    page = 0,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<CoreTagAreaResult[]> {
    const site = await CoreSites.getSite(options.siteId);
    const params: CoreTagIndexParams = {
      tagid: tagId,
      tagname: tagName,
      collectionid: collectionId,
      areaid: areaId,
      fromcontextid: fromContextId,
      contextid: contextId,
      recursive,
    };

    return site.read(
      'core_tag_get_tagindex_per_area',
      { ...params, page },
      {
        cacheKey: indexKey(params),
        updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_OFTEN,
        ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
      },
    );
  }

  /** Has all pages be read anew. */
  invalidateTagIndexPerArea(
    tagId: number,
    tagName = '',
    collectionId = 0,
    areaId = 0,
    fromContextId = 0,
    contextId = 0,
    recursive = true,
  ): Promise<void> {
    return CoreSites.getRequiredCurrentSite().invalidateWsCacheForKey(
      indexKey({
        tagid: tagId,
        tagname: tagName,
        collectionid: collectionId,
        areaid: areaId,
        fromcontextid: fromContextId,
        contextid: contextId,
        recursive,
      }),
    );
  }
}

export const CoreTag = makeSingleton(CoreTagProvider);

const cloudKey = (...params: unknown[]) => `CoreTag:cloud:${JSON.stringify(params)}`;
const indexKey = (params: CoreTagIndexParams) => `CoreTag:index:${JSON.stringify(params)}`;
