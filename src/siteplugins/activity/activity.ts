import type { Type } from '@angular/core';

import { CoreConstants } from '@/services/constants';
import { ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';
import { CoreContentLinksModuleListHandler } from '@/services/delegates/links/module-list-handler';
import { CoreSitePluginsState } from '@/services/delegates/site-plugins';
import { CORE_SITE_PLUGINS_PAGE_NAME } from '../constants';
import { type CoreSitePluginsHandler, isPulledToRefresh } from '../handler';
import type { CoreSitePluginsKind } from '../kinds/kind';
import { CoreSitePluginsModuleDownloads, downloadedMethodsOf } from './downloads';

/** A type of activity: how courses show it, its links and its downloads. Its method gets `courseid` and `cmid`. */
export const activity: CoreSitePluginsKind<'CoreCourseModuleDelegate'> = {
  register(handler, join) {
    const { name, plugin } = handler;
    const moduleHandler = new CoreSitePluginsModuleHandler(handler);
    const { moduleHandlers } = CoreSitePluginsState;

    join(
      {
        registerHandler: () => moduleHandlers.set(plugin.addon, moduleHandler),
        unregisterHandler: () => moduleHandlers.delete(plugin.addon),
      },
      moduleHandler,
    );
    join(CoreCourseModuleDelegate, moduleHandler);
    join(CoreContentLinksDelegate, new CoreContentLinksModuleIndexHandler(name, plugin.addon));
    join(CoreContentLinksDelegate, new CoreContentLinksModuleListHandler(name, plugin.addon));
    if (downloadedMethodsOf(handler).length) {
      join(CoreCourseModulePrefetchDelegate, new CoreSitePluginsModuleDownloads(handler));
    }
  },
};

class CoreSitePluginsModuleHandler extends CoreCourseModuleHandlerBase {
  readonly modName: string;
  /** What it is for, the site tells with each of its modules. */
  override supportedFeatures = {
    ...ACTIVITY_FEATURES,
    [CoreConstants.FEATURE_MOD_PURPOSE]: undefined,
  };

  constructor(private readonly handler: CoreSitePluginsHandler<'CoreCourseModuleDelegate'>) {
    super();
    this.modName = handler.plugin.addon;
  }

  override get name(): string {
    return this.handler.name;
  }

  override get pageName(): string {
    return `${CORE_SITE_PLUGINS_PAGE_NAME}/module`;
  }

  override async getData(...args: Parameters<CoreCourseModuleHandlerBase['getData']>) {
    const data = await super.getData(...args);
    const [module] = args;
    const ownClass = this.handler.handlerSchema.displaydata?.class;

    return {
      ...data,
      class: [data.class, ownClass].filter(Boolean).join(' '),
      extraBadge: module.afterlink,
      showDownloadButton: data.showDownloadButton && downloadedMethodsOf(this.handler).length > 0,
    };
  }

  override displayRefresherInSingleActivity(): boolean {
    return isPulledToRefresh(this.handler);
  }

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./module-index')).CoreSitePluginsModuleIndexComponent;
  }
}
