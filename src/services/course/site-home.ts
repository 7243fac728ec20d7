import { Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { makeSingleton } from '@/platform/singleton';
import { CoreSites } from '@/services/sites/sites';
import type { CoreSite } from '@/services/sites/site';
import { CoreCourse } from './course';
import type { CoreCourseSectionData } from './course-data';
import type { CoreNewsForumRecord } from './site-home.contract';

/** The numbers by which a site lists what it offers on its home page. */
export enum FrontPageItemNames {
  NEWS_ITEMS = 1,
  LIST_OF_COURSE = 2,
  LIST_OF_CATEGORIES = 3,
  ENROLLED_COURSES = 4,
  COURSE_SEARCH_BOX = 5,
}

export type CoreFrontPageItem = keyof typeof FrontPageItemNames;

/** The home page of a site: a course of which one section is shown, and a few ways to others. */
@Injectable({ providedIn: 'root' })
export class CoreSiteHomeProvider {
  /** What the site offers to people who are signed in, in its order. Numbers that the app doesn't know are left out. */
  getFrontPageItems(frontpageloggedin = ''): CoreFrontPageItem[] {
    const names = frontpageloggedin
      .split(',')
      .map((number) => FrontPageItemNames[Number(number)] as CoreFrontPageItem | undefined)
      .filter((name) => name !== undefined);

    return [...new Set(names)];
  }

  /** The section that the home page shows, unless the site wants none there. */
  findMainSection(
    site: CoreSite,
    sections: CoreCourseSectionData[],
  ): CoreCourseSectionData | undefined {
    const { numsections } = site.getStoredConfig() ?? { numsections: '1' };

    return Number(numsections) ? sections.find(({ section }) => section === 1) : undefined;
  }

  /** Whether the home page has anything to show. Fails when that can't be told. */
  async isAvailable(siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    if (this.getFrontPageItems(site.getStoredConfig('frontpageloggedin')).length) {
      return true;
    }

    // What is stored is enough, so that the main menu needn't wait for the site.
    const sections = await firstValueFrom(
      CoreCourse.getSectionsObservable(site.getSiteHomeId(), { siteId: site.id }),
    );
    const section = this.findMainSection(site, sections);

    return !!section && !!(section.summary || section.contents.length);
  }

  /** The forum with the site's news. Fails when there is none. */
  async getNewsForum(siteHomeId: number, siteId?: string): Promise<CoreNewsForumRecord> {
    const site = await CoreSites.getSite(siteId);

    return site.read(
      'core_course_get_news_forum',
      { courseid: siteHomeId },
      { cacheKey: newsForumKey(siteHomeId) },
    );
  }

  async invalidateNewsForum(siteHomeId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(newsForumKey(siteHomeId));
  }
}

export const CoreSiteHome = makeSingleton(CoreSiteHomeProvider);

const newsForumKey = (courseId: number) => `CoreSiteHome:newsForum:${courseId}`;
