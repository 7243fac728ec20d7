import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreCourseOptionsDelegate } from '@/services/delegates/courses/course-options-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreUserDelegate } from '@/services/delegates/user-delegate';
import { CORE_GRADES_PAGE_NAME } from '@/services/grades/grades-helper';
import {
  CoreCourseIndexRoutesModule,
  CoreMainMenuTabRoutesModule,
} from '@/services/navigation/route-registries';
import { participantsTabRoutes } from '@/users/participants/participants-routes';
import {
  CoreGradesCourseOptionHandler,
  CoreGradesCourseOptionHandlerService,
  CoreGradesLinkHandler,
  CoreGradesUserHandler,
} from './grades-handlers';

const loadCoursePage = () => import('./course/course-page').then((m) => m.CoreGradesCoursePage);

const everybodys = participantsTabRoutes(CoreGradesCourseOptionHandlerService.ALL_PAGE_NAME, {
  loadComponent: loadCoursePage,
});

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      {
        path: CORE_GRADES_PAGE_NAME,
        loadChildren: () =>
          import('./grades-lazy.module').then((m) => m.CoreGradesCoursesLazyModule),
      },
    ]),
    CoreCourseIndexRoutesModule.forChild({
      children: [
        {
          path: CoreGradesCourseOptionHandlerService.OWN_PAGE_NAME,
          loadComponent: loadCoursePage,
          data: { isCourseTab: true },
        },
        ...everybodys.children,
      ],
      siblings: everybodys.siblings,
    }),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseOptionsDelegate.registerHandler(CoreGradesCourseOptionHandler);
      CoreUserDelegate.registerHandler(CoreGradesUserHandler);
      CoreContentLinksDelegate.registerHandler(CoreGradesLinkHandler);
    }),
  ],
})
export class CoreGradesModule {}
