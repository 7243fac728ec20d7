import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import type { AddonModGlossaryEntry } from './glossary.contract';
import { type AddonModGlossaryNewEntry, NEW_ENTRY } from './glossary-sync';

/** An entry as screens show it, be it on the site or not yet. */
export interface AddonModGlossaryShownEntry extends Omit<AddonModGlossaryEntry, 'attachments'> {
  attachments: CoreFormFile[];
  /** There when the site doesn't have it yet. */
  unsent?: CoreOfflineEntry<AddonModGlossaryNewEntry>;
}

/** What names an entry in the paths of its screens. */
export const slugOf = ({ id, unsent }: AddonModGlossaryShownEntry): string =>
  unsent ? `new-${unsent.data.timecreated}` : String(id);

/** The entries that the person has added and the site doesn't have yet; the newest one comes first. */
export async function getUnsentEntries(
  glossaryId: number,
  siteId: string,
): Promise<AddonModGlossaryShownEntry[]> {
  const unsent = await CoreOfflineSend.getEntries(NEW_ENTRY, siteId, String(glossaryId));
  const { userid, fullname, userpictureurl } = (await CoreSites.getSite(siteId)).getInfo()!;

  return unsent.reverse().map((entry) => ({
    ...entry.data,
    id: -entry.data.timecreated,
    userid,
    userfullname: fullname,
    userpictureurl,
    timecreated: 0,
    timemodified: 0,
    approved: true,
    attachments: entry.files,
    tags: [],
    canedit: true,
    unsent: entry,
  }));
}
