/*
 * Registers quizzes with the app: their page, downloads, synchronisation, web links and
 * notifications. Most of the code behind these entries sits in dynamic imports and is loaded when
 * an entry is first used. The access rules are the exception: they are imported directly and
 * registered while the app starts.
 */
import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import { AddonModQuizAccessRuleDelegate } from './access-rules/access-rule-delegate';
import { ACCESS_RULES } from './access-rules/access-rules';

/** Shows quizzes in their course, and opens them. */
export class AddonModQuizModuleHandlerService extends CoreActivityHandler {}

@NgModule({
  providers: [
    provideActivity({
      modName: 'quiz',
      handler: AddonModQuizModuleHandlerService,
      features: {
        ...GRADED_ACTIVITY_FEATURES,
        [CoreConstants.FEATURE_CONTROLS_GRADE_VISIBILITY]: true,
        [CoreConstants.FEATURE_USES_QUESTIONS]: true,
      },
      main: () => import('./quiz-index').then((m) => m.AddonModQuizIndexComponent),
      downloads: () => import('./quiz-prefetch-handler').then((m) => m.AddonModQuizPrefetchHandler),
      sync: () => import('./quiz-sync').then((m) => m.AddonModQuizSync),
      instanceIdParam: 'q',
      hasGradeLinks: true,
      pages: {
        player: () => import('./player/player-page').then((m) => m.AddonModQuizPlayerPage),
        'review/:attemptId': () =>
          import('./review/review-page').then((m) => m.AddonModQuizReviewPage),
      },
      links: [
        {
          name: 'AddonModQuizReviewLinkHandler',
          pattern: /\/mod\/quiz\/review\.php.*[?&]attempt=\d+/,
          // The pattern already demands an attempt, and this demands the module's id; `open`
          // relies on both where it uses `!`.
          isEnabled: ({ id }) => !!id('cmid'),
          open: async ({ id, params, siteId }) => {
            const { AddonModQuizHelper } = await import('./quiz-helper');
            // An address without `page` counts as page 0: `review.php?attempt=7&cmid=12` passes 0
            // on.
            const page = Number(params['page'] ?? 0);
            await AddonModQuizHelper.openReview(id('attempt')!, page, id('cmid')!, siteId);
          },
        },
      ],
      taps: [
        {
          name: 'AddonModQuizPushClickHandler',
          kinds: ['submission', 'confirmation', 'attempt_overdue'],
          // Either one is enough to take the notification; `openNotifiedAttempt` then settles
          // whether it leads to an attempt or to the quiz.
          handles: ({ customdata, contexturl }) => !!(customdata?.['instance'] || contexturl),
          open: async (notification) =>
            (await import('./quiz-notifications')).openNotifiedAttempt(notification),
        },
      ],
    }),
    provideAppInitializer(() => {
      // Runs during startup, so the rules are registered before a quiz can be opened.
      ACCESS_RULES.forEach((rule) => AddonModQuizAccessRuleDelegate.registerHandler(rule));
    }),
  ],
})
export class AddonModQuizModule {}
