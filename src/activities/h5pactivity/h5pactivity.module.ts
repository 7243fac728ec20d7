import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import { provideFileRevisions } from '@/services/delegates/file-revisions';
import { CORE_PACKAGE_KEEPERS } from '@/services/packages/package-keepers';

/** Shows interactive contents in their course, and opens them. */
export class AddonModH5PActivityModuleHandlerService extends CoreActivityHandler {}

@NgModule({
  providers: [
    provideActivity({
      modName: 'h5pactivity',
      name: 'AddonModH5PActivity',
      handler: AddonModH5PActivityModuleHandlerService,
      features: {
        ...GRADED_ACTIVITY_FEATURES,
        [CoreConstants.FEATURE_COMPLETION_HAS_RULES]: undefined,
        [CoreConstants.FEATURE_MODEDIT_DEFAULT_COMPLETION]: true,
        [CoreConstants.FEATURE_MOD_PURPOSE]: 'interactivecontent',
      },
      main: () => import('./h5pactivity-index').then((m) => m.AddonModH5PActivityIndexComponent),
      service: () => import('./h5pactivity-service').then((m) => m.AddonModH5PActivity),
      sync: () => import('./h5pactivity-sync').then((m) => m.AddonModH5PActivitySync),
      pages: {
        users: () =>
          import('./report/users-page').then((m) => m.AddonModH5PActivityUsersAttemptsPage),
        'userattempts/:userId': () =>
          import('./report/user-page').then((m) => m.AddonModH5PActivityUserAttemptsPage),
        'attemptresults/:attemptId': () =>
          import('./report/results-page').then((m) => m.AddonModH5PActivityAttemptResultsPage),
      },
    }),
    provideFileRevisions({
      name: 'AddonModH5PActivityPluginFileHandler',
      component: 'mod_h5pactivity',
      area: 'package',
    }),
    {
      provide: CORE_PACKAGE_KEEPERS,
      useValue: {
        kind: 'mod_h5pactivity',
        load: () => import('./keep-results').then((m) => m.keepResults),
      },
      multi: true,
    },
  ],
})
export class AddonModH5PActivityModule {}
