import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleNavigationOptions } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { RESOURCE_FEATURES } from '@/services/delegates/courses/resource-features';
import { idFrom } from '@/services/delegates/links/link-handler';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';
import type { CoreTagAreaHandler } from '@/services/delegates/tag-area-delegate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreUrl } from '@/services/text/url';
import { type CoreTagFeedItem, CoreTagHelper } from '@/social/tag/tag-helper';
import { AddonModBook } from './book-service';

/** Shows books in their course, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModBookModuleHandlerService extends CoreCourseModuleHandlerBase {
  readonly provider = AddonModBook;
  override supportedFeatures = RESOURCE_FEATURES;

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./book-index')).AddonModBookIndexComponent;
  }
}

export const AddonModBookModuleHandler = makeSingleton(AddonModBookModuleHandlerService);

/** Opens links to books, where the person has stopped reading or at the chapter of the link. */
@Injectable({ providedIn: 'root' })
export class AddonModBookIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  constructor() {
    super('AddonModBook', 'book', 'b');
    this.name = 'AddonModBookLinkHandler';
  }

  protected override getPageParams(
    _url: string,
    params: Record<string, string>,
  ): Record<string, unknown> {
    const chapterId = idFrom(params, 'chapterid');

    return chapterId ? { chapterId } : {};
  }

  protected override getModNavOptions(
    url: string,
    params: Record<string, string>,
  ): CoreCourseModuleNavigationOptions {
    const options = { params: this.getPageParams(url, params) };

    return { nextNavigation: { path: 'contents', options } };
  }
}

export const AddonModBookIndexLinkHandler = makeSingleton(AddonModBookIndexLinkHandlerService);

/** Lists chapters that carry a tag. */
@Injectable({ providedIn: 'root' })
export class AddonModBookTagAreaHandlerService implements CoreTagAreaHandler {
  readonly name = 'AddonModBookTagAreaHandler';
  readonly type = 'mod_book/book_chapters';

  isEnabled(): Promise<boolean> {
    return AddonModBook.isPluginEnabled();
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('@/social/tag/components/tag-feed')).CoreTagFeedComponent;
  }

  /** Links that name only the book get the id of its module, which opens without another question to the site. */
  async parseContent(content: string): Promise<CoreTagFeedItem[]> {
    const items = CoreTagHelper.parseFeedContent(content);
    await Promise.all(
      items.map(async (item) => {
        const { b, id } = CoreUrl.extractUrlParams(item.url);
        if (b && !id) {
          const module = await CoreCourse.getModuleBasicInfoByInstance(Number(b), 'book', {
            readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
          });
          item.url += `&id=${module.id}`;
        }
      }),
    );

    return items;
  }
}

export const AddonModBookTagAreaHandler = makeSingleton(AddonModBookTagAreaHandlerService);
