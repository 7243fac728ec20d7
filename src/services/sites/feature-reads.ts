import type { SiteAnswerOf, SiteFunctionName, SiteParams } from './protocol.contract';
import type { CoreSitesCommonWSOptions, CoreSiteWSPreSets } from './read-options';
import { CoreSites } from './sites';

/**
 * What a feature reads from sites. Answers are stored by what was asked, and expire by that:
 *
 *     const reads = new CoreFeatureReads('AddonBadges');
 *     await reads.read('core_badges_get_badge', { id }, options);
 *     await reads.expire('core_badges_get_badge', { id }, siteId);
 */
export class CoreFeatureReads {
  constructor(
    private readonly feature: string,
    private readonly preSets: CoreSiteWSPreSets = {},
  ) {}

  async read<Name extends SiteFunctionName>(
    name: Name,
    params: SiteParams<Name>,
    { siteId, readingStrategy }: CoreSitesCommonWSOptions = {},
  ): Promise<SiteAnswerOf<Name>> {
    return (await CoreSites.getSite(siteId)).read(name, params, {
      cacheKey: this.keyOf(name, params),
      ...this.preSets,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
    });
  }

  /** Has the site be asked again, the next time that somebody wants to know. */
  async expire<Name extends SiteFunctionName>(
    name: Name,
    params: SiteParams<Name>,
    siteId?: string,
  ): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(this.keyOf(name, params));
  }

  private keyOf(name: string, params: object): string {
    return `${this.feature}:${name}:${JSON.stringify(params)}`;
  }
}
