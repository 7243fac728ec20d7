import { NgModule, provideAppInitializer } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CorePushNotificationsDelegate } from '@/services/delegates/push-notifications-delegate';
import { canLeaveGuard } from '@/services/navigation/leave-questions';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import { AddonModQuizAccessRuleDelegate } from './access-rules/access-rule-delegate';
import { ACCESS_RULES } from './access-rules/access-rules';
import {
  AddonModQuizGradeLinkHandler,
  AddonModQuizModuleHandler,
  AddonModQuizPushClickHandler,
  AddonModQuizReviewLinkHandler,
} from './quiz-handlers';
import { AddonModQuizPrefetchHandler } from './quiz-prefetch-handler';
import { ADDON_MOD_QUIZ_PAGE_NAME } from './quiz-service';

const PATH = `${ADDON_MOD_QUIZ_PAGE_NAME}/:courseId/:cmId`;

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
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
    provideActivity(AddonModQuizModuleHandler, {
      prefetchHandler: AddonModQuizPrefetchHandler,
      instanceIdParam: 'q',
    }),
    provideAppInitializer(() => {
      CoreContentLinksDelegate.registerHandler(AddonModQuizGradeLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModQuizReviewLinkHandler);
      CorePushNotificationsDelegate.registerClickHandler(AddonModQuizPushClickHandler);
      ACCESS_RULES.forEach((rule) => AddonModQuizAccessRuleDelegate.registerHandler(rule));
    }),
  ],
})
export class AddonModQuizModule {}
