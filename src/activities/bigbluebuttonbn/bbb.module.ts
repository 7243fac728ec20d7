import { NgModule, type Type } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import { ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import type { CoreCourseModuleHandler } from '@/services/delegates/courses/course-module-delegate';
import { CoreSitePluginsState } from '@/services/delegates/site-plugins';

/** Shows virtual classrooms in their course, and opens them. Where the site lacks their functions, its plug-in stands in. */
export class AddonModBBBModuleHandlerService extends CoreActivityHandler {
  private sitePluginHandler?: CoreCourseModuleHandler;

  override get name(): string {
    return this.sitePluginHandler?.name || super.name;
  }

  override async isEnabled(): Promise<boolean> {
    const isOwn = await super.isEnabled();
    this.sitePluginHandler = isOwn
      ? undefined
      : CoreSitePluginsState.moduleHandlers.get(this.modName);

    return isOwn || !!this.sitePluginHandler;
  }

  override async getData(...args: Parameters<CoreActivityHandler['getData']>) {
    return this.sitePluginHandler?.getData(...args) ?? super.getData(...args);
  }

  override async getMainComponent(): Promise<Type<unknown> | undefined> {
    if (!(await super.isEnabled())) {
      await CoreSitePluginsState.whenStarted();
    }

    return this.sitePluginHandler?.getMainComponent?.() ?? super.getMainComponent();
  }
}

@NgModule({
  providers: [
    provideActivity({
      modName: 'bigbluebuttonbn',
      name: 'AddonModBBB',
      handler: AddonModBBBModuleHandlerService,
      features: {
        ...ACTIVITY_FEATURES,
        [CoreConstants.FEATURE_COMPLETION_HAS_RULES]: false,
        [CoreConstants.FEATURE_GRADE_OUTCOMES]: true,
      },
      main: () => import('./bbb-index').then((m) => m.AddonModBBBIndexComponent),
      instanceIdParam: 'bn',
      indexLinkName: 'AddonModBBBIndexLinkHandlerService',
    }),
  ],
})
export class AddonModBBBModule {}
