import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';

import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreMainMenuDelegate } from '@/services/delegates/main-menu-delegate';
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import {
  CoreMainMenuChildRoutesModule,
  CoreMainMenuTabRoutesModule,
} from '@/services/navigation/route-registries';
import {
  CoreCoursesMyCoursesMainMenuHandler,
  CoreCoursesMyCoursesMainMenuHandlerService,
} from '../my-courses/my-courses-handler';
import {
  CoreCoursesCourseLinkHandler,
  CoreCoursesIndexLinkHandler,
  openCourse,
} from './course-links';

const routes: Routes = [
  {
    path: CoreCoursesMyCoursesMainMenuHandlerService.PAGE_NAME,
    loadChildren: () => import('./courses-lazy.module').then((m) => m.CoreCoursesLazyModule),
  },
];

@NgModule({
  imports: [
    CoreMainMenuChildRoutesModule.forChild({ children: routes }),
    CoreMainMenuTabRoutesModule.forChild(routes),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreMainMenuDelegate.registerHandler(CoreCoursesMyCoursesMainMenuHandler);
      CoreContentLinksDelegate.registerHandler(CoreCoursesCourseLinkHandler);
      CoreContentLinksDelegate.registerHandler(CoreCoursesIndexLinkHandler);
      // Reminders of when a course begins or ends.
      CoreLocalNotifications.registerClick('course', ({ siteId, data }) =>
        openCourse(Number(data?.['instanceId']), siteId),
      );
    }),
  ],
})
export class CoreCoursesModule {}
