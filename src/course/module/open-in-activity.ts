import { CoreCourse } from '@/services/course/course';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';

/** What a link leads to: an activity by the id of its module, or by its own. */
type Wanted = { cmId: number } | { modName: string; instance: number };

/**
 * Finds an activity while people wait, and opens something of it, at or below the `path` of its screen. For links, which name
 * an activity without its course.
 */
export async function openInActivity(
  siteId: string,
  wanted: Wanted,
  open: (place: { path: string; cmId: number; courseId: number }) => Promise<unknown>,
  failureText = 'core.course.errorgetmodule',
): Promise<void> {
  const options = { siteId, readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST };
  const find = async () => {
    const { id, course, modname } = await ('cmId' in wanted
      ? CoreCourse.getModuleBasicInfo(wanted.cmId, options)
      : CoreCourse.getModuleBasicInfoByInstance(wanted.instance, wanted.modName, options));
    await open({ path: `mod_${modname}/${course}/${id}`, cmId: id, courseId: course });
  };
  await CoreDomUtils.showOperationModals('core.loading', true, find, failureText);
}
