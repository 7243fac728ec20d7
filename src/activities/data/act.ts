import { AddonModDataSync, APPROVAL, ENTRY } from './data-sync';
import type { AddonModDataRecord } from './data.contract';
import { titleOf } from './search/find';
import type { AddonModDataShownEntry } from './shown-entry';

/** How an entry is named in what is sent for it. */
export const nameEntry = (
  { id, contents }: AddonModDataShownEntry,
  { id: instance, fields }: AddonModDataRecord,
) => ({ id: String(id), instance, title: titleOf(contents, fields) });

/** Deletes an entry, or says what a teacher thinks of it. */
export async function actOn(
  entry: AddonModDataShownEntry,
  action: 'delete' | 'approve' | 'disapprove',
  database: AddonModDataRecord,
): Promise<void> {
  const { title, ...place } = nameEntry(entry, database);
  if (action === 'delete') {
    await AddonModDataSync.delete(ENTRY, { ...place, title });
  } else {
    const data = { entryId: entry.id, title, approve: action === 'approve' };
    await AddonModDataSync.save(APPROVAL, { ...place, data });
  }
}
