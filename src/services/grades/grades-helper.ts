import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CORE_COURSE_PAGE_NAME } from '@/services/course/course';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { CoreMenuEntry } from '@/services/util/utils';
import { type CoreGradesFormattedTable, formatTable } from './format-table';
import { CoreGrades } from './grades';
import type { CoreGradeItemRecord, CoreGradeRecord, CoreGradesTable } from './grades.contract';

/** Where the grades of courses are, in every tab of the main menu. */
const CORE_GRADES_PAGE_NAME = 'grades';
/** The tab of a course with the grades of its people, or of the person. */
const CORE_GRADES_COURSE_TAB = 'CoreGrades';

/** A grade in a list, with its details folded or not. */
export interface CoreGradeRow extends CoreGradeRecord {
  expanded: boolean;
}

/** Grades as screens show them. */
@Injectable({ providedIn: 'root' })
export class CoreGradesHelperProvider {
  // Grades of an activity.

  /** The person's own grades in a module; none on sites that don't tell. */
  async getModuleGradeRows(cmId: number, siteId?: string): Promise<CoreGradeRow[]> {
    const site = await CoreSites.getSite(siteId);
    if (!site.wsAvailable('core_grades_get_module_grades')) {
      return [];
    }
    const grades = await site.read(
      'core_grades_get_module_grades',
      { cmid: cmId },
      { cacheKey: moduleKey(cmId), readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST },
    );

    return grades.map((grade) => ({ ...grade, expanded: false }));
  }

  /** Somebody's grades in a module, for those who change them; one's own when no user is named. */
  async getGradeModuleItems(
    courseId: number,
    cmId: number,
    userId?: number,
    siteId?: string,
  ): Promise<CoreGradeItemRecord[]> {
    const items = await CoreGrades.getGradeItems(courseId, userId, siteId);

    return items.filter((item) => item.cmid === cmId);
  }

  async invalidateGradeModuleItems(
    courseId: number,
    userId?: number,
    siteId?: string,
  ): Promise<void> {
    await CoreGrades.invalidateGradeItems(courseId, userId, siteId);
  }

  // Choices when grading.

  /** The value of the choice with this label; nothing when there is none. */
  getGradeValueFromLabel(menu: CoreMenuEntry[], label: string): number | undefined {
    return menu.find((entry) => entry.label === label)?.value;
  }

  /** The grades that can be given, the best first, after an entry for none. A scale counts from 1. */
  async makeGradesMenu(
    maximum: number,
    scale: string | undefined,
    defaultLabel: string,
    defaultValue: number,
  ): Promise<CoreMenuEntry[]> {
    const words = scale?.split(',').map((word) => word.trim());
    const grades = words
      ? words.map((label, index) => ({ label, value: index + 1 }))
      : Array.from({ length: Math.max(0, maximum) + 1 }, (_, value) => ({
          label: String(value),
          value,
        }));

    return [{ label: defaultLabel, value: defaultValue }, ...grades.reverse()];
  }

  // The table of a course.

  async formatGradesTable(table: CoreGradesTable): Promise<CoreGradesFormattedTable> {
    return formatTable(table);
  }

  /**
   * Opens somebody's grades in a course, at an activity if one is named. Without a person, one's own; those who see
   * everybody's get to choose, and each person opens at that activity.
   */
  async goToGrades(
    courseId: number,
    userId?: number,
    cmId?: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    if (!userId && (await CoreGrades.canSeeAllGrades(courseId, siteId).catch(() => false))) {
      await CoreNavigator.navigateToSitePath(`${CORE_COURSE_PAGE_NAME}/${courseId}`, {
        params: { selectedTab: CORE_GRADES_COURSE_TAB, selectedTabParams: cmId && { cmId } },
        siteId,
      });
      return;
    }
    await CoreNavigator.navigateToSitePath(`${CORE_GRADES_PAGE_NAME}/course/${courseId}`, {
      params: { userId, cmId },
      siteId,
    });
  }
}

export const CoreGradesHelper = makeSingleton(CoreGradesHelperProvider);

const moduleKey = (cmId: number) => `CoreGradesHelper:module:${cmId}`;
