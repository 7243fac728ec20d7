import { Injector, NgModule } from '@angular/core';
import { ROUTES, type Routes } from '@angular/router';

import { backToCourse } from '@/services/course/back-to-course';
import { CORE_COURSE_INDEX_PAGE_NAME } from '@/services/course/course';
import { collectCourseIndexRoutes } from '@/services/navigation/route-registries';

/** The pages of courses, in the order in which they are looked for. */
function buildRoutes(injector: Injector): Routes {
  const { children, siblings } = collectCourseIndexRoutes(injector);

  return [
    {
      path: ':courseId/:cmId/module-preview',
      data: { backTo: backToCourse },
      loadComponent: () =>
        import('./module/module-preview-page').then((m) => m.CoreCourseModulePreviewPage),
    },
    {
      path: ':courseId/list-mod-type',
      data: { backTo: backToCourse },
      loadComponent: () =>
        import('./activity-list/activity-list-page').then((m) => m.CoreCourseListModTypePage),
    },
    {
      path: ':courseId/summary',
      loadComponent: () => import('./summary/summary-page').then((m) => m.CoreCourseSummaryPage),
    },
    ...siblings,
    {
      path: CORE_COURSE_INDEX_PAGE_NAME,
      data: { isCourseIndex: true },
      loadComponent: () => import('./contents/index-page').then((m) => m.CoreCourseIndexPage),
      children,
    },
  ];
}

@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class CoreCourseLazyModule {}
