import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { requireDone } from '@/services/sites/failures';
import {
  CoreCacheUpdateFrequency,
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import type { AddonBlogEntriesFilter, AddonBlogEntry } from './blog.contract';

const ENTRIES_KEY = 'AddonBlog:entries';

/** What people write for all on their site to read. */
@Injectable({ providedIn: 'root' })
export class AddonBlogProvider {
  /** The site's name for what the files and comments of entries belong to. */
  static readonly COMPONENT = 'blog';

  /** Whether the site has a blog. */
  async isPluginEnabled(siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);

    return site.wsAvailable('core_blog_get_entries') && site.canUseAdvancedFeature('blog');
  }

  /** Whether the person may write in it. */
  async isEditingEnabled(siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    const access = await site.read(
      'core_blog_get_access_information',
      {},
      {
        cacheKey: 'AddonBlog:access',
        updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_SOMETIMES,
      },
    );

    return access.canwrite;
  }

  /** A page of entries, the newest first. */
  async getEntries(
    filter: AddonBlogEntriesFilter,
    { siteId, readingStrategy, page = 0 }: CoreSitesCommonWSOptions & { page?: number } = {},
  ): Promise<{ entries: AddonBlogEntry[]; totalentries: number }> {
    const site = await CoreSites.getSite(siteId);

    return site.read(
      'core_blog_get_entries',
      { ...filter, page },
      {
        cacheKey: ENTRIES_KEY,
        updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_OFTEN,
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );
  }

  /**
   * One entry, as the site has it now. Without a connection, it is looked for in the list in which somebody has read it.
   * Answers nothing when there is none.
   */
  async getEntry(
    entryid: number,
    list: AddonBlogEntriesFilter = {},
    siteId?: string,
  ): Promise<AddonBlogEntry | undefined> {
    const { SERVER_ONLY, CACHE_FIRST } = CoreSitesReadingStrategy;
    const find = (entries: AddonBlogEntry[]) => entries.find(({ id }) => id === entryid);
    try {
      const options = { siteId, readingStrategy: SERVER_ONLY };
      return find((await this.getEntries({ entryid }, options)).entries);
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) {
        throw error;
      }
      let found: AddonBlogEntry | undefined;
      let isEnd = false;
      for (let page = 0; !found && !isEnd; page++) {
        const options = { siteId, page, readingStrategy: CACHE_FIRST };
        const { entries } = await this.getEntries(list, options).catch(() => {
          throw error;
        });
        found = find(entries);
        isEnd = !entries.length;
      }

      return found;
    }
  }

  /** Has all entries be read anew: each stands in several lists. */
  async invalidateEntries(_filter?: AddonBlogEntriesFilter, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(ENTRIES_KEY);
  }

  async logView(filter: AddonBlogEntriesFilter, siteId?: string): Promise<void> {
    requireDone(await (await CoreSites.getSite(siteId)).write('core_blog_view_entries', filter));
  }
}

export const AddonBlog = makeSingleton(AddonBlogProvider);
