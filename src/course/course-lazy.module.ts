import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: ':courseId/:cmId/module-preview',
        loadComponent: () =>
          import('./module/module-preview-page').then((m) => m.CoreCourseModulePreviewPage),
      },
      {
        path: ':courseId',
        data: { isCourseIndex: true },
        loadComponent: () => import('./contents/course-page').then((m) => m.CoreCourseIndexPage),
      },
    ]),
  ],
})
export class CoreCourseLazyModule {}
