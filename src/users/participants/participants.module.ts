import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreCourseOptionsDelegate } from '@/services/delegates/courses/course-options-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreCourseIndexRoutesModule } from '@/services/navigation/route-registries';
import {
  CoreUserCourseOptionHandler,
  CoreUserCourseOptionHandlerService,
  CoreUserParticipantsLinkHandler,
  CoreUserProfileLinkHandler,
} from './participants-handlers';
import { participantsTabRoutes } from './participants-routes';

/** The people of courses, and the ways to them. */
@NgModule({
  imports: [
    CoreCourseIndexRoutesModule.forChild(
      participantsTabRoutes(CoreUserCourseOptionHandlerService.PAGE_NAME, {
        loadComponent: () => import('../profile/profile-page').then((m) => m.CoreUserProfilePage),
      }),
    ),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseOptionsDelegate.registerHandler(CoreUserCourseOptionHandler);
      CoreContentLinksDelegate.registerHandler(CoreUserParticipantsLinkHandler);
      CoreContentLinksDelegate.registerHandler(CoreUserProfileLinkHandler);
    }),
  ],
})
export class CoreUserParticipantsModule {}
