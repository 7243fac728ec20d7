import { CoreCourse } from '@/services/course/course';
import type { CoreDownloadableFile } from '@/services/files/filepool';
import type {
  SiteAnswerOf,
  SiteFunctionName,
  SiteParams,
} from '@/services/sites/protocol.contract';
import type { CoreSitesCommonWSOptions, CoreSiteWSPreSets } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { CoreCourseModuleData } from './course-data';

/** What the handlers of a type of activity ask of its service. */
export interface CoreActivityProvider {
  /** What the site calls the type of activity, as in "choice". */
  readonly modName: string;
  /** The owner of the activity's files, stored answers and unsent work. */
  readonly component: string;
  /** Whether such activities can be used on the site. */
  isPluginEnabled(siteId?: string): Promise<boolean>;
  /** Has all stored answers about an activity expire. */
  invalidateContent(cmId: number, courseId?: number, siteId?: string): Promise<unknown>;
  /**
   * For downloads: reads all that the activity's screens show, so that it is there without a connection. Answers what is
   * to be downloaded beside that: files, and markup with the files that it names.
   */
  storeContent?(
    module: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
    courseId: number,
  ): Promise<(string | CoreDownloadableFile)[]>;
}

/** The base of the services of activities: reads them, so that what was read once can be read again without a connection. */
export abstract class CoreActivityProviderBase implements CoreActivityProvider {
  abstract readonly modName: string;

  get component(): string {
    return `mod_${this.modName}`;
  }

  /** The site's function that reads an activity. Sites that lack it don't have such activities. */
  protected get mainFunction(): SiteFunctionName {
    return `mod_${this.modName}_get_${this.modName}` as SiteFunctionName;
  }

  async isPluginEnabled(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).wsAvailable(this.mainFunction);
  }

  async invalidateContent(cmId: number, _courseId?: number, siteId?: string): Promise<void> {
    await Promise.all([
      (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(this.keyOf(cmId)),
      CoreCourse.invalidateModule(cmId, siteId),
    ]);
  }

  /** What reads an activity by the id of its module, with a function of the site that needs no more than that. */
  protected reader<Name extends SiteFunctionName>(
    wsFunction: Name,
  ): (cmId: number, options?: CoreSitesCommonWSOptions) => Promise<SiteAnswerOf<Name>> {
    return (cmId, options) =>
      this.readActivity(cmId, wsFunction, { cmid: cmId } as SiteParams<Name>, options);
  }

  /** Reads something of an activity. All of that expires together. */
  protected async readActivity<Name extends SiteFunctionName>(
    cmId: number,
    wsFunction: Name,
    params: SiteParams<Name>,
    {
      siteId,
      readingStrategy,
      secrets,
    }: CoreSitesCommonWSOptions & Pick<CoreSiteWSPreSets, 'secrets'> = {},
  ): Promise<SiteAnswerOf<Name>> {
    return (await CoreSites.getSite(siteId)).read(wsFunction, params, {
      cacheKey: this.keyOf(cmId),
      component: this.component,
      componentId: cmId,
      secrets,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
    });
  }

  private keyOf(cmId: number): string {
    return `${this.component}:${cmId}`;
  }
}
