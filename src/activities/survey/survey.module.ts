import { NgModule, provideAppInitializer } from '@angular/core';

import { activityRoute } from '@/course/module/activity-route';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { canLeaveGuard } from '@/services/navigation/leave-questions';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import {
  AddonModSurveyIndexLinkHandler,
  AddonModSurveyListLinkHandler,
  AddonModSurveyModuleHandler,
  AddonModSurveySyncCronHandler,
} from './survey-handlers';
import { AddonModSurveyPrefetchHandler } from './survey-prefetch-handler';
import { ADDON_MOD_SURVEY_PAGE_NAME } from './survey-service';

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      activityRoute(ADDON_MOD_SURVEY_PAGE_NAME, AddonModSurveyModuleHandler, {
        canDeactivate: [canLeaveGuard],
      }),
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModSurveyModuleHandler);
      CoreCourseModulePrefetchDelegate.registerHandler(AddonModSurveyPrefetchHandler);
      CoreCronDelegate.register(AddonModSurveySyncCronHandler);
      CoreContentLinksDelegate.registerHandler(AddonModSurveyIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModSurveyListLinkHandler);
    }),
  ],
})
export class AddonModSurveyModule {}
