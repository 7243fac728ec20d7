import { CoreCourse } from '@/services/course/course';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreFilepool } from '@/services/files/filepool';
import { CoreSites } from '@/services/sites/sites';
import type { CoreSiteSpaceUsage } from './settings-helper';

/** Files and texts, as those of the courses are counted. */
export async function measureStorage(siteId: string): Promise<CoreSiteSpaceUsage> {
  const site = await CoreSites.getSite(siteId);
  const [files, texts, cacheEntries] = await Promise.all([
    CoreFilepool.getSiteSize(siteId),
    site.measureAllCachedAnswers(),
    site.countCachedAnswers(),
  ]);

  return { spaceUsage: files + texts, cacheEntries };
}

/** Deletes, after asking, what can be fetched again. What belongs to unsent work lies elsewhere. */
export async function deleteStorage(siteName: string, siteId: string): Promise<CoreSiteSpaceUsage> {
  await CoreDomUtils.showDeleteConfirm('core.settings.deletesitestorage', { name: siteName });

  const loading = await CoreLoadings.show('core.deleting', true);
  try {
    const site = await CoreSites.getSite(siteId);
    await CoreFilepool.clearSite(siteId);
    await site.deleteCachedAnswers();
    await CoreCourse.clearAllCoursesStatus(siteId);
    return await measureStorage(siteId);
  } catch (error) {
    void CoreDomUtils.showErrorModalDefault(error, 'core.settings.errordeletesitestorage', true);
    throw error;
  } finally {
    await loading.dismiss();
  }
}
