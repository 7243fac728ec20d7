import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import type { SiteFunctionName, SiteParams } from '@/services/sites/protocol.contract';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { CoreUtils } from '@/services/util/utils';
import { readCourseAnew } from './completion';
import { COURSE_SYNCED } from './completion-events';

interface ViewLog {
  /** The course in which the view may complete something. */
  courseId?: number;
  wsFunction: SiteFunctionName;
  params: SiteParams<SiteFunctionName>;
}

const VIEW_LOG: CoreOfflineWork<ViewLog> = {
  name: 'core_course_view_log',
  isNoLoss: true,
  send: ({ data, write }) => write(data.wsFunction, data.params),
};

/** Tells the site what people look at in courses, later if need be: some activities are done by looking at them. */
@Injectable({ providedIn: 'root' })
export class CoreCourseLogHelperProvider {
  /** Calls the function by which the site notes a view. Answers whether the site has it already; fails when it refuses. */
  async log<Name extends SiteFunctionName>(
    wsFunction: Name,
    params: SiteParams<Name>,
    {
      courseId,
      siteId = CoreSites.getCurrentSiteId(),
    }: { courseId?: number; siteId?: string } = {},
  ): Promise<boolean> {
    // Several looks at one thing while offline are one.
    const id = `${wsFunction} ${JSON.stringify(params)}`;
    const { state } = await CoreOfflineSend.run(VIEW_LOG, {
      siteId,
      id,
      data: { wsFunction, params, courseId },
    });

    return state === 'sent';
  }

  /** Sends what waits. What the site refuses is forgotten: nobody can change it. */
  async syncSite(siteId: string): Promise<void> {
    const courses = new Set<number>();
    for (const entry of await CoreOfflineSend.getEntries(VIEW_LOG, siteId)) {
      try {
        await CoreOfflineSend.sendStored(VIEW_LOG, siteId, entry);
        courses.add(entry.data.courseId ?? 0);
      } catch (error) {
        if (!CoreUtils.isWebServiceError(error)) {
          throw error;
        }
        await CoreOfflineSend.drop(VIEW_LOG, siteId, entry.id);
      }
    }
    courses.delete(0);
    for (const courseId of courses) {
      void readCourseAnew(await CoreSites.getSite(siteId), courseId);
      CoreEvents.trigger(COURSE_SYNCED, { courseId, warnings: [] }, siteId);
    }
  }
}

export const CoreCourseLogHelper = makeSingleton(CoreCourseLogHelperProvider);
