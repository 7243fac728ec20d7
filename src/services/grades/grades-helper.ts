import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreSites } from '@/services/sites/sites';
import type { CoreGradeRecord } from './grades.contract';

/** A grade in a list, with its details folded or not. */
export interface CoreGradeRow extends CoreGradeRecord {
  expanded: boolean;
}

/** Grades as screens show them. */
@Injectable({ providedIn: 'root' })
export class CoreGradesHelperProvider {
  /** The person's own grades in a module; none on sites that don't tell. */
  async getModuleGradeRows(cmId: number, siteId?: string): Promise<CoreGradeRow[]> {
    const site = await CoreSites.getSite(siteId);
    if (!site.wsAvailable('core_grades_get_module_grades')) {
      return [];
    }
    const grades = await site.read(
      'core_grades_get_module_grades',
      { cmid: cmId },
      { cacheKey: gradesKey(cmId) },
    );

    return grades.map((grade) => ({ ...grade, expanded: false }));
  }

  async invalidateModuleGradeRows(cmId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(gradesKey(cmId));
  }
}

export const CoreGradesHelper = makeSingleton(CoreGradesHelperProvider);

const gradesKey = (cmId: number) => `CoreGradesHelper:module:${cmId}`;
