import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { CORE_SITE_SCHEMAS } from '@/services/db/schema';
import type { CoreCourseModuleNavigationOptions } from '@/services/delegates/courses/course-module-delegate';
import { RESOURCE_FEATURES } from '@/services/delegates/courses/resource-features';
import { idFrom } from '@/services/delegates/links/link-handler';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';
import { provideTagArea } from '@/social/tag/provide-tag-area';
import { ADDON_MOD_BOOK_SITE_SCHEMA } from './book-table';

/** Shows books in their course, and opens them. */
export class AddonModBookModuleHandlerService extends CoreActivityHandler {}

/** Opens links to books, where the person has stopped reading or at the chapter of the link. */
export class AddonModBookIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  protected override getModNavOptions(
    _url: string,
    params: Record<string, string>,
  ): CoreCourseModuleNavigationOptions {
    const chapterId = idFrom(params, 'chapterid');
    const options = { params: chapterId ? { chapterId } : {} };

    return { ...options, nextNavigation: { path: 'contents', options } };
  }
}

@NgModule({
  providers: [
    provideActivity({
      modName: 'book',
      handler: AddonModBookModuleHandlerService,
      features: RESOURCE_FEATURES,
      main: () => import('./book-index').then((m) => m.AddonModBookIndexComponent),
      downloads: () => import('./book-prefetch-handler').then((m) => m.AddonModBookPrefetchHandler),
      updatesNames: /^configuration$|^.*files$|^entries$/,
      pages: {
        contents: () => import('./contents/contents-page').then((m) => m.AddonModBookContentsPage),
      },
      indexLinkHandler: new AddonModBookIndexLinkHandlerService(
        'AddonModBook',
        'book',
        'b',
        'AddonModBookLinkHandler',
      ),
    }),
    provideTagArea({
      name: 'AddonModBookTagAreaHandler',
      type: 'mod_book/book_chapters',
      needs: 'mod_book_get_book',
      complete: async (items) => (await import('./tagged-chapters')).completeLinks(items),
    }),
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_MOD_BOOK_SITE_SCHEMA], multi: true },
  ],
})
export class AddonModBookModule {}
