import { NgModule, provideAppInitializer } from '@angular/core';

import { activityRoute } from '@/course/module/activity-route';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import {
  ADDON_MOD_FOLDER_PAGE_NAME,
  AddonModFolderIndexLinkHandler,
  AddonModFolderListLinkHandler,
  AddonModFolderModuleHandler,
  AddonModFolderPrefetchHandler,
} from './folder-handlers';

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      activityRoute(ADDON_MOD_FOLDER_PAGE_NAME, AddonModFolderModuleHandler),
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModFolderModuleHandler);
      CoreCourseModulePrefetchDelegate.registerHandler(AddonModFolderPrefetchHandler);
      CoreContentLinksDelegate.registerHandler(AddonModFolderIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModFolderListLinkHandler);
    }),
  ],
})
export class AddonModFolderModule {}
