import { NgModule } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';

@NgModule({
  providers: [
    provideActivity({
      modName: 'workshop',
      features: {
        ...GRADED_ACTIVITY_FEATURES,
        [CoreConstants.FEATURE_COMPLETION_HAS_RULES]: false,
        [CoreConstants.FEATURE_GRADE_OUTCOMES]: false,
        [CoreConstants.FEATURE_PLAGIARISM]: true,
      },
      main: () => import('./index/workshop-index').then((m) => m.AddonModWorkshopIndexComponent),
      service: () => import('./workshop-service').then((m) => m.AddonModWorkshop),
      sync: () => import('./workshop-sync').then((m) => m.AddonModWorkshopSync),
      instanceIdParam: 'w',
      indexLinkName: 'AddonModWorkshopLinkHandler',
      pages: {
        ':submissionId': () =>
          import('./submission/submission-page').then((m) => m.AddonModWorkshopSubmissionPage),
        ':submissionId/edit': () =>
          import('./edit/edit-page').then((m) => m.AddonModWorkshopEditSubmissionPage),
        ':submissionId/:assessmentId': () =>
          import('./assessment/assessment-page').then((m) => m.AddonModWorkshopAssessmentPage),
      },
    }),
  ],
})
export class AddonModWorkshopModule {}
