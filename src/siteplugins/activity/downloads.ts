import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseActivityPrefetchHandlerBase } from '@/services/delegates/courses/activity-prefetch-handler-base';
import type { CoreDownloadableFile } from '@/services/files/filepool';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { CoreSitePluginsHandler } from '../handler';
import { CoreSitePlugins, type CoreSitePluginsArgs } from '../siteplugins';

type ModuleHandler = CoreSitePluginsHandler<'CoreCourseModuleDelegate'>;

export const downloadedMethodsOf = ({ handlerSchema: schema }: ModuleHandler): string[] =>
  schema.offlinefunctions ?? (schema.method ? [schema.method] : []);

/** Keeps an activity of a plug-in for work offline. */
export class CoreSitePluginsModuleDownloads extends CoreCourseActivityPrefetchHandlerBase {
  readonly name: string;
  readonly modName: string;
  readonly component: string;
  /** Nobody here knows which changes matter to it. */
  override updatesNames = /./;

  constructor(private readonly handler: ModuleHandler) {
    super();
    this.name = handler.name;
    ({ addon: this.modName, component: this.component } = handler.plugin);
  }

  override async invalidateContent(cmid: number, courseid: number): Promise<void> {
    await Promise.all([
      super.invalidateContent(cmid, courseid),
      ...downloadedMethodsOf(this.handler).flatMap((name) => [
        CoreSitePlugins.invalidateContent(this.component, name, { courseid, cmid }),
        CoreSitePlugins.invalidateCallWS(name, { courseid, cmid }),
      ]),
    ]);
  }

  protected override async storeContent(
    { id: cmid }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
    courseid: number,
  ): Promise<(string | CoreDownloadableFile)[]> {
    const site = await CoreSites.getSite(options.siteId);
    const preSets = { ...options, component: this.component, componentId: cmid };
    const read = (method: string, args?: CoreSitePluginsArgs) =>
      CoreSitePlugins.getContent(this.component, method, args, preSets);

    const contents = [];
    for (const name of downloadedMethodsOf(this.handler)) {
      if (site.wsAvailable(name)) {
        await CoreSitePlugins.callWS(name, { courseid, cmid }, preSets);
        continue;
      }
      const content = await read(name, { courseid, cmid });
      contents.push(content);
      for (const { method, args } of content.linked ?? []) {
        contents.push(await read(method, args));
      }
    }

    return contents.flatMap(({ templates, files = [] }) => [
      ...templates.map(({ html }) => html),
      ...files,
    ]);
  }
}
