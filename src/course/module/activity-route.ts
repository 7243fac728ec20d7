import type { Route } from '@angular/router';

import type { CoreCourseModuleHandler } from '@/services/delegates/courses/course-module-delegate';

/**
 * The route of an activity's screen, which shows its main component. Where people fill something in, add the question
 * before it is left: `activityRoute(PAGE_NAME, Handler, { canDeactivate: [canLeaveGuard] })`.
 */
export function activityRoute(
  pageName: string,
  handler: Pick<CoreCourseModuleHandler, 'getMainComponent'>,
  more: Route = {},
): Route {
  return {
    path: `${pageName}/:courseId/:cmId`,
    loadComponent: () => import('./activity-page').then((m) => m.CoreCourseActivityPage),
    resolve: { mainComponent: () => handler.getMainComponent() },
    ...more,
  };
}
