import { CoreConfig } from '@/services/config/config';
import { CoreConstants, type CoreFixedSite } from '@/services/constants';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreRouteParams } from '@/services/navigation/page-params';
import type {
  CoreSignupProfileField,
  CoreSignupSettings,
} from '@/services/sites/accounts.contract';
import type {
  CoreSiteIdentityProvider,
  CoreSitePublicConfigRecord,
} from '@/services/sites/public-config.contract';
import { CoreSites } from '@/services/sites/sites';
import type { CoreUnauthenticatedSite } from '@/services/sites/unauthenticated-site';
import { CoreWS } from '@/services/sites/ws';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import {
  ALWAYS_SHOW_LOGIN_FORM,
  EMAIL_SIGNUP_FEATURE_NAME,
  FORGOTTEN_PASSWORD_FEATURE_NAME,
  IDENTITY_PROVIDER_FEATURE_NAME_PREFIX,
  IDENTITY_PROVIDERS_FEATURE_NAME,
  STAGING_SITES,
} from '../constants';
import { ZelmarSites } from '../site-finder';
import { providerIdOf } from './browser-sign-on';

type PublicConfig = CoreSitePublicConfigRecord;

/** The fields of a form for new accounts that stand under one heading. */
export interface CoreSignupCategory {
  id: number;
  name: string;
  fields: CoreSignupProfileField[];
}

/** The part of `CoreLoginHelper` that knows which sites can be added, and what a site offers before anybody signs in. */
export abstract class CoreLoginSites {
  // Adding a site.

  /** The configured sites, or the address alone when there is only one. */
  getFixedSites(): string | CoreFixedSite[] {
    const sites = CoreConstants.CONFIG.sites.filter(({ staging }) => !staging);

    return sites.length === 1 ? sites[0].url : sites;
  }

  /** The configured sites among which people can choose. When there are any, no other site can be used. */
  async getAvailableSites(): Promise<CoreFixedSite[]> {
    const sites = CoreConstants.CONFIG.sites.filter(({ demoMode }) => !demoMode);
    const offersStaging =
      sites.some(({ staging }) => staging) && !!(await CoreConfig.get(STAGING_SITES, 0));

    return sites.filter(({ staging }) => !staging || offersStaging);
  }

  /** The configured site that shows the app to those who have no account. */
  getDemoModeSiteInfo(): CoreFixedSite | undefined {
    return CoreConstants.CONFIG.sites.find(({ demoMode }) => demoMode);
  }

  isFixedUrlSet(): boolean {
    return typeof this.getFixedSites() === 'string';
  }

  async hasSeveralFixedSites(): Promise<boolean> {
    return (await this.getAvailableSites()).length > 1;
  }

  async isSingleFixedSite(): Promise<boolean> {
    return (await this.getAvailableSites()).length === 1;
  }

  /** Whether the app may be used with the site at this address. */
  async isSiteUrlAllowed(siteUrl: string, checkSiteFinder = true): Promise<boolean> {
    const isSame = (site?: { url: string }) =>
      !!site && CoreUrl.sameDomainAndPath(site.url, siteUrl);
    const available = await this.getAvailableSites();
    if (available.length) {
      return [...available, this.getDemoModeSiteInfo()].some(isSame);
    }

    const { multisitesdisplay, onlyallowlistedsites } = CoreConstants.CONFIG;
    if (multisitesdisplay !== 'sitefinder' || !onlyallowlistedsites || !checkSiteFinder) {
      return true;
    }
    // The finder knows sites without the ending of their address.
    const search = siteUrl.replace(/^https?:\/\//, '').replace(/\.\w{2,3}\/?$/, '');

    return (await ZelmarSites.findSites(search)).some(isSame);
  }

  /** The path and the parameters of the screen on which a site is added. */
  async getAddSiteRouteInfo(showKeyboard?: boolean): Promise<[string, CoreRouteParams]> {
    const available = await this.getAvailableSites();
    const site =
      (CoreConstants.CONFIG.demoMode && this.getDemoModeSiteInfo()) ||
      (available.length === 1 ? available[0] : undefined);

    return site ? ['/login/credentials', { siteUrl: site.url }] : ['/login/site', { showKeyboard }];
  }

  /** Opens the screen on which a site is added, and leaves the current one first if its pages let people go. */
  async goToAddSite(setRoot = false, showKeyboard = false): Promise<void> {
    if (CoreSites.isLoggedIn() && !(await CoreNavigator.mayLeavePages())) {
      return;
    }
    const isLeaving = await CoreSites.logoutForRedirect(CoreConstants.NO_SITE_ID, {
      redirectPath: '/login/sites',
      redirectOptions: { params: { openAddSite: true, showKeyboard } },
    });
    if (!isLeaving) {
      const [path, params] = await this.getAddSiteRouteInfo(showKeyboard);
      await CoreNavigator.navigate(path, { params, reset: setRoot });
    }
  }

  // What a site offers before anybody has signed in.

  /** The names of the features that a site has switched off, separated by commas. */
  getDisabledFeatures(config?: PublicConfig): string {
    return config?.tool_mobile_disabledfeatures ?? '';
  }

  isFeatureDisabled(name: string, config?: PublicConfig): boolean {
    return this.getDisabledFeatures(config).split(',').includes(name);
  }

  isEmailSignupDisabled(config?: PublicConfig): boolean {
    return this.isFeatureDisabled(EMAIL_SIGNUP_FEATURE_NAME, config);
  }

  isForgottenPasswordDisabled(config?: PublicConfig): boolean {
    return this.isFeatureDisabled(FORGOTTEN_PASSWORD_FEATURE_NAME, config);
  }

  /** Other places where people can sign in to the site, such as their school's own accounts. */
  getValidIdentityProviders(config?: PublicConfig): CoreSiteIdentityProvider[] {
    return listIdentityProviders(config, (name) => this.isFeatureDisabled(name, config));
  }

  /** The same for a site object. */
  async getValidIdentityProvidersForSite(
    site: CoreUnauthenticatedSite,
  ): Promise<CoreSiteIdentityProvider[]> {
    const config = await CoreUtils.ignoreErrors(site.getPublicConfig());

    return listIdentityProviders(config, (name) => site.isFeatureDisabled(name));
  }

  /** The site's logo, or nothing when the app shows its own. */
  getLogoUrl(config?: PublicConfig): string | undefined {
    return CoreConstants.CONFIG.forceLoginLogo
      ? undefined
      : config?.logourl || config?.compactlogourl;
  }

  /** Whether people can enter name and password. Some sites want them to sign in elsewhere only. */
  async shouldShowLoginForm(config?: PublicConfig): Promise<boolean> {
    return config?.showloginform !== 0 || !!(await CoreConfig.get(ALWAYS_SHOW_LOGIN_FORM, 0));
  }

  /** The settings of a site's form for new accounts. */
  getEmailSignupSettings(siteUrl: string): Promise<CoreSignupSettings> {
    return CoreWS.callAjax('auth_email_get_signup_settings', {}, { siteUrl });
  }

  /** The fields that a site has added to its form for new accounts, by their headings. */
  formatProfileFieldsForSignup(fields: CoreSignupProfileField[] = []): CoreSignupCategory[] {
    const shown = fields.filter(({ signup, categoryid }) => signup && categoryid);
    const groups = Map.groupBy(shown, ({ categoryid }) => categoryid!);

    return [...groups]
      .map(([id, ofGroup]) => ({ id, name: ofGroup[0].categoryname ?? '', fields: ofGroup }))
      .sort((a, b) => a.id - b.id);
  }
}

function listIdentityProviders(
  config: CoreSitePublicConfigRecord | undefined,
  isDisabled: (name: string) => boolean,
): CoreSiteIdentityProvider[] {
  if (!config?.identityproviders || isDisabled(IDENTITY_PROVIDERS_FEATURE_NAME)) {
    return [];
  }
  const roots = [config.wwwroot, config.httpswwwroot]
    .filter((root) => !!root)
    .map((root) => `${root!.replace(/\/+$/, '')}/auth/oauth2/`);

  return config.identityproviders.filter(
    (provider) =>
      roots.some((root) => provider.url?.includes(root)) &&
      !isDisabled(IDENTITY_PROVIDER_FEATURE_NAME_PREFIX + (providerIdOf(provider) ?? '')),
  );
}
