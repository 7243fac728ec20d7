import { NgModule, provideAppInitializer } from '@angular/core';

import { activityRoute } from '@/course/module/activity-route';
import { CORE_SITE_SCHEMAS } from '@/services/db/schema';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreTagAreaDelegate } from '@/services/delegates/tag-area-delegate';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import {
  AddonModBookIndexLinkHandler,
  AddonModBookListLinkHandler,
  AddonModBookModuleHandler,
  AddonModBookTagAreaHandler,
} from './book-handlers';
import { AddonModBookPrefetchHandler } from './book-prefetch-handler';
import { ADDON_MOD_BOOK_PAGE_NAME } from './book-service';
import { ADDON_MOD_BOOK_SITE_SCHEMA } from './book-table';

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      {
        path: `${ADDON_MOD_BOOK_PAGE_NAME}/:courseId/:cmId/contents`,
        loadComponent: () =>
          import('./contents/contents-page').then((m) => m.AddonModBookContentsPage),
      },
      activityRoute(ADDON_MOD_BOOK_PAGE_NAME, AddonModBookModuleHandler),
    ]),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_MOD_BOOK_SITE_SCHEMA], multi: true },
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModBookModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModBookIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModBookListLinkHandler);
      CoreCourseModulePrefetchDelegate.registerHandler(AddonModBookPrefetchHandler);
      CoreTagAreaDelegate.registerHandler(AddonModBookTagAreaHandler);
    }),
  ],
})
export class AddonModBookModule {}
