import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreCourseOptionsDelegate } from '@/services/delegates/courses/course-options-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreUserDelegate } from '@/services/delegates/user-delegate';
import {
  CoreCourseIndexRoutesModule,
  CoreMainMenuTabRoutesModule,
} from '@/services/navigation/route-registries';
import {
  AddonCourseCompletionCourseOptionHandler,
  AddonCourseCompletionLinkHandler,
  AddonCourseCompletionUserHandler,
  COURSE_COMPLETION_PAGE_NAME,
} from './completion-handlers';

const route = {
  path: COURSE_COMPLETION_PAGE_NAME,
  loadComponent: () => import('./report-page').then((m) => m.AddonCourseCompletionReportPage),
};

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([route]),
    CoreCourseIndexRoutesModule.forChild({ children: [{ ...route, data: { isCourseTab: true } }] }),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseOptionsDelegate.registerHandler(AddonCourseCompletionCourseOptionHandler);
      CoreUserDelegate.registerHandler(AddonCourseCompletionUserHandler);
      CoreContentLinksDelegate.registerHandler(AddonCourseCompletionLinkHandler);
    }),
  ],
})
export class AddonCourseCompletionModule {}
