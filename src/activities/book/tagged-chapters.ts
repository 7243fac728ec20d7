import { CoreCourse } from '@/services/course/course';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreUrl } from '@/services/text/url';
import type { CoreTagFeedItem } from '@/social/tag/tag-helper';

/** Links that name only the book get the id of its module, which opens without another question to the site. */
export async function completeLinks(items: CoreTagFeedItem[]): Promise<void> {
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
}
