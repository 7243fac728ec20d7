import { NgModule } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { CoreScreen } from '@/platform/screen';
import { canLeaveGuard } from '@/services/navigation/leave-questions';
import { screenConditionalRoutes } from '@/services/navigation/route-helpers';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import { AddonModAssignModuleHandler } from './assign-handlers';
import { AddonModAssignPrefetchHandler } from './assign-prefetch-handler';
import { ADDON_MOD_ASSIGN_PAGE_NAME } from './assign-service';

const path = `${ADDON_MOD_ASSIGN_PAGE_NAME}/:courseId/:cmId`;

const reviewPage = {
  loadComponent: () => import('./grading/review-page').then((m) => m.AddonModAssignReviewPage),
  canDeactivate: [canLeaveGuard],
};

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      {
        path: `${path}/edit`,
        loadComponent: () => import('./edit/edit-page').then((m) => m.AddonModAssignEditPage),
        canDeactivate: [canLeaveGuard],
      },
      ...screenConditionalRoutes(
        [{ path: `${path}/submission/:submitId`, ...reviewPage }],
        () => CoreScreen.isMobile,
      ),
      {
        path: `${path}/submission`,
        loadComponent: () =>
          import('./grading/participants-page').then((m) => m.AddonModAssignParticipantsPage),
        children: screenConditionalRoutes(
          [{ path: ':submitId', ...reviewPage }],
          () => CoreScreen.isTablet,
        ),
      },
    ]),
  ],
  providers: [
    provideActivity(AddonModAssignModuleHandler, {
      prefetchHandler: AddonModAssignPrefetchHandler,
    }),
  ],
})
export class AddonModAssignModule {}
