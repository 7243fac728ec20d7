import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import type { AddonModGlossaryEntry, AddonModGlossaryRecord } from './glossary.contract';
import { type AddonModGlossaryWrittenEntry, ENTRY, siteIdOf } from './glossary-sync';

/** An entry as somebody sees it: as the site has it, with what waits on this device. */
export interface AddonModGlossaryShownEntry extends Omit<AddonModGlossaryEntry, 'attachments'> {
  /** What names it in the paths of its screens. */
  slug: string;
  attachments: CoreFormFile[];
  /** There when the site doesn't have it yet, or not as it is now. */
  unsent?: CoreOfflineEntry<AddonModGlossaryWrittenEntry>;
}

/** The entries of a glossary: those that the site doesn't have yet, the newest one first, and all others. */
export async function getShownEntries(
  { id, entries }: AddonModGlossaryRecord,
  siteId: string,
): Promise<{ added: AddonModGlossaryShownEntry[]; others: AddonModGlossaryShownEntry[] }> {
  const unsent = await CoreOfflineSend.getEntries(ENTRY, siteId, String(id));
  const changes = new Map(unsent.map((entry) => [entry.id, entry]));
  const author = (await CoreSites.getSite(siteId)).getInfo()!;
  const added = unsent
    .filter((entry) => !siteIdOf(entry.id))
    .reverse()
    .map((entry) => ({
      ...textOf(entry),
      id: 0,
      glossaryid: id,
      userid: author.userid,
      userfullname: author.fullname,
      userpictureurl: author.userpictureurl,
      timecreated: Math.floor(entry.created / 1000),
      timemodified: 0,
      approved: true,
      tags: [],
      canedit: true,
    }));
  const others = entries.map((entry) => {
    const slug = String(entry.id);
    const change = changes.get(slug);

    return { ...entry, slug, ...(change && textOf(change)) };
  });

  return { added, others };
}

function textOf(unsent: CoreOfflineEntry<AddonModGlossaryWrittenEntry>) {
  const { concept, definition, aliases, categoryid } = unsent.data;

  return {
    slug: unsent.id,
    concept,
    definition,
    aliases,
    categoryid,
    attachments: unsent.files,
    unsent,
  };
}
