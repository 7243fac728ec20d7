/*
 * Adds a biometric way in for a logged out site on a mobile device, and reports sites to the app's
 * own service. Reports start with an APP_UNSUPPORTED_CHURN event, which is heard once
 * registerListeners has been called. The addresses that were reported are kept in CoreStorage, and
 * that list is asked before anything is sent.
 */
import { Injectable } from '@angular/core';

import { CorePlatform } from '@/platform/platform';
import { makeSingleton } from '@/platform/singleton';
import { CoreStorage } from '@/services/config/storage';
import { CoreConstants } from '@/services/constants';
import type { CoreErrorDebug } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreWS } from '@/services/sites/ws';
import { CoreUtils } from '@/services/util/utils';
import { APP_UNSUPPORTED_CHURN } from './constants';
import { CoreLoginHelperProvider, type CoreLoginMethod } from './login-helper';

const REPORTED_SITES = 'churn-reports';

/** `CoreLoginHelper`, which also offers finger or face as a way in, and tells the app's maker about sites that refuse the app. */
@Injectable({ providedIn: 'root' })
export class ZelmarLoginHelperProvider extends CoreLoginHelperProvider {
  registerListeners(): void {
    CoreEvents.on(APP_UNSUPPORTED_CHURN, ({ siteUrl, debug }) =>
      CoreUtils.ignoreErrors(this.reportChurn(siteUrl, debug)),
    );
  }

  override async getLoginMethods(): Promise<CoreLoginMethod[]> {
    const site = CoreSites.getCurrentSite();
    if (!site?.isLoggedOut() || !CorePlatform.isMobile()) {
      return [];
    }
    // The import is made here, after the checks above, so that the biometric code is loaded just
    // when it can be used.
    const loading = import('./biometric/login-method').then((m) => m.getBiometricLogin(site));

    // If loading fails, there are no methods, and the login screen can do without them.
    return CoreUtils.ignoreErrors(loading, []);
  }

  override async getDefaultLoginMethod(): Promise<CoreLoginMethod | undefined> {
    return (await this.getLoginMethods())[0];
  }

  /** Whether the site wasn't reported yet. */
  async shouldReportChurn(siteUrl: string): Promise<boolean> {
    return !(await this.getReportedSites()).includes(siteUrl);
  }

  /** Reports the site, once. */
  async reportChurn(siteUrl: string, debug?: CoreErrorDebug): Promise<void> {
    if (!(await this.shouldReportChurn(siteUrl))) {
      return;
    }
    const { app_id: appid, appServicesUrl = '' } = CoreConstants.CONFIG;
    await CoreWS.callAjax(
      'local_apps_report_error',
      { appid, siteurl: siteUrl, errorcode: debug?.code, errordetails: debug?.details },
      { siteUrl: appServicesUrl, noLogin: true },
    );
    // Stored after the call, so a report that failed is tried again with the next event. The list
    // is read anew because it may have grown while the call was under way.
    await CoreStorage.set(REPORTED_SITES, [...(await this.getReportedSites()), siteUrl]);
  }

  private async getReportedSites(): Promise<string[]> {
    return (await CoreStorage.get<string[]>(REPORTED_SITES)) ?? [];
  }
}

export const ZelmarLoginHelper = makeSingleton(ZelmarLoginHelperProvider);
