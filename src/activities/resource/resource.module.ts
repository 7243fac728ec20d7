import { NgModule, provideAppInitializer } from '@angular/core';

import { activityRoute } from '@/course/module/activity-route';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import {
  AddonModResourceIndexLinkHandler,
  AddonModResourceListLinkHandler,
  AddonModResourceModuleHandler,
} from './resource-handlers';
import { AddonModResourcePrefetchHandler } from './resource-prefetch-handler';
import { ADDON_MOD_RESOURCE_PAGE_NAME } from './resource-service';

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      activityRoute(ADDON_MOD_RESOURCE_PAGE_NAME, AddonModResourceModuleHandler),
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModResourceModuleHandler);
      CoreCourseModulePrefetchDelegate.registerHandler(AddonModResourcePrefetchHandler);
      CoreContentLinksDelegate.registerHandler(AddonModResourceIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModResourceListLinkHandler);
    }),
  ],
})
export class AddonModResourceModule {}
