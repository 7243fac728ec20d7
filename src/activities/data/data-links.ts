import { CoreCourse } from '@/services/course/course';
import type { CoreFollowedLink } from '@/services/delegates/link';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { ADDON_MOD_DATA_PAGE_NAME } from './data-service';

/** Opens an entry of a database: the one that is named, else the one at a place in the list. */
export async function openEntry({ id, params, siteId, show }: CoreFollowedLink): Promise<void> {
  const loading = await CoreLoadings.show();
  try {
    const { course, id: cmId } = await CoreCourse.getModuleBasicInfoByInstance(id('d')!, 'data', {
      siteId,
      readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
    });
    // Layouts lead to unsent entries, too: their ids are below 0.
    const entryId = Number.parseInt(params['rid'], 10) || 0;
    const place = entryId ? {} : { offset: id('page') ?? 0 };
    await show(`${ADDON_MOD_DATA_PAGE_NAME}/${course}/${cmId}/${entryId}`, {
      group: id('group'),
      ...place,
    });
  } finally {
    await loading.dismiss();
  }
}
