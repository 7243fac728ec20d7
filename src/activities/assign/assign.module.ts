import { NgModule } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { canLeaveGuard } from '@/services/navigation/leave-questions';
import { listRoutes } from '@/services/navigation/route-helpers';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import { AddonModAssignModuleHandler } from './assign-handlers';
import { AddonModAssignPrefetchHandler } from './assign-prefetch-handler';
import { ADDON_MOD_ASSIGN_PAGE_NAME } from './assign-service';

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild(
      listRoutes(
        {
          path: `${ADDON_MOD_ASSIGN_PAGE_NAME}/:courseId/:cmId/submission`,
          loadComponent: () =>
            import('./grading/participants-page').then((m) => m.AddonModAssignParticipantsPage),
        },
        [
          {
            path: ':submitId',
            loadComponent: () =>
              import('./grading/review-page').then((m) => m.AddonModAssignReviewPage),
            canDeactivate: [canLeaveGuard],
          },
        ],
      ),
    ),
  ],
  providers: [
    provideActivity(AddonModAssignModuleHandler, {
      prefetchHandler: AddonModAssignPrefetchHandler,
      pages: { edit: () => import('./edit/edit-page').then((m) => m.AddonModAssignEditPage) },
    }),
  ],
})
export class AddonModAssignModule {}
