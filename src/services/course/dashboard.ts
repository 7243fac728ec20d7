import { Injectable } from '@angular/core';
import { defer, lastValueFrom, map, Observable, switchMap } from 'rxjs';

import { makeSingleton } from '@/platform/singleton';
import { CoreError } from '@/services/errors/errors';
import { CoreCacheUpdateFrequency, CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { CoreCoursesDashboardBlock } from './dashboard.contract';

export interface CoreCoursesDashboardOptions extends CoreSitesCommonWSOptions {
  /** The dashboard when absent. */
  myPage?: string;
  /** Whose page it is; the person's own when absent. */
  userId?: number;
}

export interface CoreCoursesDashboardBlocks {
  mainBlocks: CoreCoursesDashboardBlock[];
  sideBlocks: CoreCoursesDashboardBlock[];
}

/** The blocks that a site puts on somebody's own pages. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesDashboardProvider {
  static readonly MY_PAGE_DEFAULT = '__default';
  static readonly MY_PAGE_COURSES = '__courses';

  /** The blocks of a page, as they stand in its middle or at its side: what is stored, then the site's if it differs. */
  getDashboardBlocksObservable(
    options: CoreCoursesDashboardOptions = {},
  ): Observable<CoreCoursesDashboardBlocks> {
    return this.getDashboardBlocksFromWSObservable(options).pipe(map(splitByPlace));
  }

  async getDashboardBlocks(
    userId?: number,
    siteId?: string,
    myPage = CoreCoursesDashboardProvider.MY_PAGE_DEFAULT,
  ): Promise<CoreCoursesDashboardBlocks> {
    return splitByPlace(await this.getDashboardBlocksFromWS(myPage, userId, siteId));
  }

  /** The same as one list. */
  getDashboardBlocksFromWSObservable({
    myPage = CoreCoursesDashboardProvider.MY_PAGE_DEFAULT,
    userId = 0,
    siteId,
    readingStrategy,
  }: CoreCoursesDashboardOptions = {}): Observable<CoreCoursesDashboardBlock[]> {
    return defer(() => CoreSites.getSite(siteId)).pipe(
      switchMap((site) => {
        const hasSeveralPages = site.isVersionGreaterEqualThan('4.0');
        if (!hasSeveralPages && myPage !== CoreCoursesDashboardProvider.MY_PAGE_DEFAULT) {
          throw new CoreError('mypage param is no accessible on core_block_get_dashboard_blocks');
        }

        return site
          .readObservable(
            'core_block_get_dashboard_blocks',
            {
              returncontents: true,
              ...(hasSeveralPages && { mypage: myPage }),
              ...(userId && { userid: userId }),
            },
            {
              cacheKey: this.getDashboardBlocksCacheKey(myPage, userId),
              updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_RARELY,
              ...CoreSites.getReadingStrategyPreSets(readingStrategy),
            },
          )
          .pipe(
            map(({ blocks = [] }) =>
              hasSeveralPages ? blocks.filter((block) => !isPartOfCoursesPage(block)) : blocks,
            ),
          );
      }),
    );
  }

  /** Waits for the site when the stored answer has expired. */
  getDashboardBlocksFromWS(
    myPage?: string,
    userId?: number,
    siteId?: string,
  ): Promise<CoreCoursesDashboardBlock[]> {
    return lastValueFrom(this.getDashboardBlocksFromWSObservable({ myPage, userId, siteId }));
  }

  /** Has the stored blocks of a page expire: that page, and that person, with which they were read. */
  async invalidateDashboardBlocks(
    myPage?: string,
    userId?: number,
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(this.getDashboardBlocksCacheKey(myPage, userId));
  }

  getDashboardBlocksCacheKey(
    myPage = CoreCoursesDashboardProvider.MY_PAGE_DEFAULT,
    userId = 0,
  ): string {
    return `CoreCoursesDashboard:blocks:${myPage}:${userId}`;
  }

  /** Whether the site can list its blocks. */
  async isAvailable(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).wsAvailable('core_block_get_dashboard_blocks');
  }

  async isDisabled(siteId?: string): Promise<boolean> {
    return this.isDisabledInSite(await CoreSites.getSite(siteId));
  }

  isDisabledInSite(site = CoreSites.getCurrentSite()): boolean {
    return site?.isFeatureDisabled('CoreMainMenuDelegate_CoreCoursesDashboard') ?? false;
  }
}

export const CoreCoursesDashboard = makeSingleton(CoreCoursesDashboardProvider);

/** Sites also send the overview that is built into their page of courses. It isn't one of the person's blocks. */
function isPartOfCoursesPage({ instanceid, name, region }: CoreCoursesDashboardBlock): boolean {
  return instanceid === 0 && name === 'myoverview' && region === 'forced';
}

/** Themes name the places of their pages as they like. The middle is "content" or "main", or whatever is no side. */
function splitByPlace(blocks: CoreCoursesDashboardBlock[]): CoreCoursesDashboardBlocks {
  const inMiddle = ({ region }: CoreCoursesDashboardBlock) => /^(content|main)$/.test(region);
  const isMain = blocks.some(inMiddle)
    ? inMiddle
    : ({ region }: CoreCoursesDashboardBlock) => !region.includes('side');

  return {
    mainBlocks: blocks.filter(isMain),
    sideBlocks: blocks.filter((block) => !isMain(block)),
  };
}
