import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { requireDone } from '@/services/sites/failures';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { updateCompletion } from './stored-completion';

export interface CoreCourseManualCompletion {
  cmid: number;
  courseId: number;
  completed: boolean;
  /** When the person made the mark, in seconds. */
  time: number;
}

/** The mark that an activity is done, or isn't any more. Each course is synchronised as a whole. */
export const MANUAL_COMPLETION: CoreOfflineWork<CoreCourseManualCompletion, void> = {
  name: 'core_course_manual_completion',
  updateAnswers: ({ site, data: { completed, ...module }, time }) =>
    updateCompletion(site, module, {
      state: Number(completed),
      timecompleted: time,
      overrideby: undefined,
    }),
  getItemId: (_, id) => id,
  send: async ({ data: { cmid, completed }, write }) => {
    requireDone(await write('core_completion_update_manual', { cmid, completed }));
  },
};

/** What people have marked in courses and the site doesn't know yet. */
@Injectable({ providedIn: 'root' })
export class CoreCourseOfflineProvider {
  /** The marks of a course that wait to be sent. */
  getManualCompletions(
    courseId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreOfflineEntry<CoreCourseManualCompletion>[]> {
    return CoreOfflineSend.getEntries(MANUAL_COMPLETION, siteId, String(courseId));
  }

  /** The ids of the modules that people have marked as done in any course, as far as the site doesn't know it yet. */
  async getModulesMarkedDone(siteId: string): Promise<Set<number>> {
    const entries = await CoreOfflineSend.getEntries(MANUAL_COMPLETION, siteId);

    return new Set(entries.flatMap(({ data }) => (data.completed ? data.cmid : [])));
  }

  /** Gives up a mark that waits to be sent. */
  async deleteManualCompletion(cmId: number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    await CoreOfflineSend.drop(MANUAL_COMPLETION, siteId, String(cmId));
  }
}

export const CoreCourseOffline = makeSingleton(CoreCourseOfflineProvider);
