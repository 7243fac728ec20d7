import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import type { SiteAnswerOf, SiteFile } from '@/services/sites/protocol.contract';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import {
  type AddonModDataEntry,
  type AddonModDataOrder,
  type AddonModDataRecord,
  type AddonModDataSearch,
  DATA_SORT,
} from './data.contract';

/** The path of databases in a site: "mod_data/11/1600". */
export const ADDON_MOD_DATA_PAGE_NAME = 'mod_data';
export const ADDON_MOD_DATA_ENTRIES_PAGE_SIZE = 25;

/** Which entries people see, and in which order. */
export interface AddonModDataChoice extends AddonModDataOrder {
  /** 0 for those of all participants. */
  groupId: number;
  search?: AddonModDataSearch;
}

export const NEWEST_FIRST: AddonModDataOrder = { sort: DATA_SORT.timeadded, order: 'DESC' };

/** Databases: what a class collects, in fields and layouts that its teacher has made. */
@Injectable({ providedIn: 'root' })
export class AddonModDataProvider extends CoreActivityProviderBase {
  readonly modName = 'data';

  readonly getDatabase = this.reader('mod_data_get_data');

  /** A page of entries; the first one is 0. */
  getEntries(
    { id, cmid }: Pick<AddonModDataRecord, 'id' | 'cmid'>,
    { groupId, search, sort, order }: AddonModDataChoice,
    page: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<SiteAnswerOf<'mod_data_get_entries'>> {
    return this.readActivity(
      cmid,
      'mod_data_get_entries',
      {
        databaseid: id,
        groupid: groupId,
        page,
        perpage: ADDON_MOD_DATA_ENTRIES_PAGE_SIZE,
        sort,
        order,
        ...(search && { search }),
      },
      options,
    );
  }

  /** One entry. Without a connection, the lists on this device are looked through for it. */
  async getEntry(
    cmId: number,
    entryid: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<SiteAnswerOf<'mod_data_get_entry'>> {
    try {
      return await this.readActivity(cmId, 'mod_data_get_entry', { entryid }, options);
    } catch (error) {
      const lists = CoreUtils.isWebServiceError(error) ? [] : await this.getStored(options.siteId);
      const list = lists.find(({ entries }) => entries.some(({ id }) => id === entryid));
      const entry = list?.entries.find(({ id }) => id === entryid);

      return entry ? { entry, ratinginfo: list!.ratinginfo } : Promise.reject(error);
    }
  }

  /** All entries of a database that are on this device, for searches without a connection. */
  async getStoredEntries(databaseId: number, siteId: string): Promise<AddonModDataEntry[]> {
    const lists = await this.getStored(siteId);
    // Of several versions, the last one counts.
    const entries = lists
      .toReversed()
      .flatMap((list) => list.entries)
      .filter(({ databaseid }) => databaseid === databaseId);

    return [...new Map(entries.map((entry) => [entry.id, entry])).values()];
  }

  /** The groups among whose entries people choose. Where groups see each other, each has a list of its own. */
  async getGroupInfo(cmId: number, siteId: string): Promise<CoreGroupInfo> {
    const info = await CoreGroups.getActivityGroupInfo(cmId, true, siteId);
    const groups = info.groups.filter(({ id }) => id);

    return info.visibleGroups && groups.length
      ? { ...info, groups, defaultGroupId: groups[0].id }
      : info;
  }

  async logView(databaseid: number, courseId: number, siteId: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_data_view_database', { databaseid }, { courseId, siteId });
  }

  async storeContent(
    { id: cmId }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
  ): Promise<(string | SiteFile)[]> {
    const siteId = options.siteId ?? CoreSites.getCurrentSiteId();
    const database = await this.getDatabase(cmId, options);
    const { groups } = await this.getGroupInfo(cmId, siteId);
    const entries: AddonModDataEntry[] = [];
    for (const groupId of groups.length ? groups.map(({ id }) => id) : [0]) {
      const choice = { ...NEWEST_FIRST, groupId };
      let found = 0;
      for (let page = 0, isThere = true; isThere; page++) {
        const answer = await this.getEntries(database, choice, page, options);
        entries.push(...answer.entries);
        found += answer.entries.length;
        isThere = !!answer.entries.length && found < answer.count;
      }
    }
    await CoreUser.prefetchUserAvatars(entries, 'userpictureurl', siteId);

    return [
      database.listtemplateheader,
      database.listtemplate,
      database.listtemplatefooter,
      database.singletemplate,
      ...entries.flatMap(({ contents }) =>
        contents.flatMap(({ value, files }) => [
          ...(typeof value === 'string' ? [value] : []),
          ...files,
        ]),
      ),
    ];
  }

  private async getStored(siteId?: string): Promise<SiteAnswerOf<'mod_data_get_entries'>[]> {
    const site = await CoreSites.getSite(siteId);

    return site.getStoredAnswers('mod_data_get_entries', { component: this.component });
  }
}

export const AddonModData = makeSingleton(AddonModDataProvider);
