import type { CoreCourseModuleNavigationOptions } from '../courses/course-module-delegate';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
  idFrom,
} from './link-handler';

/**
 * Takes links to the page of an activity, by the module's id or by the activity's own one in another parameter. Most
 * activities need no subclass: `new CoreContentLinksModuleIndexHandler('AddonModChoice', 'choice')`.
 */
export class CoreContentLinksModuleIndexHandler extends CoreContentLinksHandlerBase {
  pattern: RegExp;

  constructor(
    protected readonly addon: string,
    protected readonly modName: string,
    protected readonly instanceIdParam?: string,
    public name = `${addon}IndexLinkHandler`,
  ) {
    super();
    const names = instanceIdParam ? `(id|${instanceIdParam})` : 'id';
    this.pattern = new RegExp(`/mod/${modName}/view\\.php.*[?&]${names}=\\d+`);
    this.featureName = `CoreCourseModuleDelegate_${addon}`;
  }

  getActions(
    _siteIds: string[],
    url: string,
    params: Record<string, string>,
    courseId?: number,
  ): CoreContentLinksActionData[] | Promise<CoreContentLinksActionData[]> {
    const cmId = idFrom(params, 'id');
    const instanceId = this.instanceIdParam ? idFrom(params, this.instanceIdParam) : undefined;
    if (!cmId && !instanceId) {
      return [];
    }

    return [
      {
        action: async (siteId) => {
          const { CoreCourseHelper } = await import('@/services/course/course-helper');
          const { params: navParams, ...navOptions } = this.getModNavOptions(url, params);
          const modNavOptions = {
            ...navOptions,
            params: { ...this.getPageParams(url, params), ...navParams },
          };
          const options = { siteId, courseId, modNavOptions };

          return cmId
            ? CoreCourseHelper.navigateToModule(cmId, options)
            : CoreCourseHelper.navigateToModuleByInstance(instanceId!, this.modName, options);
        },
      },
    ];
  }

  /** What the link tells the activity's page. */
  protected getPageParams(_url: string, _params: Record<string, string>): Record<string, unknown> {
    return {};
  }

  /** Where to go on once the activity's page is open. */
  protected getModNavOptions(
    _url: string,
    _params: Record<string, string>,
  ): CoreCourseModuleNavigationOptions {
    return {};
  }
}
