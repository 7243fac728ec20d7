import { CoreConstants, type CoreFixedSite } from '@/services/constants';
import { CoreUrl } from '@/services/text/url';
import type { CoreSitePublicConfigRecord } from './public-config.contract';
import { CoreSitesReadingStrategy, type CoreSitesCommonWSOptions } from './read-options';
import { CoreWS } from './ws';

/** A site that is known by its address alone. */
export class CoreUnauthenticatedSite {
  siteUrl: string;

  constructor(
    siteUrl: string,
    private publicConfig?: CoreSitePublicConfigRecord,
  ) {
    this.siteUrl = withoutEndSlash(siteUrl);
  }

  getURL(): string {
    return this.siteUrl;
  }

  setURL(siteUrl: string): void {
    this.siteUrl = withoutEndSlash(siteUrl);
  }

  /** What the site tells everybody about itself. */
  async getPublicConfig(
    options: Pick<CoreSitesCommonWSOptions, 'readingStrategy'> = {},
  ): Promise<CoreSitePublicConfigRecord> {
    if (!this.publicConfig || options.readingStrategy === CoreSitesReadingStrategy.SERVER_ONLY) {
      const { siteUrl } = this;
      this.publicConfig = await CoreWS.callAjax('tool_mobile_get_public_config', {}, { siteUrl });
    }

    return structuredClone(this.publicConfig);
  }

  /** Keeps a public configuration that was read elsewhere. */
  setPublicConfig(config: CoreSitePublicConfigRecord): void {
    this.publicConfig = config;
  }

  /** The site's name; empty while it is unknown. */
  async getSiteName(): Promise<string> {
    const fixedName = findFixedSite(this.siteUrl)?.name;

    return (this.isDemoModeSite() && fixedName) || this.getOwnName() || fixedName || '';
  }

  /** The site's logo, or nothing when the app shows its own. */
  getLogoUrl(config = this.publicConfig): string | undefined {
    return this.forcesLocalLogo() ? undefined : config?.logourl || config?.compactlogourl;
  }

  /** Whether the app's own logo stands for the site. */
  forcesLocalLogo(): boolean {
    return !!CoreConstants.CONFIG.forceLoginLogo || this.isDemoModeSite();
  }

  /** Whether the site has switched a feature of the app off. */
  isFeatureDisabled(name: string): boolean {
    return this.getDisabledFeatures().split(',').includes(name);
  }

  /** Whether screens may show the site's address and links to its own pages. */
  shouldDisplayInformativeLinks(): boolean {
    return !this.isDemoModeSite();
  }

  isDemoModeSite(): boolean {
    return !!findFixedSite(this.siteUrl)?.demoMode;
  }

  /** Whether the address lies inside the site. */
  containsUrl(url: string): boolean {
    return CoreUrl.isInSite(url, this.siteUrl);
  }

  /** The address of a page of the site. */
  createSiteUrl(path: string, params?: Record<string, unknown>): string {
    return CoreUrl.addParamsToUrl(`${this.siteUrl}/${path.replace(/^\/+/, '')}`, params);
  }

  protected getDisabledFeatures(): string {
    return this.publicConfig?.tool_mobile_disabledfeatures ?? '';
  }

  /** What the site calls itself. */
  protected getOwnName(): string | undefined {
    return this.publicConfig?.sitename;
  }
}

/** The site at this address among those that the app's configuration offers. */
export function findFixedSite(siteUrl: string): CoreFixedSite | undefined {
  return CoreConstants.CONFIG.sites.find(({ url }) => CoreUrl.sameDomainAndPath(url, siteUrl));
}

function withoutEndSlash(url: string): string {
  return url.replace(/\/+$/, '');
}
