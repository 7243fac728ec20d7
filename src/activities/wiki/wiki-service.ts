import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type {
  AddonModWikiClue,
  AddonModWikiPage,
  AddonModWikiPageForEditing,
} from './wiki.contract';

/** The path of wikis in a site: "mod_wiki/11/1400". */
export const ADDON_MOD_WIKI_PAGE_NAME = 'mod_wiki';

/** How often an editor tells the site that somebody is still writing there, in milliseconds. */
export const ADDON_MOD_WIKI_RENEW_LOCK_TIME = 30_000;

/** Wikis: pages that a class writes together, and that lead to each other. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiProvider extends CoreActivityProviderBase {
  readonly modName = 'wiki';

  /** A wiki with the titles of all its pages. */
  readonly getWiki = this.reader('mod_wiki_get_wiki');

  getPageContents(
    pageid: number,
    { cmId, ...options }: CoreSitesCommonWSOptions & { cmId: number },
  ): Promise<AddonModWikiPage> {
    return this.readActivity(cmId, 'mod_wiki_get_page', { pageid }, options);
  }

  /**
   * A page, or one section of it, as it is now. For a while, others hear that somebody is writing there. Without a
   * connection, it is as the editor had it last: what was begun there can be read.
   */
  getPageForEditing(
    cmId: number,
    pageid: number,
    section: string,
    siteId: string,
  ): Promise<AddonModWikiPageForEditing> {
    return this.readActivity(
      cmId,
      'mod_wiki_get_page_for_editing',
      { pageid, section },
      { siteId, readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST },
    );
  }

  /** Where a wiki is. Without a connection, those on this device are looked through. */
  async findWiki(
    clue: AddonModWikiClue,
    siteId?: string,
  ): Promise<{ cmid: number; course: number }> {
    const site = await CoreSites.getSite(siteId);
    const stored = await site.getStoredAnswers('mod_wiki_get_wiki', { component: this.component });
    const known = stored.find(({ id, subwikis }) =>
      'wikiid' in clue
        ? id === clue.wikiid
        : subwikis.some((subwiki) =>
            'subwikiid' in clue
              ? subwiki.id === clue.subwikiid
              : subwiki.pages.some((page) => page.id === clue.pageid),
          ),
    );

    return known ?? site.read('mod_wiki_find_wiki', clue);
  }

  async logPageView(pageid: number, courseId: number, siteId: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_wiki_view_page', { pageid }, { courseId, siteId });
  }

  async storeContent(
    { id: cmId }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
  ): Promise<string[]> {
    const { subwikis } = await this.getWiki(cmId, options);
    const pages = subwikis
      .flatMap((subwiki) => subwiki.pages)
      .map(({ id }) => this.getPageContents(id, { cmId, ...options }));

    return (await Promise.all(pages)).map(({ cachedcontent }) => cachedcontent);
  }
}

export const AddonModWiki = makeSingleton(AddonModWikiProvider);
