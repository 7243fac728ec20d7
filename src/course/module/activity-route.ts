import type { Route } from '@angular/router';

import { backToCourse } from '@/services/course/back-to-course';
import type { CoreCourseModuleHandler } from '@/services/delegates/courses/course-module-delegate';
import { canLeaveGuard } from '@/services/navigation/leave-questions';

/** The route of an activity's screen, which shows its main component. Leaving asks where something would be lost. */
export function activityRoute(
  pageName: string,
  handler: Pick<CoreCourseModuleHandler, 'getMainComponent'>,
): Route & { path: string } {
  return {
    path: `${pageName}/:courseId/:cmId`,
    loadComponent: () => import('./activity-page').then((m) => m.CoreCourseActivityPage),
    canDeactivate: [canLeaveGuard],
    data: { backTo: backToCourse },
    resolve: { mainComponent: () => handler.getMainComponent() },
  };
}
