import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreError } from '@/services/errors/errors';
import { CoreFilepool } from '@/services/files/filepool';
import { Translate } from '@/services/lang/translate';
import {
  CoreCacheUpdateFrequency,
  type CoreSitesCommonWSOptions,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { AddonModLabelRecord } from './label.contract';

/** The owner of the files and stored answers of labels. */
export const ADDON_MOD_LABEL_COMPONENT = 'qzaModLabel';

/** Labels: texts that stand in a course between its activities. */
@Injectable({ providedIn: 'root' })
export class AddonModLabelProvider {
  static readonly ROOT_CACHE_KEY = 'qzaModLabel:';

  /** The label of a module. */
  getLabel(
    courseId: number,
    cmId: number | string,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModLabelRecord> {
    return this.getLabelByField(courseId, 'coursemodule', cmId, options);
  }

  /** A label by its own id. */
  getLabelById(
    courseId: number,
    labelId: number | string,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModLabelRecord> {
    return this.getLabelByField(courseId, 'id', labelId, options);
  }

  async invalidateLabelData(courseId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(this.getLabelDataCacheKey(courseId));
  }

  /** Has the stored answers about a label expire, and its files where nobody knows when they change. */
  async invalidateContent(
    moduleId: number,
    courseId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await Promise.all([
      this.invalidateLabelData(courseId, siteId),
      CoreFilepool.invalidateFilesByComponent(siteId, ADDON_MOD_LABEL_COMPONENT, moduleId, true),
    ]);
  }

  /** All labels of a course come in one answer. */
  private getLabelDataCacheKey(courseId: number): string {
    return `${AddonModLabelProvider.ROOT_CACHE_KEY}label:${courseId}`;
  }

  private async getLabelByField(
    courseId: number,
    field: 'id' | 'coursemodule',
    value: number | string,
    { siteId, readingStrategy }: CoreSitesCommonWSOptions = {},
  ): Promise<AddonModLabelRecord> {
    const site = await CoreSites.getSite(siteId);
    const { labels } = await site.read(
      'mod_label_get_labels_by_courses',
      { courseids: [courseId] },
      {
        cacheKey: this.getLabelDataCacheKey(courseId),
        updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_RARELY,
        component: ADDON_MOD_LABEL_COMPONENT,
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );
    const label = labels.find((entry) => entry[field] === Number(value));
    if (!label) {
      throw new CoreError(Translate.instant('core.course.modulenotfound'));
    }

    return label;
  }
}

export const AddonModLabel = makeSingleton(AddonModLabelProvider);
