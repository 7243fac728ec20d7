import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreSites } from '@/services/sites/sites';
import type { SiteFunctionName, SiteParams } from '@/services/sites/protocol.contract';
import { CoreOfflineSend, type CoreOfflineWork } from '@/services/sync/offline-send';
import { CoreUtils } from '@/services/util/utils';

interface ViewLog {
  wsFunction: SiteFunctionName;
  params: SiteParams<SiteFunctionName>;
}

const VIEW_LOG: CoreOfflineWork<ViewLog> = {
  name: 'core_course_view_log',
  send: ({ data, write }) => write(data.wsFunction, data.params),
};

/** Tells the site what people look at in courses, later if need be: some activities are done by looking at them. */
@Injectable({ providedIn: 'root' })
export class CoreCourseLogHelperProvider {
  /** Calls the function by which the site notes a view. Answers whether the site has it already; fails when it refuses. */
  async log<Name extends SiteFunctionName>(
    wsFunction: Name,
    params: SiteParams<Name>,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    // Several looks at one thing while offline are one.
    const id = `${wsFunction} ${JSON.stringify(params)}`;
    const { state } = await CoreOfflineSend.run(VIEW_LOG, {
      siteId,
      id,
      data: { wsFunction, params },
    });

    return state === 'sent';
  }

  /** Sends what waits. What the site refuses is forgotten: nobody can change it. */
  async syncSite(siteId: string): Promise<void> {
    for (const entry of await CoreOfflineSend.getEntries(VIEW_LOG, siteId)) {
      try {
        await CoreOfflineSend.sendStored(VIEW_LOG, siteId, entry);
      } catch (error) {
        if (!CoreUtils.isWebServiceError(error)) {
          throw error;
        }
        await CoreOfflineSend.discard(VIEW_LOG, siteId, entry.id);
      }
    }
  }
}

export const CoreCourseLogHelper = makeSingleton(CoreCourseLogHelperProvider);
