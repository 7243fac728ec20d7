import { NgModule, provideAppInitializer } from '@angular/core';

import { activityRoute } from '@/course/module/activity-route';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { canLeaveGuard } from '@/services/navigation/leave-questions';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import {
  AddonModChoiceIndexLinkHandler,
  AddonModChoiceListLinkHandler,
  AddonModChoiceModuleHandler,
  AddonModChoiceSyncCronHandler,
} from './choice-handlers';
import { AddonModChoicePrefetchHandler } from './choice-prefetch-handler';
import { ADDON_MOD_CHOICE_PAGE_NAME } from './choice-service';

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      activityRoute(ADDON_MOD_CHOICE_PAGE_NAME, AddonModChoiceModuleHandler, {
        canDeactivate: [canLeaveGuard],
      }),
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModChoiceModuleHandler);
      CoreCourseModulePrefetchDelegate.registerHandler(AddonModChoicePrefetchHandler);
      CoreCronDelegate.register(AddonModChoiceSyncCronHandler);
      CoreContentLinksDelegate.registerHandler(AddonModChoiceIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModChoiceListLinkHandler);
    }),
  ],
})
export class AddonModChoiceModule {}
