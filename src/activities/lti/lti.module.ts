import { NgModule, provideAppInitializer } from '@angular/core';

import { activityRoute } from '@/course/module/activity-route';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import {
  AddonModLtiIndexLinkHandler,
  AddonModLtiListLinkHandler,
  AddonModLtiModuleHandler,
  AddonModLtiPrefetchHandler,
} from './lti-handlers';
import { AddonModLtiHelper } from './lti-helper';
import { ADDON_MOD_LTI_PAGE_NAME } from './lti-service';

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      activityRoute(ADDON_MOD_LTI_PAGE_NAME, AddonModLtiModuleHandler),
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModLtiModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModLtiIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModLtiListLinkHandler);
      CoreCourseModulePrefetchDelegate.registerHandler(AddonModLtiPrefetchHandler);
      AddonModLtiHelper.watchPendingCompletions();
    }),
  ],
})
export class AddonModLtiModule {}
