import { NgModule, provideAppInitializer } from '@angular/core';

import { activityRoute } from '@/course/module/activity-route';
import { CoreScreen } from '@/platform/screen';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { canLeaveGuard } from '@/services/navigation/leave-questions';
import { screenConditionalRoutes } from '@/services/navigation/route-helpers';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import {
  AddonModAssignIndexLinkHandler,
  AddonModAssignListLinkHandler,
  AddonModAssignModuleHandler,
  AddonModAssignSyncCronHandler,
} from './assign-handlers';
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
      activityRoute(ADDON_MOD_ASSIGN_PAGE_NAME, AddonModAssignModuleHandler),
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
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModAssignModuleHandler);
      CoreCourseModulePrefetchDelegate.registerHandler(AddonModAssignPrefetchHandler);
      CoreCronDelegate.register(AddonModAssignSyncCronHandler);
      CoreContentLinksDelegate.registerHandler(AddonModAssignIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModAssignListLinkHandler);
    }),
  ],
})
export class AddonModAssignModule {}
