import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { CoreScreen } from '@/platform/screen';
import { screenConditionalRoutes } from '@/services/navigation/route-helpers';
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
      { path: 'course/:courseId', loadComponent: loadCoursePage },
      ...screenConditionalRoutes(
        [{ path: '', pathMatch: 'full', component: CoreGradesCoursesPage }, chosenCourse],
        () => CoreScreen.isMobile,
      ),
      ...screenConditionalRoutes(
        [{ path: '', component: CoreGradesCoursesPage, children: [chosenCourse] }],
        () => CoreScreen.isTablet,
      ),
    ]),
  ],
})
export class CoreGradesCoursesLazyModule {}
