import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreSyncBaseProvider, type CoreSyncResult } from '@/services/sync/sync-base';
import { readCourseAnew } from './completion';
import { COURSE_SYNCED } from './completion-events';
import { CoreCourseOffline, MANUAL_COMPLETION } from './course-offline';
import { modulesOf, readSections, sectionsKey } from './sections';

/** Sends the marks that people have made in courses without a connection. */
@Injectable({ providedIn: 'root' })
export class CoreCourseSyncProvider extends CoreSyncBaseProvider {
  static readonly AUTO_SYNCED = COURSE_SYNCED;

  constructor() {
    super('CoreCourse');
  }

  /** Sends what waits in one course. */
  async syncCourse(
    courseId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreSyncResult> {
    if (!(await CoreCourseOffline.getManualCompletions(courseId, siteId)).length) {
      return { updated: false, warnings: [] };
    }
    const overtaken = await this.giveUpOvertaken(courseId, siteId);
    const { updated, warnings } = await this.syncItem(courseId, siteId, [MANUAL_COMPLETION]);
    await this.giveUpRefused(courseId, siteId);
    const result = { updated, warnings: [...overtaken, ...warnings] };
    if (updated || result.warnings.length) {
      CoreEvents.trigger(COURSE_SYNCED, { courseId, warnings: result.warnings }, siteId);
    }
    if (updated) {
      void readCourseAnew(await CoreSites.getSite(siteId), courseId);
    }

    return result;
  }

  /** Sends what waits in all courses of an account. */
  async syncAllCourses(siteId: string): Promise<void> {
    await this.syncAll(siteId, [MANUAL_COMPLETION], (id) => this.syncCourse(Number(id), siteId));
  }

  protected override async invalidate(courseId: string, siteId: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(sectionsKey(Number(courseId)));
  }

  /** What was changed on the site after the person made their mark is newer, and stays. */
  private async giveUpOvertaken(courseId: number, siteId: string): Promise<string[]> {
    const site = await CoreSites.getSite(siteId);
    const sections = await readSections(site, courseId, CoreSitesReadingStrategy.SERVER_ONLY);
    const modules = modulesOf(sections);
    const warnings: string[] = [];
    for (const { data } of await CoreCourseOffline.getManualCompletions(courseId, siteId)) {
      const module = modules.find(({ id }) => id === data.cmid);
      const { state = 0, timecompleted = 0 } = module?.completiondata ?? {};
      if (module && !!state !== data.completed && timecompleted > data.time) {
        await CoreCourseOffline.deleteManualCompletion(data.cmid, siteId);
        warnings.push(Translate.instant('core.course.markovertaken', { $a: module.name }));
      }
    }

    return warnings;
  }

  /** Nobody can change a mark so that the site takes it after all. */
  private async giveUpRefused(courseId: number, siteId: string): Promise<void> {
    for (const { data, problem } of await CoreCourseOffline.getManualCompletions(
      courseId,
      siteId,
    )) {
      if (problem !== null) {
        await CoreCourseOffline.deleteManualCompletion(data.cmid, siteId);
      }
    }
  }
}

export const CoreCourseSync = makeSingleton(CoreCourseSyncProvider);
