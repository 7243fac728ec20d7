import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { getOwnAuthor } from '@/services/sync/own-author';
import { newOf, withChanges } from '@/services/sync/with-unsent';
import type { AddonModGlossaryEntry, AddonModGlossaryRecord } from './glossary.contract';
import { type AddonModGlossaryWrittenEntry, ENTRY } from './glossary-sync';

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
  const author = await getOwnAuthor(siteId);
  const added = newOf(unsent).map((entry) => ({
    ...textOf(entry),
    ...author,
    id: 0,
    glossaryid: id,
    timecreated: Math.floor(entry.created / 1000),
    timemodified: 0,
    approved: true,
    tags: [],
    canedit: true,
  }));
  const others = withChanges(entries, unsent, (entry, change) => ({
    ...entry,
    slug: String(entry.id),
    ...(change && textOf(change)),
  }));

  return { added, others };
}

const textOf = (unsent: CoreOfflineEntry<AddonModGlossaryWrittenEntry>) => {
  const { concept, definition, aliases, categoryid } = unsent.data;
  const text = { concept, definition, aliases, categoryid };

  return { ...text, slug: unsent.id, attachments: unsent.files, unsent };
};
