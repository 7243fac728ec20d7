import { NgModule, provideAppInitializer } from '@angular/core';

import { activityRoute } from '@/course/module/activity-route';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CorePushNotificationsDelegate } from '@/services/delegates/push-notifications-delegate';
import { canLeaveGuard } from '@/services/navigation/leave-questions';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import { AddonModQuizAccessRuleDelegate } from './access-rules/access-rule-delegate';
import { ACCESS_RULES } from './access-rules/access-rules';
import {
  AddonModQuizGradeLinkHandler,
  AddonModQuizIndexLinkHandler,
  AddonModQuizListLinkHandler,
  AddonModQuizModuleHandler,
  AddonModQuizPushClickHandler,
  AddonModQuizSyncCronHandler,
} from './quiz-handlers';
import { AddonModQuizPrefetchHandler } from './quiz-prefetch-handler';
import { ADDON_MOD_QUIZ_PAGE_NAME } from './quiz-service';

const PATH = `${ADDON_MOD_QUIZ_PAGE_NAME}/:courseId/:cmId`;

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      activityRoute(ADDON_MOD_QUIZ_PAGE_NAME, AddonModQuizModuleHandler),
      {
        path: `${PATH}/player`,
        loadComponent: () => import('./player/player-page').then((m) => m.AddonModQuizPlayerPage),
        canDeactivate: [canLeaveGuard],
      },
      {
        path: `${PATH}/review/:attemptId`,
        loadComponent: () => import('./review/review-page').then((m) => m.AddonModQuizReviewPage),
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModQuizModuleHandler);
      CoreCourseModulePrefetchDelegate.registerHandler(AddonModQuizPrefetchHandler);
      CoreCronDelegate.register(AddonModQuizSyncCronHandler);
      CoreContentLinksDelegate.registerHandler(AddonModQuizIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModQuizGradeLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModQuizListLinkHandler);
      CorePushNotificationsDelegate.registerClickHandler(AddonModQuizPushClickHandler);
      ACCESS_RULES.forEach((rule) => AddonModQuizAccessRuleDelegate.registerHandler(rule));
    }),
  ],
})
export class AddonModQuizModule {}
