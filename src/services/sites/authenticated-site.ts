import { map, type Observable } from 'rxjs';

import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { conditionOf, isNotReached, type SiteCondition } from './failures';
import { withoutNulls } from './null-members';
import type {
  SiteAnswerOf,
  SiteFunctionName,
  SiteParams,
  SiteUploadedFile,
} from './protocol.contract';
import type { CoreSitePublicConfigRecord } from './public-config.contract';
import { ReadQueue } from './read-queue';
import type { CoreSitesCommonWSOptions, CoreSiteWSPreSets } from './read-options';
import type { ReadAnswer, SiteCache } from './site-cache';
import { type AskSite, SiteReader } from './site-reader';
import type { CoreSiteConfigRecord, CoreSiteInfoRecord } from './site.contract';
import { CoreUnauthenticatedSite } from './unauthenticated-site';
import { isReleaseFrom } from './releases';
import { CoreWS, type SiteCall, type SiteWriteOptions } from './ws';
import { canTellOutcomes, getWriteOutcome } from './write-outcome';

/** What opens a site for one person. */
export interface CoreSiteTokens {
  token: string;
  /** Asks for addresses that open the site's own pages signed in. */
  privateToken?: string;
  /** Opens files for elements that can't send the token. */
  fileKey?: string;
}

export interface CoreSiteData {
  infos?: CoreSiteInfoRecord;
  config?: CoreSiteConfigRecord;
}

/** A site with a token: it can be asked, but isn't stored on this device. */
export class CoreAuthenticatedSite extends CoreUnauthenticatedSite {
  infos?: CoreSiteInfoRecord;
  config?: CoreSiteConfigRecord;
  protected readonly reader: SiteReader;

  private readonly queue = new ReadQueue((calls) =>
    CoreWS.callBatch(this.siteUrl, calls, this.getToken()),
  );
  private readonly askAlone: AskSite = (call, onSent) => {
    onSent();
    return this.watch(CoreWS.call(this.siteUrl, call, this.getToken(), { keepsNulls: true }));
  };
  /** Conditions that were told already. */
  private readonly toldConditions = new Set<SiteCondition>();
  /** The failures for them. One may be shown only after another call has succeeded. */
  private readonly toldErrors = new WeakSet<object>();

  constructor(
    siteUrl: string,
    protected tokens: CoreSiteTokens,
    data: CoreSiteData = {},
    cache?: SiteCache,
  ) {
    super(siteUrl);
    this.infos = data.infos;
    this.config = data.config;
    this.reader = new SiteReader((call, onSent) => this.watch(this.queue.ask(call, onSent)), cache);
  }

  getToken(): string {
    return this.tokens.token;
  }

  getTokens(): CoreSiteTokens {
    return this.tokens;
  }

  // Calls.

  /** Reads what the site knows, from the cache where that is good enough. The answer is the caller's own. */
  async read<Name extends SiteFunctionName>(
    wsFunction: Name,
    params: SiteParams<Name>,
    preSets: CoreSiteWSPreSets = {},
  ): Promise<SiteAnswerOf<Name>> {
    const call = { function: wsFunction, params };
    const askSite = preSets.travelsAlone ? this.askAlone : undefined;

    return parse(await this.reader.read(call, preSets, askSite), preSets);
  }

  /** The same in steps: an expired answer at once, then the fresh one if it differs. */
  readObservable<Name extends SiteFunctionName>(
    wsFunction: Name,
    params: SiteParams<Name>,
    preSets: CoreSiteWSPreSets = {},
  ): Observable<SiteAnswerOf<Name>> {
    return this.reader
      .observe({ function: wsFunction, params }, preSets)
      .pipe(map((answer) => parse<SiteAnswerOf<Name>>(answer, preSets)));
  }

  /**
   * Has the site do something, once. Never answered from the cache, never stored. When its answer gets lost, the site is
   * asked what became of it. Should that fail as well, nobody knows: what people write goes out with `CoreOfflineSend`,
   * which finds out later.
   */
  async write<Name extends SiteFunctionName>(
    wsFunction: Name,
    params: SiteParams<Name>,
    preSets: Pick<CoreSiteWSPreSets, 'typeExpected'> & SiteWriteOptions = {},
  ): Promise<SiteAnswerOf<Name>> {
    const call = { function: wsFunction, params };
    const isKnown = preSets.writeKey || preSets.onlyAsks || !canTellOutcomes(this);
    const answer = await (isKnown ? this.send(call, preSets) : this.sendOnce(call, preSets));

    return checkType(answer, preSets) as SiteAnswerOf<Name>;
  }

  /** For a write to which the site keeps silent. Until that ends, reads with a stored answer don't wait long either. */
  async whileSilent<Result>(writing: Promise<Result>): Promise<Result> {
    this.reader.silences++;

    return writing.finally(() => this.reader.silences--);
  }

  /** Puts a file into a draft area, from which functions take it; 0 makes a new area. */
  upload(itemid: number, filename: string, content: Blob): Promise<SiteUploadedFile> {
    return this.watch(CoreWS.upload(this.siteUrl, { itemid, filename, content }, this.getToken()));
  }

  /** Has the answers of this key expire, so that the next read asks the site. */
  invalidateWsCacheForKey(cacheKey: string): Promise<void> {
    return this.reader.invalidate({ cacheKey });
  }

  /** The same for the answers of several functions: those that begin with `prefix`. */
  invalidateRelatedAnswers(prefix: string): Promise<void> {
    return this.reader.invalidate({ prefix });
  }

  /** Has all stored answers of the site expire. */
  invalidateWsCache(): Promise<void> {
    return this.reader.invalidate();
  }

  /**
   * Brings what the site has answered up to date with something that it has done since, so that everybody who reads that gets
   * it: answers to the questions of a function with these parameters, be they stored or still on their way. `update` answers
   * nothing for what the site would refuse now. It may be called again for the same answer. With `mentions`, stored ones
   * without that piece of JSON aren't looked at: there may be one for everything that was ever opened.
   */
  updateAnswers<Name extends SiteFunctionName>(
    wsFunction: Name,
    of: Partial<SiteParams<Name>>,
    update: (
      answer: SiteAnswerOf<Name>,
      params: SiteParams<Name>,
    ) => SiteAnswerOf<Name> | undefined,
    mentions?: string,
  ): Promise<void> {
    const apply = update as (answer: unknown, params: object) => unknown;

    return this.reader.update({ prefix: `${wsFunction}:`, of, mentions, apply });
  }

  /** The same for what several functions of a feature tell, such as ratings: those that begin with `prefix`. */
  updateRelatedAnswers<Part extends object>(
    prefix: string,
    mentions: string,
    update: (answer: Part) => Part,
  ): Promise<void> {
    const apply = update as (answer: unknown) => unknown;

    return this.reader.update({ prefix, of: {}, mentions, apply });
  }

  /** Answers a question that the site will hear later, about something that it has just made. Its own answer takes the place. */
  foretellAnswer<Name extends SiteFunctionName>(
    wsFunction: Name,
    params: SiteParams<Name>,
    answer: SiteAnswerOf<Name>,
    owner: Pick<CoreSiteWSPreSets, 'cacheKey' | 'component' | 'componentId'>,
  ): Promise<void> {
    return this.reader.foretell({ function: wsFunction, params }, answer, owner);
  }

  // What the site tells.

  /** Gets the site's information and configuration anew. The information never lies in the cache: it holds a key. */
  async fetchInfo(): Promise<void> {
    const cachePreSets = { cacheKey: CONFIG_KEY, getFromCache: false };
    const [{ userprivateaccesskey: fileKey, ...infos }, config] = await Promise.all([
      this.write('core_site_get_info', {}, { onlyAsks: true }),
      this.read('core_site_get_config', {}, cachePreSets),
    ]);
    this.tokens = { ...this.tokens, fileKey };
    this.infos = infos;
    this.config = config;
  }

  getInfo(): CoreSiteInfoRecord | undefined {
    return this.infos;
  }

  /** The id of the person who is signed in. */
  getUserId(): number {
    return this.infos?.userid ?? 0;
  }

  /** The course that stands for the site's front page. */
  getSiteHomeId(): number {
    return this.infos?.sitehomeid ?? 1;
  }

  override async getPublicConfig(
    options: Pick<CoreSitesCommonWSOptions, 'readingStrategy'> = {},
  ): Promise<CoreSitePublicConfigRecord> {
    const call = { function: 'tool_mobile_get_public_config', params: {} };
    // It needs no session, so it also comes when that has ended.
    const { answer } = await this.reader.read(call, options, (_, onSent) => {
      onSent();
      return CoreWS.call(this.siteUrl, call);
    });
    const config: CoreSitePublicConfigRecord = JSON.parse(answer);
    this.setPublicConfig(JSON.parse(answer));

    return config;
  }

  /** A setting of the site as it is known now, or all of them. */
  getStoredConfig(): CoreSiteConfigRecord | undefined;
  getStoredConfig(name: string): string | undefined;
  getStoredConfig(name?: string): CoreSiteConfigRecord | string | undefined {
    return name === undefined ? this.config : this.config?.[name];
  }

  /** A setting of the site, or all of them; asks the site when needed. */
  async getConfig(): Promise<CoreSiteConfigRecord>;
  async getConfig(name: string): Promise<string | undefined>;
  async getConfig(name?: string): Promise<CoreSiteConfigRecord | string | undefined> {
    const config = await this.read('core_site_get_config', {}, { cacheKey: CONFIG_KEY }).catch(
      (error) => this.config ?? Promise.reject(error),
    );

    return name === undefined ? config : config[name];
  }

  /** Has `getConfig` ask the site again. */
  invalidateConfig(): Promise<void> {
    return this.invalidateWsCacheForKey(CONFIG_KEY);
  }

  /** Keeps the settings for `getStoredConfig`. */
  setConfig(config: CoreSiteConfigRecord): void {
    this.config = config;
  }

  // What the site and the person's rights allow.

  /**
   * Whether the site has this release or a later one. A list names the first good release of each branch:
   * ["4.0.8", "4.1.3", "4.2"] holds for 4.0.9 and 4.2, but not for 4.1.2.
   */
  isVersionGreaterEqualThan(versions: string | string[]): boolean {
    return isReleaseFrom(this.infos?.release ?? '', [versions].flat());
  }

  /** Whether the site offers the function to this person. */
  wsAvailable(wsFunction: string): boolean {
    return this.infos?.functions.includes(wsFunction) ?? false;
  }

  /** Whether an optional feature is on. Sites that don't tell have it on. */
  canUseAdvancedFeature(name: string): boolean {
    return this.infos?.advancedfeatures?.includes(name) ?? true;
  }

  /** Whether the site forbids keeping its contents on the device. */
  isOfflineDisabled(): boolean {
    return this.isFeatureDisabled('NoDelegate_CoreOffline');
  }

  canDownloadFiles(): boolean {
    return this.infos?.downloadfiles !== false;
  }

  canUploadFiles(): boolean {
    return this.infos?.uploadfiles !== false;
  }

  isAdmin(): boolean {
    return !!this.infos?.userissiteadmin;
  }

  /** Whether the call failed for a condition of this site that was told already, so that a screen for it opens. */
  hasTold(error: unknown): boolean {
    const condition = conditionOf(error);

    return (
      !!condition && (this.toldConditions.has(condition) || this.toldErrors.has(error as Error))
    );
  }

  /** Has every condition be told anew. */
  forgetConditions(): void {
    this.toldConditions.clear();
  }

  /** Called when a call fails for a condition; again only after one has succeeded. */
  protected onCondition(_condition: SiteCondition): void {
    // Whoever signs in to a site that isn't stored treats its failures.
  }

  protected override getOwnName(): string | undefined {
    return this.infos?.sitename;
  }

  protected override getDisabledFeatures(): string {
    return this.config?.['tool_mobile_disabledfeatures'] ?? super.getDisabledFeatures();
  }

  private send(call: SiteCall, options: SiteWriteOptions): Promise<unknown> {
    return this.watch(CoreWS.call(this.siteUrl, call, this.getToken(), options));
  }

  /** Browsers repeat a request whose connection breaks, and people do what seems to have failed: the key is for both. */
  private async sendOnce(call: SiteCall, options: SiteWriteOptions): Promise<unknown> {
    const writeKey = crypto.randomUUID();
    try {
      return await this.send(call, { ...options, writeKey });
    } catch (error) {
      // Whoever has left the account meanwhile can't ask.
      if (!isNotReached(error) || !this.getToken()) {
        throw error;
      }
      const outcome = await getWriteOutcome(this, writeKey).catch((problem) => {
        throw conditionOf(problem) ? problem : error;
      });
      if (outcome?.done) {
        return outcome.answer;
      }
      throw error;
    }
  }

  private async watch<Answer>(call: Promise<Answer>): Promise<Answer> {
    const token = this.getToken();
    try {
      const answer = await call;
      this.toldConditions.clear();
      return answer;
    } catch (error) {
      const condition = conditionOf(error);
      // Somebody may have signed in again since the call was sent.
      const isCurrent = token === this.getToken();
      if (condition && isCurrent) {
        this.toldErrors.add(error as Error);
        if (!this.toldConditions.has(condition)) {
          this.toldConditions.add(condition);
          this.onCondition(condition);
        }
      }
      throw error;
    }
  }
}

const CONFIG_KEY = 'CoreSite:config';

function parse<Answer>({ answer }: ReadAnswer, preSets: CoreSiteWSPreSets): Answer {
  const parsed: unknown = JSON.parse(answer);
  // Earlier versions have stored what the site had sent.
  const hasNulls = !preSets.travelsAlone && answer.includes(':null');

  return checkType(hasNulls ? withoutNulls(parsed) : parsed, preSets) as Answer;
}

function checkType(answer: unknown, { typeExpected }: CoreSiteWSPreSets): unknown {
  if (typeExpected && typeof answer !== typeExpected) {
    const details = `${typeof answer}, not ${typeExpected}`;
    throw new CoreError(Translate.instant('core.serverconnection', { details }));
  }

  return answer;
}
