import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';

import {
  CoreCoursesMyCoursesMainMenuHandler,
  CoreCoursesMyCoursesMainMenuHandlerService,
} from '@/mainmenu/my-courses/my-courses-handler';
import { CoreMainMenuDelegate } from '@/services/delegates/main-menu-delegate';
import {
  CoreMainMenuChildRoutesModule,
  CoreMainMenuTabRoutesModule,
} from '@/services/navigation/route-registries';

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
    provideAppInitializer(() =>
      CoreMainMenuDelegate.registerHandler(CoreCoursesMyCoursesMainMenuHandler),
    ),
  ],
})
export class CoreCoursesModule {}
