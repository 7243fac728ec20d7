import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreActivityProvider } from '@/services/course/activity-provider';
import { CoreCourse } from '@/services/course/course';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { AddonModPageRecord } from './page.contract';

/** The owner of the files and stored answers of pages. */
export const ADDON_MOD_PAGE_COMPONENT = 'mod_page';

/** Pages: activities that are a text to read. */
@Injectable({ providedIn: 'root' })
export class AddonModPageProvider implements CoreActivityProvider {
  readonly modName = 'page';
  readonly component = ADDON_MOD_PAGE_COMPONENT;

  /** Whether pages can be read on the site. */
  async isPluginEnabled(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).wsAvailable('mod_page_get_page');
  }

  /** A page with its text. What was read once can be read again without a connection. */
  async getPageData(
    courseId: number,
    cmId: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<AddonModPageRecord> {
    const site = await CoreSites.getSite(options.siteId);

    return site.read(
      'mod_page_get_page',
      { cmid: cmId },
      {
        cacheKey: pagesKey(courseId),
        component: ADDON_MOD_PAGE_COMPONENT,
        componentId: cmId,
        ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
      },
    );
  }

  /** Tells the site that the person reads the page, which may complete it. */
  async logView(id: number, courseId: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_page_view_page', { pageid: id }, { courseId, siteId });
  }

  /** Has the stored answers about a page expire. */
  async invalidateContent(moduleId: number, courseId: number, siteId?: string): Promise<void> {
    await Promise.all([
      this.invalidatePageData(courseId, siteId),
      CoreCourse.invalidateModule(moduleId, siteId),
    ]);
  }

  /** Has the stored texts of the course's pages expire. */
  async invalidatePageData(courseId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(pagesKey(courseId));
  }
}

export const AddonModPage = makeSingleton(AddonModPageProvider);

const pagesKey = (courseId: number) => `AddonModPage:pages:${courseId}`;
