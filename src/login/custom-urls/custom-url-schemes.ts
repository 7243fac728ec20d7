import { Injectable } from '@angular/core';

import { hasUnsavedInput } from '@/platform/unsaved-input';
import { WaysIn } from '@/platform/ways-in';
import { CoreConstants } from '@/services/constants';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreContentLinksHelper } from '@/services/delegates/links/links-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { type CoreLoadingHandle, CoreLoadings } from '@/services/dialogs/loadings';
import { CoreError, CoreWSError } from '@/services/errors/errors';
import { CoreFeatures } from '@/services/features/features';
import { Translate } from '@/services/lang/translate';
import { CoreApp } from '@/services/navigation/app';
import { CoreNavigator } from '@/services/navigation/navigator';
import { noteBrowserSession } from '@/services/sites/browser-sessions';
import type { CoreSiteCheck } from '@/services/sites/site-check';
import { CoreSites } from '@/services/sites/sites';
import { CoreStartup } from '@/services/startup';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { CoreLoginHelper } from '../login-helper';
import { isCustomUrl, withoutPrefix } from './custom-url';
import {
  type CoreCustomURLRequest,
  CoreCustomURLSchemesHandleError,
  type CustomUrlOrigin,
} from './custom-url-request';
import { askAboutOtherPerson } from './other-person';
import { askForAccount, askForSite, findAllowedSite, isOfCurrentAccount } from './questions';
import { readAnswer, readCustomUrl } from './read-custom-url';

/** Systems may deliver the same address twice, in milliseconds. */
const SAME_LAUNCH = 3000;
const DUPLICATED = 'Duplicated';

/** Does what addresses of the app's own schemes ask for. Sites, other apps and QR codes use them. */
@Injectable({ providedIn: 'root' })
export class CoreCustomURLSchemesProvider {
  private lastUrl?: { url: string; time: number };

  isCustomURL(url: string): boolean {
    return isCustomUrl(url);
  }

  isCustomURLLink(url: string): boolean {
    return isCustomUrl(url, 'link=');
  }

  isCustomURLToken(url: string): boolean {
    return isCustomUrl(url, 'token=');
  }

  removeCustomURLScheme(url: string): string {
    return withoutPrefix(url);
  }

  removeCustomURLLinkScheme(url: string): string {
    return withoutPrefix(url, 'link=');
  }

  removeCustomURLTokenScheme(url: string): string {
    return withoutPrefix(url, 'token=');
  }

  /** The address that has opened the app last. */
  async getLastLaunchURL(): Promise<string | undefined> {
    return WaysIn.last;
  }

  async appLaunchedWithTokenURL(): Promise<boolean> {
    return this.isCustomURLToken((await this.getLastLaunchURL()) ?? '');
  }

  /**
   * Opens the address. Any web page can send one, so people are asked before it changes to another account, unless they
   * have scanned it themselves (`isScanned`).
   */
  async handleCustomURL(url: string, isScanned = false): Promise<void> {
    if (!this.isCustomURL(url)) {
      throw new CoreCustomURLSchemesHandleError();
    }
    const time = Date.now();
    if (this.lastUrl?.url === url && time - this.lastUrl.time < SAME_LAUNCH) {
      return;
    }
    this.lastUrl = { url, time };

    await CoreStartup.donePromise;
    await CoreNavigator.waitForNavigation();
    const loading = await CoreLoadings.show();
    try {
      const origin = await this.agree(url, { from: isScanned ? 'person' : 'link' }, loading);
      const request = await this.read(url);
      const { isSSOToken, siteId } = request;
      await this.open(request, loading, isSSOToken ? { from: 'answer', siteId } : origin);
    } catch (error) {
      // People may try the same again.
      this.lastUrl = undefined;
      throw error;
    } finally {
      await loading.dismiss();
    }
  }

  /** Reads an address that names a site. */
  async getCustomURLData(url: string): Promise<CoreCustomURLRequest> {
    const { username, siteUrl: named, params } = readCustomUrl(url);
    const [siteId] = CoreUrl.isHttpURL(named)
      ? []
      : await CoreSites.getSiteIdsFromUrl(named, true, username);
    const siteUrl = siteId ? (await CoreSites.getSite(siteId)).getURL() : named;
    const { token, privateToken, redirect } = params;

    return { siteUrl, username, token, privateToken, redirect, isAuthenticationURL: !!token };
  }

  /** Reads an address that brings a link. */
  async getCustomURLLinkData(customUrl: string): Promise<CoreCustomURLRequest> {
    const { url, username } = readCustomUrl(customUrl, 'link=');
    await CoreFeatures.load();
    const { site, siteIds } = await CoreSites.isStoredRootURL(url, username);
    if (site) {
      return { siteUrl: site.getURL(), username };
    }
    const siteUrl = siteIds.length
      ? (await CoreSites.getSite(siteIds[0])).getURL()
      : await CoreContentLinksDelegate.getSiteUrl(url);

    return siteUrl ? { siteUrl, username, redirect: url } : { siteUrl: url, username };
  }

  /** Reads the answer to a sign-on in the browser. It must belong to the one that this app has begun last. */
  async getCustomURLTokenData(url: string): Promise<CoreCustomURLRequest> {
    const answer = readAnswer(url);
    if (!answer) {
      throw new CoreCustomURLSchemesHandleError();
    }

    return {
      ...(await CoreLoginHelper.validateBrowserSSOLogin(answer)),
      isSSOToken: true,
      isAuthenticationURL: true,
    };
  }

  /** Signs in with the token of the request, and answers the id of the account. */
  async createSiteIfNeeded(
    request: CoreCustomURLRequest,
    origin: CustomUrlOrigin = { from: 'link' },
    loading?: CoreLoadingHandle,
  ): Promise<string | undefined> {
    const { token, privateToken } = request;
    if (!token) {
      return undefined;
    }
    const current = CoreSites.getCurrentSite();
    if (current?.getToken() === token && !current.isLoggedOut()) {
      return current.id;
    }

    if (!CoreUrl.isHttpURL(request.siteUrl)) {
      const { siteUrl, config } = await CoreSites.checkSite(request.siteUrl);
      request.siteUrl = siteUrl;
      await CoreSites.checkApplication(config);
    }
    const site = await CoreSites.identify({ siteUrl: request.siteUrl, token, privateToken });
    if (origin.from === 'link' && !isOfCurrentAccount(site.siteUrl, site.getUserId())) {
      await loading?.dismiss();
      await askForAccount(site.siteUrl, site.infos!.fullname);
    } else if (
      origin.siteId &&
      origin.siteId !== (await CoreSites.getAccountId(site, origin.siteId))
    ) {
      await loading?.dismiss();
      await askAboutOtherPerson(origin.siteId, site);
    }

    return CoreSites.addSite(site, origin.siteId);
  }

  /** Leads to the screen on which people sign in to the site of the request. */
  async goToAddSite(
    { username, redirect }: CoreCustomURLRequest,
    siteCheck: CoreSiteCheck,
    origin: CustomUrlOrigin = { from: 'link' },
  ): Promise<void> {
    if (origin.from === 'link' || CoreSites.isLoggedIn()) {
      await askForSite(siteCheck.siteUrl, username);
    }
    if (CoreSites.isLoggedIn() && !(await CoreNavigator.mayLeavePages())) {
      return;
    }
    const params = { username, urlToOpen: redirect, siteCheck };
    const isLeaving = await CoreSites.logoutForRedirect(CoreConstants.NO_SITE_ID, {
      redirectPath: '/login/credentials',
      redirectOptions: { params },
    });
    if (!isLeaving) {
      await CoreNavigator.navigateToLoginCredentials(params);
    }
  }

  /** Shows why an address couldn't be opened. */
  treatHandleCustomURLError(failure: unknown): void {
    const { error, data } =
      failure instanceof CoreCustomURLSchemesHandleError
        ? failure
        : { error: undefined, data: undefined };
    if (error === DUPLICATED) {
      return;
    }
    if (data?.isSSOToken && error instanceof CoreWSError) {
      void CoreLoginHelper.treatUserTokenError(data.siteUrl, error);
      if (CoreSites.getCurrentSite()?.isLoggedOut()) {
        void CoreSites.logout();
      }
    } else {
      void CoreDomUtils.showErrorModalDefault(error, 'core.login.invalidsite', true);
    }
  }

  /** Asks before an address is read that can be read only once. Answers where it comes from then. */
  protected async agree(
    _url: string,
    origin: CustomUrlOrigin,
    _loading: CoreLoadingHandle,
  ): Promise<CustomUrlOrigin> {
    return origin;
  }

  private async read(url: string): Promise<CoreCustomURLRequest> {
    if (!this.isCustomURLToken(url)) {
      return this.isCustomURLLink(url)
        ? this.getCustomURLLinkData(url)
        : this.getCustomURLData(url);
    }
    if (CoreApp.isSSOAuthenticationOngoing()) {
      throw new CoreCustomURLSchemesHandleError(DUPLICATED);
    }
    CoreApp.startSSOAuthentication();
    try {
      return await this.getCustomURLTokenData(url);
    } catch (error) {
      // Else the next answer would count as a second one.
      CoreApp.finishSSOAuthentication();
      throw error;
    }
  }

  private async open(
    given: CoreCustomURLRequest,
    loading: CoreLoadingHandle,
    origin: CustomUrlOrigin,
  ): Promise<void> {
    let request = given;
    try {
      if (!given.isSSOToken) {
        // An answer comes from where the app has sent people itself, which may be the new address of their site.
        request = { ...given, siteUrl: await findAllowedSite(given.siteUrl) };
      }
      const urlToOpen = movePage(findPage(given), given.siteUrl, request.siteUrl);
      const siteId = await this.createSiteIfNeeded(request, origin, loading);
      if (siteId) {
        if (request.isSSOToken) {
          await CoreUtils.ignoreErrors(noteBrowserSession(request.siteUrl, siteId));
        }
        await openHome(siteId, { ...request, urlToOpen: request.urlToOpen ?? urlToOpen }, origin);
      } else {
        await this.openWithoutToken({ ...request, redirect: urlToOpen }, loading, origin);
      }
    } catch (error) {
      throw new CoreCustomURLSchemesHandleError(error, request);
    } finally {
      if (request.isSSOToken) {
        CoreApp.finishSSOAuthentication();
      }
    }
  }

  private async openWithoutToken(
    request: CoreCustomURLRequest,
    loading: CoreLoadingHandle,
    origin: CustomUrlOrigin,
  ): Promise<void> {
    const { username } = request;
    let { siteUrl, redirect } = request;
    let siteIds = await CoreSites.getSiteIdsFromUrl(siteUrl, true, username);
    if (!siteIds.length) {
      // The site may have moved: since the link was made, or since its account here was used.
      const siteCheck = await CoreSites.checkSite(siteUrl);
      redirect = movePage(redirect, siteUrl, siteCheck.siteUrl);
      ({ siteUrl } = siteCheck);
      siteIds = await findAccounts(siteUrl, username);
      if (!siteIds.length) {
        await loading.dismiss();
        return this.goToAddSite({ ...request, redirect }, siteCheck, origin);
      }
    }
    if (siteIds.length > 1) {
      await loading.dismiss();
      return CoreContentLinksHelper.goToChooseSite(redirect ?? siteUrl);
    }

    const site = await CoreSites.getSite(siteIds[0]);
    await loading.dismiss();
    if (origin.from === 'link' && CoreSites.isLoggedIn() && !CoreSites.isCurrentSite(site.id)) {
      await askForAccount(site.getURL(), site.infos!.fullname);
    }
    if (!redirect) {
      await CoreContentLinksHelper.handleRootURL(site, false, true);
    } else if (
      !(await CoreContentLinksHelper.handleLink(
        redirect,
        site.infos?.username ?? username,
        true,
        false,
        site.id,
      ))
    ) {
      throw new CoreError(Translate.instant('core.contentlinks.errornoactions'));
    }
  }
}

/** The accounts at the address, also those that haven't followed their site there yet. */
async function findAccounts(siteUrl: string, username?: string): Promise<string[]> {
  const find = () => CoreSites.getSiteIdsFromUrl(siteUrl, true, username);
  const siteIds = await find();
  if (siteIds.length) {
    return siteIds;
  }
  await CoreUtils.ignoreErrors(CoreSites.followTo(siteUrl));

  return find();
}

/** Opens the account that somebody has signed in to, and goes on as the request says. */
async function openHome(
  siteId: string,
  { redirectPath, redirectOptions, urlToOpen }: CoreCustomURLRequest,
  origin: CustomUrlOrigin,
): Promise<void> {
  const isForOther = !!origin.siteId && origin.siteId !== siteId;
  if (origin.siteId && !isForOther && hasUnsavedInput()) {
    // They have signed in beside their text, and go on writing.
    return;
  }
  const params = isForOther ? {} : { redirectPath, redirectOptions, urlToOpen };
  await CoreNavigator.navigateToSiteHome({ params });
}

/** The page that the request leads to. It must lie in the site itself. */
function findPage({ siteUrl, redirect }: CoreCustomURLRequest): string | undefined {
  if (!redirect) {
    return undefined;
  }
  const site = CoreUrl.formatURL(siteUrl);
  const page = CoreUrl.isHttpURL(redirect) ? redirect : `${site}/${redirect.replace(/^\/+/, '')}`;
  if (!CoreUrl.isInSite(page, site)) {
    throw new CoreError(Translate.instant('core.contentlinks.errorredirectothersite'));
  }

  return page;
}

/** A page of a site at the address where the site is by now. */
function movePage(page: string | undefined, from: string, to: string): string | undefined {
  if (!page || from === to) {
    return page;
  }
  const { pathname, search, hash } = new URL(page);
  const root = new URL(CoreUrl.formatURL(from)).pathname.replace(/\/+$/, '');

  return to + pathname.slice(root.length) + search + hash;
}
