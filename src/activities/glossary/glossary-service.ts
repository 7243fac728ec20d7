import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import type { SiteFile } from '@/services/sites/protocol.contract';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import type { AddonModGlossaryEntry } from './glossary.contract';

/** The path of glossaries in a site: "mod_glossary/11/1500". */
export const ADDON_MOD_GLOSSARY_PAGE_NAME = 'mod_glossary';

/** Glossaries: terms that a class collects and explains. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryProvider extends CoreActivityProviderBase {
  readonly modName = 'glossary';

  /** A glossary with all its entries, so that one can also browse and search it without a connection. */
  readonly getGlossary = this.reader('mod_glossary_get_glossary');

  /** One entry. Without a connection, the glossaries on this device are looked through for it. */
  async getEntry(
    entryid: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<{ entry: AddonModGlossaryEntry }> {
    try {
      return await this.readActivity(0, 'mod_glossary_get_entry', { entryid }, options);
    } catch (error) {
      const entry = CoreUtils.isWebServiceError(error)
        ? undefined
        : await this.findStoredEntry(entryid, options.siteId);

      return entry ? { entry } : Promise.reject(error);
    }
  }

  async logEntryView(entryid: number, courseId: number, siteId: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_glossary_view_entry', { entryid }, { courseId, siteId });
  }

  async storeContent(
    { id }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
  ): Promise<(string | SiteFile)[]> {
    const { entries } = await this.getGlossary(id, options);
    await CoreUser.prefetchUserAvatars(entries, 'userpictureurl', options.siteId);

    return entries.flatMap(({ definition, attachments }) => [definition, ...attachments]);
  }

  private async findStoredEntry(
    entryid: number,
    siteId?: string,
  ): Promise<AddonModGlossaryEntry | undefined> {
    const site = await CoreSites.getSite(siteId);
    const { component } = this;
    const glossaries = await site.getStoredAnswers('mod_glossary_get_glossary', { component });

    return glossaries.flatMap(({ entries }) => entries).find(({ id }) => id === entryid);
  }
}

export const AddonModGlossary = makeSingleton(AddonModGlossaryProvider);
