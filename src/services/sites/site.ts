import { CoreStorage } from '@/services/config/storage';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import type { OwnedSize } from '@/services/files/stored-sizes';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import {
  CoreAuthenticatedSite,
  type CoreSiteData,
  type CoreSiteTokens,
} from './authenticated-site';
import { noteBrowserSession } from './browser-sessions';
import type { SiteCondition } from './failures';
import type { SiteAnswerOf, SiteFunctionName, SiteParams } from './protocol.contract';
import { paramsOf, SiteCache } from './site-cache';
import { noteSessionEnded } from './stored-sites';

/** A site that is stored on this device for one person. `CoreSites` gives the one object of each. */
export class CoreSite extends CoreAuthenticatedSite {
  private readonly cache: SiteCache;
  private loggedOut: boolean;

  constructor(
    readonly id: string,
    siteUrl: string,
    tokens: CoreSiteTokens,
    { loggedOut = false, ...data }: CoreSiteData & { loggedOut?: boolean } = {},
  ) {
    const cache = new SiteCache(id);
    super(siteUrl, tokens, data, cache);
    this.cache = cache;
    this.loggedOut = loggedOut;
  }

  getId(): string {
    return this.id;
  }

  /** Whether the person has to sign in again. */
  isLoggedOut(): boolean {
    return this.loggedOut || !this.getToken();
  }

  /** For `CoreSites`, when the site has moved. Stored answers name its files by the old address, so they expire. */
  override setURL(siteUrl: string): void {
    if (siteUrl !== this.siteUrl) {
      super.setURL(siteUrl);
      void CoreUtils.ignoreErrors(this.invalidateWsCache());
    }
  }

  /** For `CoreSites`, which stores it too. */
  setLoggedOut(loggedOut: boolean): void {
    this.loggedOut = loggedOut;
    this.forgetConditions();
  }

  /** For `CoreSites`, which stores them too. */
  setTokens(tokens: CoreSiteTokens): void {
    this.tokens = tokens;
    this.setLoggedOut(false);
  }

  /** For `CoreSites`, which deletes them too. */
  forgetTokens(): void {
    this.tokens = { token: '' };
  }

  /** Takes over what is known since somebody has signed in once more. */
  renew(site: CoreAuthenticatedSite): void {
    this.setURL(site.siteUrl);
    this.infos = site.infos;
    this.config = site.config;
    this.setTokens(site.getTokens());
  }

  // Settings that stay on this device.

  /** The stored value, else the default. Fails when there is neither. */
  async getLocalSiteConfig<Value>(name: string, defaultValue?: Value): Promise<Value> {
    const value = (await CoreStorage.forSite(this).get<Value>(name)) ?? defaultValue;
    if (value === undefined) {
      throw new CoreError(`The site has no local setting "${name}"`);
    }

    return value;
  }

  async setLocalSiteConfig(name: string, value: unknown): Promise<void> {
    await CoreStorage.forSite(this).set(name, value);
  }

  // Stored answers.

  /** How many answers of the site are stored; with a component, only its own. */
  countCachedAnswers(component?: string, componentId?: string | number): Promise<number> {
    return this.cache.count(component, componentId);
  }

  /** How many bytes all stored answers take. */
  measureAllCachedAnswers(): Promise<number> {
    return this.cache.measureAll();
  }

  /** How many bytes the stored answers take that belong to these ids. */
  measureCachedAnswers(componentIds: number[]): Promise<OwnedSize[]> {
    return this.cache.measure(componentIds);
  }

  /**
   * All stored answers of one function, or of several, with a cache key or of a component, newest first. Without a connection,
   * what a list knows is enough to open its items with.
   */
  async getStoredAnswers<Name extends SiteFunctionName>(
    wsFunctions: Name | Name[],
    of: string | { component: string },
  ): Promise<SiteAnswerOf<Name>[]> {
    const owner = typeof of === 'string' ? { cacheKey: of } : of;
    const answers = await this.cache.find([wsFunctions].flat(), owner);

    return answers.map(({ answer }) => JSON.parse(answer) as SiteAnswerOf<Name>);
  }

  /**
   * What `find` gets out of the newest stored answer that knows it; asked with the parameters that led to the answer. Where only
   * few answers can know it, `mentions` says what stands in them: reading all of them takes long.
   */
  async findInAnswers<Name extends SiteFunctionName, Found>(
    wsFunctions: Name[],
    cacheKey: string,
    find: (answer: SiteAnswerOf<Name>, params: SiteParams<Name>) => Found | undefined,
    mentions?: string,
  ): Promise<Found | undefined> {
    for (const { id, answer } of await this.cache.find(wsFunctions, { cacheKey, mentions })) {
      const found = find(JSON.parse(answer), paramsOf(id) as SiteParams<Name>);
      if (found !== undefined) {
        return found;
      }
    }

    return undefined;
  }

  /** Deletes the stored answers; with a component, only its own. */
  deleteCachedAnswers(component?: string, componentId?: string | number): Promise<void> {
    return this.cache.delete(component, componentId);
  }

  /**
   * Deletes the stored answers to questions that nobody asks any more. Whoever asks about "from today on" asks something new each
   * day, and the answers would pile up.
   */
  async forgetAnswers<Name extends SiteFunctionName>(
    wsFunction: Name,
    isOver: (params: SiteParams<Name>) => boolean,
  ): Promise<void> {
    await this.cache.forget(`${wsFunction}:`, isOver as (params: object) => boolean);
  }

  // The site's own pages and files.

  /** The address of a file of the site as elements can load it: with the key that opens files. */
  async checkAndFixPluginfileURL(url: string): Promise<string> {
    const ownUrl = this.withOwnProtocol(url);

    return CoreUrl.fixPluginfileURL(ownUrl, this.getToken(), this.siteUrl, this.tokens.fileKey);
  }

  /** An address that signs the person in and then shows the page; the page's own address where that can't be. */
  async getAutoLoginUrl(url: string, showLoading = true): Promise<string> {
    if (!this.containsUrl(url)) {
      return url;
    }
    // Without a key, the page itself asks people to sign in.
    await CoreUtils.ignoreErrors(noteBrowserSession(this.siteUrl));
    const privatetoken = this.tokens.privateToken;
    if (!privatetoken) {
      return url;
    }

    const loading = showLoading ? await CoreLoadings.show() : undefined;
    try {
      const { loginurl } = await this.write(
        'tool_mobile_create_login_key',
        { privatetoken },
        { onlyAsks: true },
      );
      await CoreUtils.ignoreErrors(noteBrowserSession(this.siteUrl, this.id));
      return CoreUrl.addParamsToUrl(loginurl, { urltogo: this.withOwnProtocol(url) });
    } catch {
      return url;
    } finally {
      await loading?.dismiss();
    }
  }

  /** Opens a page of the site in the system's browser, where people sign in themselves if it asks for that. */
  async openInBrowser(
    url: string,
    options?: Parameters<typeof CoreUtils.openInBrowser>[1],
  ): Promise<void> {
    await CoreUtils.ignoreErrors(noteBrowserSession(this.siteUrl));
    await CoreUtils.openInBrowser(url, options);
  }

  /** Opens a page of the site in the system's browser, signed in. */
  async openInBrowserWithAutoLogin(url: string): Promise<void> {
    await CoreUtils.openInBrowser(await this.getAutoLoginUrl(url));
  }

  /** Opens a page of the site inside the app, signed in. The message (markup) is shown before. */
  async openInAppWithAutoLogin(
    url: string,
    options?: Parameters<typeof CoreUtils.openInApp>[1],
    alertMessage?: string,
  ): Promise<void> {
    if (alertMessage) {
      const alert = await CoreDomUtils.showAlert('', alertMessage);
      await alert.onDidDismiss();
    }
    await CoreUtils.openInApp(await this.getAutoLoginUrl(url), options);
  }

  protected override onCondition(condition: SiteCondition): void {
    if (condition === 'sessionended') {
      this.loggedOut = true;
      void noteSessionEnded(this.id, this.getToken());
    }
    CoreEvents.trigger(CONDITION_EVENTS[condition], {}, this.id);
  }

  /** Keys of the site travel over its own protocol only, and old contents may name the other one. */
  private withOwnProtocol(url: string): string {
    return this.containsUrl(url) ? url.replace(/^https?:/i, new URL(this.siteUrl).protocol) : url;
  }
}

const CONDITION_EVENTS = {
  sessionended: 'session_expired',
  forcepasswordchangenotice: 'password_change_forced',
  policynotagreed: 'site_policy_not_agreed',
  profileincomplete: 'profile_incomplete',
} as const satisfies Record<SiteCondition, keyof CoreEventsData>;
