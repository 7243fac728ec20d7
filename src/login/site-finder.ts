import { Injectable } from '@angular/core';

import { CorePlatform } from '@/platform/platform';
import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import type { CoreSiteListing } from '@/services/sites/app-services.contract';
import { CoreSitesProvider } from '@/services/sites/sites';
import { CoreWS } from '@/services/sites/ws';

/** `CoreSites`, which can also look for sites by their names. The app uses it wherever `CoreSites` is asked for. */
@Injectable({ providedIn: 'root' })
export class ZelmarSitesProvider extends CoreSitesProvider {
  /** The sites that the app's site finder knows for a name or a place. */
  async findSites(search: string): Promise<CoreSiteListing[]> {
    const { appServicesUrl = '', app_id: appid } = CoreConstants.CONFIG;
    if (CorePlatform.isAutomated() && !CoreConstants.BUILD.isTesting) {
      // Programs that drive the published app are no people who look for their school.
      return [];
    }

    return CoreWS.callAjax(
      'local_apps_find_sites',
      { search, appid },
      { siteUrl: appServicesUrl, noLogin: true },
    );
  }

  /** Whether a listing has no picture of its own. */
  hasDefaultImage(site: CoreSiteListing): boolean {
    return /defaultsitelisting-(bw|color)\.png$/.test(site.imageurl ?? '');
  }
}

export const ZelmarSites = makeSingleton(ZelmarSitesProvider);
