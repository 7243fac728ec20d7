import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { AddonBlockRecentlyAccessedItemRecord } from './items.contract';

const CACHE_KEY = 'AddonBlockRecentlyAccessedItems:items';
const LIMIT = 9;

export interface AddonBlockRecentlyAccessedItemsItem extends AddonBlockRecentlyAccessedItemRecord {
  iconUrl: string;
}

/** Reads which activities the person has opened last. */
@Injectable({ providedIn: 'root' })
export class AddonBlockRecentlyAccessedItemsProvider {
  /** The latest first. */
  async getRecentItems({ siteId, readingStrategy }: CoreSitesCommonWSOptions = {}): Promise<
    AddonBlockRecentlyAccessedItemsItem[]
  > {
    const site = await CoreSites.getSite(siteId);
    const items = await site.read(
      'block_recentlyaccesseditems_get_recent_items',
      { limit: LIMIT },
      { cacheKey: CACHE_KEY, readingStrategy },
    );

    return Promise.all(
      items.map(async (item) => ({
        ...item,
        iconUrl: await CoreCourseModuleDelegate.getModuleIconSrc(item.modname, item.iconurl),
      })),
    );
  }

  async invalidateRecentItems(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(CACHE_KEY);
  }
}

export const AddonBlockRecentlyAccessedItems = makeSingleton(
  AddonBlockRecentlyAccessedItemsProvider,
);
