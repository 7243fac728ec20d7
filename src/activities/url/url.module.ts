import { NgModule, provideAppInitializer } from '@angular/core';

import { activityRoute } from '@/course/module/activity-route';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import {
  AddonModUrlIndexLinkHandler,
  AddonModUrlListLinkHandler,
  AddonModUrlModuleHandler,
} from './url-handlers';
import { ADDON_MOD_URL_PAGE_NAME } from './url-service';

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      activityRoute(ADDON_MOD_URL_PAGE_NAME, AddonModUrlModuleHandler),
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModUrlModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModUrlIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModUrlListLinkHandler);
    }),
  ],
})
export class AddonModUrlModule {}
