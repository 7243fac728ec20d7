import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';

import { CoreCourseOptionsDelegate } from '@/services/delegates/courses/course-options-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreMainMenuDelegate } from '@/services/delegates/main-menu-delegate';
import {
  CoreMainMenuChildRoutesModule,
  CoreMainMenuTabRoutesModule,
} from '@/services/navigation/route-registries';
import {
  CoreSearchCourseOptionHandler,
  CoreSearchLinkHandler,
  CoreSearchMainMenuHandler,
  CoreSearchMainMenuHandlerService,
} from './search-handlers';

const routes: Routes = [
  {
    path: CoreSearchMainMenuHandlerService.PAGE_NAME,
    loadChildren: () => import('./search-lazy.module').then((m) => m.CoreSearchLazyModule),
  },
];

@NgModule({
  imports: [
    CoreMainMenuChildRoutesModule.forChild({ children: routes }),
    CoreMainMenuTabRoutesModule.forChild(routes),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreMainMenuDelegate.registerHandler(CoreSearchMainMenuHandler);
      CoreCourseOptionsDelegate.registerHandler(CoreSearchCourseOptionHandler);
      CoreContentLinksDelegate.registerHandler(CoreSearchLinkHandler);
    }),
  ],
})
export class CoreSearchModule {}
