import { openInActivity } from '@/course/module/open-in-activity';
import { CoreCourse } from '@/services/course/course';
import type { CoreFollowedLink } from '@/services/delegates/link';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { ADDON_MOD_GLOSSARY_PAGE_NAME, AddonModGlossary } from './glossary-service';

/** Opens an entry, such as one whose term stands in another text. */
export async function openEntry(
  entryId: number,
  { siteId, show }: CoreFollowedLink,
): Promise<void> {
  const open = async () => {
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST };
    const { entry } = await AddonModGlossary.getEntry(entryId, options);
    const { id, course } = await CoreCourse.getModuleBasicInfoByInstance(
      entry.glossaryid,
      'glossary',
      options,
    );
    await show(`${ADDON_MOD_GLOSSARY_PAGE_NAME}/entry/${entryId}`, { courseId: course, cmId: id });
  };
  const failureText = 'addon.mod_glossary.errorloadingentry';
  await CoreDomUtils.showOperationModals('core.loading', true, open, failureText);
}

/** Opens the form for a new entry. */
export const openNewEntry = ({ id, siteId, show }: CoreFollowedLink): Promise<void> =>
  openInActivity(
    siteId,
    { cmId: id('cmid')! },
    ({ path }) => show(`${path}/entry/new`),
    'addon.mod_glossary.errorloadingglossary',
  );
