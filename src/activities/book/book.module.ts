import { NgModule, provideAppInitializer } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { CORE_SITE_SCHEMAS } from '@/services/db/schema';
import { CoreTagAreaDelegate } from '@/services/delegates/tag-area-delegate';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import {
  AddonModBookIndexLinkHandler,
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
    ]),
  ],
  providers: [
    provideActivity(AddonModBookModuleHandler, {
      prefetchHandler: AddonModBookPrefetchHandler,
      indexLinkHandler: AddonModBookIndexLinkHandler,
    }),
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_MOD_BOOK_SITE_SCHEMA], multi: true },
    provideAppInitializer(() => {
      CoreTagAreaDelegate.registerHandler(AddonModBookTagAreaHandler);
    }),
  ],
})
export class AddonModBookModule {}
