import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { listRoutes } from '@/services/navigation/route-helpers';
import { CoreGradesCoursesPage } from './courses/courses-page';

const loadCoursePage = () => import('./course/course-page').then((m) => m.CoreGradesCoursePage);

const chosenCourse = {
  path: ':courseId',
  loadComponent: loadCoursePage,
  data: { swipeManagerSource: 'courses' },
};

@NgModule({
  imports: [
    RouterModule.forChild([
      { path: 'course/:courseId', data: { backTo: '../..' }, loadComponent: loadCoursePage },
      ...listRoutes({ path: '', component: CoreGradesCoursesPage }, [chosenCourse]),
    ]),
  ],
})
export class CoreGradesCoursesLazyModule {}
