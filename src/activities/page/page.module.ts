import { NgModule, provideAppInitializer } from '@angular/core';

import { activityRoute } from '@/course/module/activity-route';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CorePluginFileDelegate } from '@/services/delegates/plugin-file-delegate';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import {
  AddonModPageIndexLinkHandler,
  AddonModPageListLinkHandler,
  AddonModPageModuleHandler,
  AddonModPagePluginFileHandler,
} from './page-handlers';
import { AddonModPagePrefetchHandler } from './page-prefetch-handler';
import { ADDON_MOD_PAGE_PAGE_NAME } from './page-service';

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      activityRoute(ADDON_MOD_PAGE_PAGE_NAME, AddonModPageModuleHandler),
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModPageModuleHandler);
      CoreCourseModulePrefetchDelegate.registerHandler(AddonModPagePrefetchHandler);
      CoreContentLinksDelegate.registerHandler(AddonModPageIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModPageListLinkHandler);
      CorePluginFileDelegate.registerHandler(AddonModPagePluginFileHandler);
    }),
  ],
})
export class AddonModPageModule {}
