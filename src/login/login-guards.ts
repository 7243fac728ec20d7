import type { ActivatedRouteSnapshot, UrlTree } from '@angular/router';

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

  if (CoreSites.isLoggedIn() && !CoreSites.isCurrentSite(siteId)) {
    // An account in use isn't left while a page is being opened.
    return true;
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

/**
 * For the screens of one site, which they are told when they are opened in the app. An address from outside may name any
 * site, also one that only wants passwords: then people are asked, or told that the app isn't for it.
 */
export async function siteScreenGuard(route: ActivatedRouteSnapshot): Promise<boolean | UrlTree> {
  const named = route.params['siteUrl'] ?? route.queryParams['siteUrl'];
  if (named !== undefined) {
    return openNamedSite(String(named));
  }

  const { siteUrl, siteCheck } = CoreNavigator.getRouteQueryParams(route);
  if (siteUrl || siteCheck) {
    return true;
  }

  // Somebody has kept the address.
  return CoreSites.isLoggedIn()
    ? CoreNavigator.redirectTo('/main')
    : CoreNavigator.redirectTo(...(await CoreLoginHelper.getAddSiteRouteInfo()));
}

async function openNamedSite(siteUrl: string): Promise<UrlTree> {
  const available = await CoreLoginHelper.getAvailableSites();
  if (!available.length) {
    return CoreNavigator.redirectTo('/login/site', { siteUrl });
  }

  const { findAllowedSite } = await import('./custom-urls/questions');
  try {
    const params = { siteUrl: await findAllowedSite(siteUrl) };

    return CoreNavigator.redirectTo('/login/credentials', params);
  } catch (error) {
    void CoreDomUtils.showErrorModal(error);

    return CoreNavigator.redirectTo(...(await CoreLoginHelper.getAddSiteRouteInfo()));
  }
}
