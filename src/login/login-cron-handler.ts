import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCronHandler } from '@/services/delegates/cron/cron-delegate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';

/** Looks from time to time whether the site still accepts this version of the app. */
@Injectable({ providedIn: 'root' })
export class CoreLoginCronHandlerService implements CoreCronHandler {
  readonly name = 'CoreLoginCronHandler';

  async execute(siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    // Only the site in use may interrupt somebody with its notice.
    if (!CoreSites.isCurrentSite(siteId)) {
      return;
    }
    const site = await CoreSites.getSite(siteId);
    const config = await CoreUtils.ignoreErrors(
      site.getPublicConfig({ readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY }),
    );
    void CoreUtils.ignoreErrors(CoreSites.checkApplication(config));
  }

  isSync(): boolean {
    return true;
  }
}

export const CoreLoginCronHandler = makeSingleton(CoreLoginCronHandlerService);
