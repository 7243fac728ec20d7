import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import { pageRoutes } from '@/services/navigation/feature-pages';
import { listRoutes } from '@/services/navigation/route-helpers';

/** Shows assignments in their course, and opens them. */
export class AddonModAssignModuleHandlerService extends CoreActivityHandler {}

@NgModule({
  providers: [
    provideActivity({
      modName: 'assign',
      handler: AddonModAssignModuleHandlerService,
      features: GRADED_ACTIVITY_FEATURES,
      needs: 'mod_assign_get_assignment',
      main: () => import('./index/assign-index').then((m) => m.AddonModAssignIndexComponent),
      downloads: () =>
        import('./assign-prefetch-handler').then((m) => m.AddonModAssignPrefetchHandler),
      sync: () => import('./assign-sync').then((m) => m.AddonModAssignSync),
      pages: { edit: () => import('./edit/edit-page').then((m) => m.AddonModAssignEditPage) },
      routes: (path) =>
        listRoutes(
          {
            path: `${path}/submission`,
            loadComponent: () =>
              import('./grading/participants-page').then((m) => m.AddonModAssignParticipantsPage),
          },
          pageRoutes({
            ':submitId': () =>
              import('./grading/review-page').then((m) => m.AddonModAssignReviewPage),
          }),
        ),
    }),
  ],
})
export class AddonModAssignModule {}
