import { Injectable, Type } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { CoreQRScan } from '@/services/device/qr-scan';
import { CoreLoadings } from '@/services/dialogs/loadings';
import type { CoreErrorDebug, CoreSiteError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CorePasswordResetAnswer } from '@/services/sites/accounts.contract';
import { noteBrowserSession } from '@/services/sites/browser-sessions';
import { notReachedError } from '@/services/sites/failures';
import type {
  CoreSiteIdentityProvider,
  CoreSitePublicConfigRecord,
} from '@/services/sites/public-config.contract';
import type { CoreRedirectData } from '@/services/sites/redirect';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import type { CoreUnauthenticatedSite } from '@/services/sites/unauthenticated-site';
import { CoreUtils } from '@/services/util/utils';
import { CoreSiteQRCodeType, TypeOfLogin } from './constants';
import * as accounts from './helper/accounts-list';
import * as signOn from './helper/browser-sign-on';
import { makeExceededAttemptsText } from './helper/exceeded-attempts';
import { checkSiteEarly } from './helper/first-site-check';
import { CoreLoginSites } from './helper/login-sites';
import * as passwordResets from './helper/password-resets';
import * as qrCodes from './helper/qr-codes';
import { CoreLoginSession } from './helper/session';
import * as signInErrors from './helper/sign-in-errors';
import type { CoreLoginSSOAnswer } from './helper/sign-on-answer';
import { openSiteTask } from './site-task/open-site-task';

export type { CoreLoginAccount, CoreLoginAccountsList } from './helper/accounts-list';
export type { CoreLoginSSOAnswer } from './helper/sign-on-answer';

/** A way to sign in beside name and password. */
export interface CoreLoginMethod {
  /** The text that people see. */
  name: string;
  icon?: string;
  action(): Promise<void>;
}

/** What deals with the policies of sites. */
interface SitePolicies {
  getSitePoliciesURL(siteId?: string): Promise<string>;
  acceptMandatorySitePolicies(siteId?: string): Promise<void>;
  goToAcceptSitePolicies(siteId?: string): Promise<void>;
}

type PublicConfig = CoreSitePublicConfigRecord;

/** All about signing in that several screens need. The folder `helper` holds the work, one file for each area. */
@Injectable({ providedIn: 'root' })
export class CoreLoginHelperProvider extends CoreLoginSites {
  static readonly PASSWORD_RESETS_CONFIG_KEY = passwordResets.PASSWORD_RESETS;
  /** What a site says that refuses this app. */
  static readonly APP_UNSUPPORTED_ERRORS = [
    'loginfailed',
    'logintokenempty',
    'logintokenerror',
    'mobileservicesnotenabled',
    'sitehasredirect',
    'webservicesnotenabled',
  ];

  private loadSitePolicies!: () => Promise<SitePolicies>;

  /** Part of the start. */
  async initialize(): Promise<void> {
    void CoreUtils.ignoreErrors(this.cleanUpPasswordResets());
    void CoreUtils.ignoreErrors(this.askFirstSite());
  }

  // Signing in with a browser.

  /** The address at which a site signs people in for the app. Only the answer to the newest one is accepted. */
  prepareForSSOLogin(
    siteUrl: string,
    service?: string,
    launchUrl?: string,
    redirectData: CoreRedirectData = {},
    ssoUrlParams?: Record<string, unknown>,
  ): Promise<string> {
    return signOn.prepareSignOn(siteUrl, { service, launchUrl, redirectData, ssoUrlParams });
  }

  /**
   * Opens the site's own login page. Its answer comes back by an address of the app's. Whoever signs in again says to which
   * account: the browser may know somebody else.
   */
  async openBrowserForSSOLogin(
    siteUrl: string,
    typeOfLogin: number,
    service?: string,
    launchUrl?: string,
    redirectData?: CoreRedirectData,
    siteId?: string,
  ): Promise<void> {
    await signOn.openSignOn(siteUrl, typeOfLogin, { service, launchUrl, redirectData, siteId });
  }

  /** The same, without waiting for it. */
  confirmAndOpenBrowserForSSOLogin(
    ...args: Parameters<CoreLoginHelperProvider['openBrowserForSSOLogin']>
  ): void {
    void this.openBrowserForSSOLogin(...args);
  }

  /** Opens the login page of an identity provider. Answers false when that isn't possible. */
  async openBrowserForOAuthLogin(
    siteUrl: string,
    provider?: CoreSiteIdentityProvider,
    launchUrl?: string,
    redirectData?: CoreRedirectData,
    siteId?: string,
  ): Promise<boolean> {
    const oauthsso = signOn.providerIdOf(provider);

    return (
      !!oauthsso &&
      signOn.openSignOn(siteUrl, TypeOfLogin.BROWSER, {
        launchUrl,
        redirectData,
        ssoUrlParams: { oauthsso },
        siteId,
      })
    );
  }

  /** Checks a site's answer to the sign-in that was opened last. Fails when it doesn't belong to it. */
  async validateBrowserSSOLogin(answer: string): Promise<CoreLoginSSOAnswer> {
    const { checkSignOnAnswer } = await import('./helper/sign-on-answer');

    return checkSignOnAnswer(answer);
  }

  /** Stores the account that such an answer opens, and answers its id. */
  handleSSOLoginAuthentication(
    siteUrl: string,
    token: string,
    privateToken?: string,
    oauthId?: number,
  ): Promise<string> {
    return CoreSites.newSite(siteUrl, token, privateToken, true, oauthId);
  }

  /** Whether people sign in to the site with a browser. */
  isSSOLoginNeeded(typeOfLogin: number): boolean {
    return typeOfLogin === TypeOfLogin.BROWSER || this.isSSOEmbeddedBrowser(typeOfLogin);
  }

  isSSOEmbeddedBrowser(typeOfLogin: number): boolean {
    return typeOfLogin === TypeOfLogin.EMBEDDED;
  }

  shouldShowSSOConfirm(typeOfLogin: number): boolean {
    return !this.isSSOEmbeddedBrowser(typeOfLogin) && !this.shouldSkipCredentialsScreenOnSSO();
  }

  /** Whether the browser opens at once, without a tap on the button for it. */
  shouldSkipCredentialsScreenOnSSO(): boolean {
    return String(CoreConstants.CONFIG.skipssoconfirmation) === 'true';
  }

  getOAuthIdFromParams(ssoUrlParams?: Record<string, unknown>): number | undefined {
    const id = ssoUrlParams?.['oauthsso'];

    return id === undefined ? undefined : Number(id);
  }

  /** Ways to sign in beside those of the site, such as a fingerprint. */
  async getLoginMethods(): Promise<CoreLoginMethod[]> {
    return [];
  }

  /** The one that starts by itself when somebody has to sign in again. */
  async getDefaultLoginMethod(): Promise<CoreLoginMethod | undefined> {
    return undefined;
  }

  // Sessions, and what a site wants before it goes on.

  /** Lets people sign in again whose session has ended. Other accounts than the current one have time. */
  sessionExpired({ siteId, ...redirect }: CoreRedirectData & { siteId?: string }): Promise<void> {
    return CoreLoginSession.expire(siteId, redirect);
  }

  /** Whether the person has to sign in again to the current site. The screen for that then opens by itself. */
  isSiteLoggedOut(redirectData: CoreRedirectData = {}): boolean {
    const site = CoreSites.getCurrentSite();
    if (!site?.isLoggedOut()) {
      return false;
    }
    CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, redirectData, site.id);

    return true;
  }

  /** Logs out somebody who doesn't want to sign in again. */
  checkLogout(): void {
    CoreLoginSession.leaveReconnect();
  }

  /** Lets people choose the new password that the current site wants. */
  async passwordChangeForced(siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    await openSiteTask(siteId, '/login/changepassword');
  }

  /** For the feature that deals with the policies of sites, at start: how its service is loaded. */
  registerSitePolicies(load: () => Promise<SitePolicies>): void {
    this.loadSitePolicies = load;
  }

  /** The address of the site's policy. */
  async getSitePolicy(siteId?: string): Promise<string> {
    return (await this.loadSitePolicies()).getSitePoliciesURL(siteId);
  }

  async acceptSitePolicy(siteId?: string): Promise<void> {
    await (await this.loadSitePolicies()).acceptMandatorySitePolicies(siteId);
  }

  /** Lets people answer the policies without which the site answers nothing else. */
  async sitePolicyNotAgreed(siteId?: string): Promise<void> {
    await (await this.loadSitePolicies()).goToAcceptSitePolicies(siteId);
  }

  /** Opens a page of the current site for editing. Resolves when the browser is closed again. */
  openInAppForEdit(
    siteId: string,
    path: string,
    alertMessage?: string,
    invalidateCache?: boolean,
  ): Promise<void> {
    const message = alertMessage && Translate.instant(alertMessage);

    return CoreLoginSession.editOnSite(siteId, path, message, invalidateCache);
  }

  isWaitingForBrowser(): boolean {
    return CoreLoginSession.isWaiting();
  }

  waitForBrowser(): Promise<void> {
    return CoreLoginSession.waitForBrowser();
  }

  stopWaitingForBrowser(): void {
    CoreLoginSession.stopWaiting();
  }

  /** The key of the text for leaving the account: some sites end the session as well. */
  getLogoutLabel(site: CoreSite | undefined = CoreSites.getCurrentSite()): string {
    return site?.getStoredConfig('tool_mobile_forcelogout') === '1'
      ? 'core.mainmenu.logout'
      : 'core.mainmenu.switchaccount';
  }

  // The screens for name and password, and for those who sign in again.

  async getCredentialsRouteModule(): Promise<Type<unknown>> {
    return (await import('./pages/credentials/credentials-lazy.module'))
      .CoreLoginCredentialsLazyModule;
  }

  async getReconnectRouteModule(): Promise<Type<unknown>> {
    return (await import('./pages/reconnect/reconnect-lazy.module')).CoreLoginReconnectLazyModule;
  }

  // Failed sign-ins.

  /** Shows the dialog that fits a failed sign-in. */
  treatUserTokenError(
    siteUrl: string,
    error: unknown,
    username?: string,
    password?: string,
  ): Promise<void> {
    return signInErrors.showSignInError(siteUrl, error, username, password);
  }

  /** Shows the message, then the site's page for a new password. */
  openChangePassword(siteUrl: string, message: string): Promise<void> {
    return signInErrors.leadToNewPassword(siteUrl, message);
  }

  showTavrekAppNoticeModal(message: string): Promise<void> {
    return signInErrors.showStandardApp(message);
  }

  showCorvaneNoticeModal(message: string): Promise<void> {
    return signInErrors.showCorvaneApp(message);
  }

  /** Whether the site refuses this app, whoever uses it. */
  isAppUnsupportedError(error: CoreSiteError): boolean {
    return CoreLoginHelperProvider.APP_UNSUPPORTED_ERRORS.includes(error.debug?.code ?? '');
  }

  /** Tells that the site refuses this app, and offers to open it in the browser. */
  showAppUnsupportedModal(
    siteUrl: string,
    site?: CoreUnauthenticatedSite,
    debug?: CoreErrorDebug,
  ): Promise<void> {
    return signInErrors.showAppUnsupported(siteUrl, site, debug);
  }

  openInBrowserFallback(siteUrl: string, debug?: CoreErrorDebug): Promise<void> {
    return signInErrors.openSiteInstead(siteUrl, debug);
  }

  /** Tells that an account isn't confirmed yet. With name and password, it offers to send the e-mail again. */
  showNotConfirmedModal(
    siteUrl: string,
    email?: string,
    username?: string,
    password?: string,
  ): Promise<void> {
    return signInErrors.showNotConfirmed(siteUrl, email, username, password);
  }

  canResendEmail(siteUrl: string): Promise<boolean> {
    return signInErrors.canResendEmail(siteUrl);
  }

  showInvalidLoginModal(error: unknown): Promise<void> {
    return signInErrors.showInvalidLogin(error);
  }

  /** What to do after several wrong passwords, as markup. A link in it leads to a new password. */
  buildExceededAttemptsHTML(
    canContactSupport: boolean,
    canRecoverPassword: boolean,
  ): string | undefined {
    return makeExceededAttemptsText(canContactSupport, canRecoverPassword);
  }

  // Forgotten passwords.

  /** Helps people who have forgotten their password: in the app where the site lets it, else on the site's own page. */
  async forgottenPasswordClicked(
    siteUrl: string,
    username?: string,
    siteConfig?: PublicConfig,
  ): Promise<void> {
    if (!CoreNetwork.isOnline()) {
      throw notReachedError();
    }
    if (siteConfig?.forgottenpasswordurl) {
      return CoreUtils.openInApp(siteConfig.forgottenpasswordurl);
    }

    const loading = await CoreLoadings.show();
    const isPossible = await loading
      .cancelable(() => this.canRequestPasswordReset(siteUrl))
      .finally(() => loading.dismiss());
    if (isPossible) {
      const params = { siteUrl, siteConfig, username };
      await CoreNavigator.navigate('/login/forgottenpassword', { params });
    } else {
      await this.openForgottenPassword(siteUrl);
    }
  }

  async openForgottenPassword(siteUrl: string): Promise<void> {
    await CoreUtils.ignoreErrors(noteBrowserSession(siteUrl));
    await CoreUtils.openInApp(`${siteUrl}/login/forgot_password.php`);
  }

  /** Whether the site sends new passwords to people who ask in the app. */
  canRequestPasswordReset(siteUrl: string): Promise<boolean> {
    return passwordResets.offersPasswordReset(siteUrl);
  }

  requestPasswordReset(
    siteUrl: string,
    username?: string,
    email?: string,
  ): Promise<CorePasswordResetAnswer> {
    return passwordResets.askForNewPassword(siteUrl, username, email);
  }

  /** Remembers that a new password was asked for just now. The link in the e-mail also signs the browser in. */
  async passwordResetRequested(siteUrl: string): Promise<void> {
    await passwordResets.notePasswordReset(siteUrl);
    await noteBrowserSession(siteUrl);
  }

  /** Whether a new password was asked for within the last hour. */
  async wasPasswordResetRequestedRecently(siteUrl: string): Promise<boolean> {
    return passwordResets.isRecent((await this.getPasswordResets())[siteUrl]);
  }

  getPasswordResets(): Promise<Record<string, number>> {
    return passwordResets.readPasswordResets();
  }

  cleanUpPasswordResets(): Promise<void> {
    return passwordResets.forgetOldPasswordResets();
  }

  /** When the app begins with the sign-in to its only site, that site is asked while the page is being made. */
  private async askFirstSite(): Promise<void> {
    if (!(await CoreSites.hasSites())) {
      const [, { siteUrl }] = await this.getAddSiteRouteInfo();
      if (typeof siteUrl === 'string') {
        checkSiteEarly(siteUrl);
      }
    }
  }

  // QR codes.

  displayQRInSiteScreen(): boolean {
    return CoreQRScan.canScanQR() && (CoreConstants.CONFIG.displayqronsitescreen ?? true);
  }

  async displayQRInCredentialsScreen(type = CoreSiteQRCodeType.QR_CODE_LOGIN): Promise<boolean> {
    await CoreQRScan.ready();

    return (
      CoreQRScan.canScanQR() &&
      type === CoreSiteQRCodeType.QR_CODE_LOGIN &&
      (CoreConstants.CONFIG.displayqroncredentialscreen ?? this.isSingleFixedSite())
    );
  }

  /** Tells where people find the code, until they have seen enough of it. Fails when they give up. */
  showScanQRInstructions(): Promise<void> {
    return qrCodes.explainQRCode();
  }

  /** Scans a code with which the site signs people in. */
  scanQR(): Promise<void> {
    return qrCodes.scanSignInCode();
  }

  // Accounts on this device.

  getAccountsList(): Promise<accounts.CoreLoginAccountsList> {
    return accounts.readAccounts();
  }

  /** Deletes a stored account and takes it out of the list. */
  deleteAccountFromList(
    list: accounts.CoreLoginAccountsList,
    account: Pick<accounts.CoreLoginAccount, 'id'>,
  ): Promise<void> {
    return accounts.deleteAccount(list, account);
  }
}

export const CoreLoginHelper = makeSingleton(CoreLoginHelperProvider);
