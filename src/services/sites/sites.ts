import { Injectable } from '@angular/core';

import { watchPresentAccounts } from '@/platform/present-accounts';
import { makeSingleton } from '@/platform/singleton';
import { hasUnsavedInput, restart, restartNow } from '@/platform/unsaved-input';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreCanceledError, CoreError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { CoreFeatures } from '@/services/features/features';
import { CoreApp } from '@/services/navigation/app';
import { CoreUrl } from '@/services/text/url';
import { CoreLogger } from '@/services/util/logger';
import { CoreObject } from '@/services/util/object';
import { checkApplication } from './application-check';
import type { CoreAuthenticatedSite } from './authenticated-site';
import { leaveBrowserSession } from './browser-sessions';
import { CoreCurrentSite, noSiteError } from './current-site';
import { isNotReached, siteError } from './failures';
import { askWhereItIs, findMovedAccount, findMovedTo } from './moved-sites';
import type { CoreSitePublicConfigRecord } from './public-config.contract';
import { CoreSitesReadingStrategy, type CoreSiteWSPreSets } from './read-options';
import type { CoreRedirectData } from './redirect';
import { CoreAccountPages } from './screens';
import type { CoreSite } from './site';
import { checkSite, type CoreSiteCheck, findMovedSite } from './site-check';
import { type CoreLinkOptions, findSiteIds, isRootOf, openLink } from './site-links';
import { CoreSitesFactory } from './sites-factory';
import {
  type CoreStoredSiteEntry,
  deleteStoredSite,
  deleteTokens,
  findAccountId,
  getStoredSite,
  getStoredSites,
  getTokens,
  hasStoredSites,
  moveOldTokens,
  noteSignedOut,
  noteWhetherThereAreSites,
  openStoredSites,
  storeSite,
  storeTokens,
  toEntry,
  updateStoredSite,
} from './stored-sites';
import { CoreWS } from './ws';

const CURRENT_SITE_ID = 'current_site_id';
/** For sites that keep silent while people wait, in milliseconds. */
const PATIENCE = 3000;

export interface CoreUserTokenResult {
  siteUrl: string;
  token: string;
  privateToken?: string;
}

/** The sites stored on this device, and the one in use. */
@Injectable({ providedIn: 'root' })
export class CoreSitesProvider extends CoreCurrentSite {
  private readonly logger = CoreLogger.getInstance('CoreSitesProvider');
  /** One object for each site, so that its reads under way and its state are the same for everybody. */
  private readonly sites = new Map<string, Promise<CoreSite>>();
  /** The site whose information is looked at again once its first screen is there. */
  private siteToRefresh?: string;
  /** Whether this tab has shown the current account. Who has yet to sign in sees nothing of it. */
  private isOpened = false;

  constructor() {
    super();
    CoreErrorHelper.isDealtWith = (error) => !!this.getCurrentSite()?.hasTold(error);
  }

  // Start.

  async initializeDatabase(): Promise<void> {
    await openStoredSites();
  }

  /** Returns to the site of the last run. The update migrations must have judged it. */
  async initialize(): Promise<void> {
    const siteId = await this.getStoredCurrentSiteId().catch(() => undefined);
    if (siteId) {
      try {
        this.use(await this.getSite(siteId));
      } catch (error) {
        this.logger.error('The last site could not be opened', error);
      }
    }

    CoreDb.onTakenBack((app) => this.followOtherTab(app));
    watchPresentAccounts((ids) => {
      // Only the tab that has the databases can sign somebody out.
      if (CoreDb.isAway && this.isOpened && !ids.includes(this.getCurrentSiteId())) {
        void this.leaveAtOnce();
      }
    });
  }

  /** The site that was in use when the app last ran. Fails when there was none. */
  async getStoredCurrentSiteId(): Promise<string> {
    const siteId = await CoreConfig.getAtStart(CURRENT_SITE_ID, '');
    if (!siteId) {
      throw new CoreError('No site was in use');
    }

    return siteId;
  }

  /** Has the next start open no site. */
  removeStoredCurrentSite(): Promise<void> {
    return CoreConfig.delete(CURRENT_SITE_ID);
  }

  moveTokensToSecureStorage(): Promise<void> {
    return moveOldTokens();
  }

  /** Earlier versions left the tokens of those who signed out. Reading such an account deletes them. */
  async dropLeftTokens(): Promise<void> {
    const left = (await getStoredSites()).filter(({ loggedOut }) => loggedOut);
    await Promise.all(left.map(({ id }) => this.getSite(id)));
  }

  /** For updates from versions that kept no note of it. */
  noteWhetherThereAreSites(): Promise<void> {
    return noteWhetherThereAreSites();
  }

  // Stored sites.

  /** A stored site; without an id, the current one. Fails when there is none. */
  async getSite(siteId = this.getCurrentSiteId()): Promise<CoreSite> {
    let site = this.sites.get(siteId);
    if (!site) {
      site = this.readSite(siteId);
      this.sites.set(siteId, site);
      site.catch(() => this.sites.delete(siteId));
    }

    return site;
  }

  /** The stored sites, or those of the list. */
  async getSites(ids?: string[]): Promise<CoreStoredSiteEntry[]> {
    const sites = await getStoredSites();

    return sites.filter(({ id }) => !ids || ids.includes(id)).map(toEntry);
  }

  /** The stored sites by address, then by the person's name. */
  async getSortedSites(): Promise<CoreStoredSiteEntry[]> {
    return (await this.getSites()).sort(
      (a, b) =>
        a.siteUrlWithoutProtocol.localeCompare(b.siteUrlWithoutProtocol) ||
        a.fullname.localeCompare(b.fullname),
    );
  }

  hasSites(): Promise<boolean> {
    return hasStoredSites();
  }

  async getSitesIds(): Promise<string[]> {
    return (await getStoredSites()).map(({ id }) => id);
  }

  async getSitesInstances(): Promise<CoreSite[]> {
    return Promise.all((await this.getSitesIds()).map((id) => this.getSite(id)));
  }

  /** Removes a site and all that the device holds of it. */
  async deleteSite(siteId: string): Promise<void> {
    if (this.isCurrentSite(siteId)) {
      return this.logout({ removeAccount: true });
    }

    const site = await this.getSite(siteId).catch(() => undefined);
    this.sites.delete(siteId);
    // First of all, it is closed: for other tabs, and should this one be closed meanwhile.
    await noteSignedOut(siteId, true);
    if (site) {
      await this.leaveDevice(site);
    }
    await deleteStoredSite(siteId);
    CoreEvents.trigger(CoreEvents.SITE_DELETED, {}, siteId);
  }

  // Signing in.

  /** Finds the site at a typed address. The protocol, if given, is tried first. */
  checkSite(siteUrl: string, protocol?: string): Promise<CoreSiteCheck> {
    return checkSite(siteUrl, protocol);
  }

  /** Fails, after a notice, when the site doesn't accept this version of the app. */
  checkApplication(config?: CoreSitePublicConfigRecord): Promise<void> {
    return checkApplication(config);
  }

  /** The demo site that the configuration has under this name, if any. */
  getDemoSiteData(name: string): { url: string; username: string; password: string } | undefined {
    const sites = CoreConstants.CONFIG.demo_sites;

    return Object.hasOwn(sites, name) ? sites[name] : undefined;
  }

  /** What the present address of a site says that has moved. Nothing for one that hasn't, or can't be found. */
  findMovedSite(siteUrl: string): Promise<CoreSiteCheck | undefined> {
    return findMovedSite(siteUrl);
  }

  /** Gets the token that a user name and password open. */
  async getUserToken(
    siteUrl: string,
    username: string,
    password: string,
  ): Promise<CoreUserTokenResult> {
    const login = { username: username.trim(), password, service: CoreConstants.CONFIG.wsservice };
    try {
      return await askWhereItIs(siteUrl, async (url) => {
        const { token, privatetoken } = await CoreWS.requestTokens(url, login);

        return { siteUrl: url, token, privateToken: privatetoken };
      });
    } catch (error) {
      throw siteError(error);
    }
  }

  /** Stores a site for the person whom the token belongs to, and opens it. Answers its id. */
  async newSite(
    siteUrl: string,
    token: string,
    privateToken?: string,
    _isSSOToken?: boolean,
    _oauthId?: number,
  ): Promise<string> {
    return this.addSite(await this.identify({ siteUrl, token, privateToken }));
  }

  /** Asks a site whom the token belongs to. Nothing is stored yet. */
  async identify(login: CoreUserTokenResult): Promise<CoreAuthenticatedSite> {
    const { token, privateToken } = login;

    return askWhereItIs(login.siteUrl, async (url) => {
      const site = CoreSitesFactory.makeAuthenticatedSite(url, token, { privateToken });
      await site.fetchInfo();

      return site;
    });
  }

  /**
   * The id of the account that was found so, whether it is on this device already or not. Whoever signs in again names theirs,
   * which goes on at another address if its site has moved. Another id then means that somebody else was found.
   */
  async getAccountId(site: CoreAuthenticatedSite, siteId?: string): Promise<string> {
    const accounts = await getStoredSites();
    const knownId = siteId ?? (await findMovedAccount(accounts, site.siteUrl, site.infos!))?.id;

    return findAccountId(accounts, site.siteUrl, site.infos!, knownId);
  }

  /** Stores the account that was found so, and opens it. Answers its id, see `getAccountId`. */
  async addSite(site: CoreAuthenticatedSite, siteId?: string): Promise<string> {
    const id = await this.chooseAccount(site, siteId);
    const { infos: info, config } = site;
    const former = await getStoredSite(id);
    if (former?.loggedOut) {
      // Were it read while it is stored anew, its new token would count as left over.
      await this.getSite(id);
    }
    await storeSite(
      {
        id,
        siteUrl: site.siteUrl,
        info: info!,
        config: config!,
        loggedOut: false,
        signedOut: false,
      },
      site.getTokens(),
    );
    (await this.sites.get(id))?.renew(site);
    await this.login(id);
    if (former?.loggedOut) {
      CoreEvents.trigger(CoreEvents.SESSION_RENEWED, {}, id);
    }

    return id;
  }

  /** The account that was found so. It stays where it was if its person doesn't want their work to go to the new address. */
  private async chooseAccount(site: CoreAuthenticatedSite, siteId?: string): Promise<string> {
    const id = await this.getAccountId(site, siteId);

    return (await this.mayFollow(id, site.siteUrl))
      ? id
      : findAccountId(await getStoredSites(), site.siteUrl, site.infos!);
  }

  /** Whether an account may go on at this address, with what was written for its former one. */
  private async mayFollow(siteId: string, siteUrl: string, usedId?: string): Promise<boolean> {
    const account = await getStoredSite(siteId);
    if (!account || CoreUrl.sameDomainAndPath(account.siteUrl, siteUrl)) {
      return true;
    }
    const { mayMoveWork } = await import('./moved-work');

    return mayMoveWork(account, siteUrl, usedId);
  }

  /** Stores the new token of somebody who has signed in again, and opens the site. */
  async updateSiteToken(
    siteUrl: string,
    username: string,
    token: string,
    privateToken?: string,
  ): Promise<void> {
    const site = await this.findSite(siteUrl, username);
    const tokens = { ...site.getTokens(), token, privateToken };
    await storeTokens(site.id, tokens);
    await noteSignedOut(site.id, false);
    site.setTokens(tokens);
    await this.login(site.id);
    CoreEvents.trigger(CoreEvents.SESSION_RENEWED, {}, site.id);
  }

  async updateSiteInfoByUrl(siteUrl: string, username: string): Promise<void> {
    await this.updateSiteInfo((await this.findSite(siteUrl, username)).id);
  }

  /** Gets a site's information and configuration anew, also from the address that it has moved to. */
  async updateSiteInfo(siteId: string): Promise<void> {
    const site = await this.getSite(siteId);
    const { infos, config } = site;
    const { fileKey } = site.getTokens();
    await site.fetchInfo().catch(async (error) => {
      const moved = isNotReached(error) && (await findMovedSite(site.siteUrl));
      if (!moved || !(await this.mayFollow(siteId, moved.siteUrl, siteId))) {
        throw error;
      }
      site.setURL(moved.siteUrl);
      await site.fetchInfo();
      await updateStoredSite(siteId, { siteUrl: moved.siteUrl });
    });

    // Its person may have logged out meanwhile.
    if (fileKey !== site.getTokens().fileKey && !site.isLoggedOut() && !CoreDb.isRemoved(siteId)) {
      await storeTokens(siteId, site.getTokens());
    }
    const isSame = CoreObject.deepEquals([infos, config], [site.infos, site.config]);
    if (!isSame && (await updateStoredSite(siteId, { info: site.infos, config: site.config }))) {
      CoreEvents.trigger(CoreEvents.SITE_UPDATED, {}, siteId);
    }
  }

  /** Accounts follow their site when they are used. This is for those that haven't yet, when others name its new address. */
  async followTo(siteUrl: string): Promise<void> {
    const inUse = (await getStoredSites()).filter(({ loggedOut }) => !loggedOut);
    const moved = await findMovedTo(siteUrl, inUse, PATIENCE);
    await Promise.all(moved.map(({ id }) => this.updateSiteInfo(id)));
  }

  /** Makes a stored site the current one, whose token is still good. */
  async login(siteId: string): Promise<void> {
    await this.enter(siteId);
  }

  /** Marks whether the person has to sign in again. Then their tokens leave the device; all else stays, unsent work too. */
  async setSiteLoggedOut(siteId: string, loggedOut: boolean): Promise<void> {
    const site = await this.getSite(siteId);
    site.setLoggedOut(loggedOut);
    await noteSignedOut(siteId, loggedOut);
    if (loggedOut) {
      await this.leaveDevice(site).finally(() => this.dropTokens(site));
    }
  }

  /**
   * Makes a stored site the current one. Answers false when the person has to sign in again: the screen for that then
   * opens by itself, and goes on with the redirect.
   */
  async loadSite(siteId: string, redirectData: CoreRedirectData = {}): Promise<boolean> {
    const site = await this.enter(siteId);
    if (site.isLoggedOut()) {
      CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, redirectData, siteId);
      return false;
    }

    return true;
  }

  /** Screens that can be the first after a login call this when their first content is on its way. */
  loginNavigationFinished(): void {
    const siteId = this.siteToRefresh;
    this.siteToRefresh = undefined;
    if (siteId) {
      this.updateSiteInfo(siteId).catch(() => {
        // What is stored serves until the next time.
      });
    }
  }

  // Leaving.

  /**
   * Leaves the current site and opens the login screens. The site stays on the device; with `forceLogout`, or where the
   * site wants it so, its person has to sign in again.
   */
  async logout(options: { forceLogout?: boolean; removeAccount?: boolean } = {}): Promise<void> {
    const site = this.currentSite;
    if (!site) {
      return;
    }

    // Whoever leaves an ended session can sign out at no other time.
    const mustSignOut =
      options.forceLogout ||
      site.isLoggedOut() ||
      site.getStoredConfig('tool_mobile_forcelogout') === '1';
    this.leave();
    try {
      await this.removeStoredCurrentSite();
      if (options.removeAccount) {
        await this.deleteSite(site.id);
      } else if (mustSignOut) {
        await this.setSiteLoggedOut(site.id, true);
      }
    } finally {
      await CoreAccountPages.leaveAccount();
    }
  }

  /** Leaves the current site and then follows the redirect. Answers false, and does nothing, when there is none. */
  async logoutForRedirect(siteId: string, redirectData: CoreRedirectData): Promise<boolean> {
    if (!this.currentSite) {
      return false;
    }
    CoreApp.storeMemoryRedirect(siteId, redirectData);
    await this.logout();

    return true;
  }

  // Links.

  /** The ids of the stored sites that an address lies in, the current one first if wanted. */
  async getSiteIdsFromUrl(
    url: string,
    currentFirst?: boolean,
    username?: string,
  ): Promise<string[]> {
    return findSiteIds(await getStoredSites(), url, {
      username,
      first: currentFirst ? this.getCurrentSiteId() : undefined,
    });
  }

  /** The stored site whose own address this is, if any, and the ids of the sites that it lies in. */
  async isStoredRootURL(
    url: string,
    username?: string,
  ): Promise<{ site?: CoreSite; siteIds: string[] }> {
    const siteIds = await this.getSiteIdsFromUrl(url, true, username);
    const sites = await Promise.all(siteIds.map((id) => this.getSite(id)));

    return { site: sites.find((site) => isRootOf(url, site.siteUrl)), siteIds };
  }

  /** Opens a link as a tap does: in the app where it can, else in the browser. */
  async visitLink(url: string, options: CoreLinkOptions = {}): Promise<void> {
    const site = options.siteId ? await this.getSite(options.siteId) : this.currentSite;
    await openLink(url, site, options);
  }

  // Reading.

  /** What to add to the options of a read for a strategy; nothing without one. */
  getReadingStrategyPreSets(strategy?: CoreSitesReadingStrategy): CoreSiteWSPreSets {
    return strategy
      ? {
          readingStrategy: strategy,
          getFromCache: strategy !== CoreSitesReadingStrategy.SERVER_ONLY,
        }
      : {};
  }

  /** Another tab may have changed the account while it had the databases, or signed somebody out. */
  private async followOtherTab(app: CoreDatabase): Promise<void> {
    const site = this.currentSite;
    const stored = site && (await getStoredSite(site.id, app));
    if (this.isOpened && (!stored || stored.signedOut)) {
      await this.leaveAtOnce();
    }
    if ((await CoreConfig.getFrom(app, CURRENT_SITE_ID, '')) !== this.getCurrentSiteId()) {
      // The address of the page shown belongs to the other account.
      await restart(() => location.replace(document.baseURI));
    }
    // The others are read anew, with the tokens that are left.
    this.sites.forEach((_, id) => this.isCurrentSite(id) || this.sites.delete(id));
    if (site && stored?.loggedOut === false) {
      // It asks the databases, which come once this has ended.
      void this.followSignIn(site);
    } else if (site && !site.isLoggedOut()) {
      site.forgetTokens();
      CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, {}, site.id);
    }
  }

  /** Somebody may have signed in again in another tab, which the browser opens for that on some sites. */
  private async followSignIn(site: CoreSite): Promise<void> {
    const tokens = await getTokens(site.id);
    if (!tokens.token || tokens.token === site.getToken()) {
      return;
    }
    const wasLoggedOut = site.isLoggedOut();
    site.setTokens(tokens);
    if (wasLoggedOut) {
      await noteSignedOut(site.id, false);
      await this.login(site.id);
      CoreEvents.trigger(CoreEvents.SESSION_RENEWED, {}, site.id);
      if (!hasUnsavedInput()) {
        await CoreAccountPages.navigateToSiteHome();
      }
    }
  }

  /**
   * Another tab has signed out whoever uses this one. Somebody else may sit here by now, so not even unsaved input keeps the
   * page; drafts of it are on the device.
   */
  private async leaveAtOnce(): Promise<void> {
    document.body.hidden = true;
    this.currentSite?.forgetTokens();
    sessionStorage.clear();
    await restartNow(() => location.replace(document.baseURI));
  }

  private async readSite(siteId: string): Promise<CoreSite> {
    if (!siteId) {
      throw noSiteError();
    }
    const features = CoreFeatures.load();
    features.catch(() => undefined);
    const [stored, { token, ...keys }] = await Promise.all([
      getStoredSite(siteId),
      getTokens(siteId),
    ]);
    if (!stored) {
      throw new CoreError('This account is not on the device');
    }
    const { siteUrl, info: infos, config, loggedOut } = stored;
    await features;

    const data = { ...keys, infos, config, loggedOut };
    const site = CoreSitesFactory.makeSite(siteId, siteUrl, token, data);
    if (loggedOut && token) {
      // Its session has ended, or the app was closed in the middle of the logout.
      await this.dropTokens(site).catch((error) => this.logger.warn('A token is left', error));
    }

    return site;
  }

  private async dropTokens(site: CoreSite): Promise<void> {
    site.forgetTokens();
    await deleteTokens(site.id);
  }

  /** News for somebody who has left must not show to others. The service for that loads only when needed. */
  private async leaveDevice(site: CoreSite): Promise<void> {
    await leaveBrowserSession(site.getURL(), site.id);
    const { PushRegistration } = await import('@/services/device/push-registration');
    await PushRegistration.leave(site);
  }

  private async findSite(siteUrl: string, username: string): Promise<CoreSite> {
    const stored = (await getStoredSites()).find(
      (site) => isRootOf(siteUrl, site.siteUrl) && site.info.username === username,
    );

    return this.getSite(stored?.id ?? '');
  }

  private async enter(siteId: string): Promise<CoreSite> {
    const site = await this.getSite(siteId);
    const isChange = !!this.currentSite && this.currentSite !== site;
    if (isChange && !(await CoreAccountPages.mayLeavePages())) {
      throw new CoreCanceledError();
    }

    await CoreConfig.set(CURRENT_SITE_ID, siteId);
    if (isChange) {
      // The pages of the account before would go on showing it.
      await CoreAccountPages.closePages();
    }
    this.use(site);
    if (isChange && !site.isLoggedOut()) {
      await CoreAccountPages.navigateToSiteHome();
    }

    return site;
  }

  private use(site: CoreSite): void {
    if (this.currentSite !== site) {
      this.leave();
    }
    this.currentSite = site;
    site.forgetConditions();
    if (!site.isLoggedOut()) {
      this.isOpened = true;
      this.siteToRefresh = site.id;
      CoreEvents.trigger(CoreEvents.LOGIN, {}, site.id);
    }
  }

  private leave(): void {
    const siteId = this.getCurrentSiteId();
    this.currentSite = undefined;
    this.isOpened = false;
    this.siteToRefresh = undefined;
    if (siteId) {
      CoreEvents.trigger(CoreEvents.LOGOUT, {}, siteId);
    }
  }
}

export const CoreSites = makeSingleton(CoreSitesProvider);
