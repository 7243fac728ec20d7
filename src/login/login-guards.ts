import type { UrlTree } from '@angular/router';

import { CoreConstants } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreApp } from '@/services/navigation/app';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreLoginHelper } from './login-helper';

/** Follows a waiting redirect instead of opening the login screens. */
export async function redirectGuard(): Promise<boolean | UrlTree> {
  const redirect = CoreApp.consumeMemoryRedirect();
  if (!redirect) {
    return true;
  }

  const { siteId, redirectPath, redirectOptions, urlToOpen } = redirect;
  if (!siteId || siteId === CoreConstants.NO_SITE_ID) {
    return !redirectPath || CoreNavigator.redirectTo(redirectPath, redirectOptions?.params);
  }

  const isHome = redirectPath === 'main';
  const data = { urlToOpen, ...(!isHome && { redirectPath, redirectOptions }) };
  try {
    return (await CoreSites.loadSite(siteId, data))
      ? CoreNavigator.redirectTo('/main', data)
      : CoreNavigator.redirectTo('/login/reconnect', { siteId, ...data });
  } catch (error) {
    void CoreDomUtils.showErrorModalDefault(error, 'core.login.errorloadsite', true);
    return true;
  }
}

/** The list of accounts opens only when there are some. */
export async function hasSitesGuard(): Promise<boolean | UrlTree> {
  const hasSites = await CoreUtils.ignoreErrors(CoreSites.hasSites(), false);

  return hasSites || CoreNavigator.redirectTo(...(await CoreLoginHelper.getAddSiteRouteInfo()));
}
