import { AddonModDataSync, APPROVAL, ENTRY } from './data-sync';
import type { AddonModDataRecord } from './data.contract';
import { titleOf } from './search/find';
import type { AddonModDataShownEntry } from './shown-entry';

/** Deletes an entry, or says what a teacher thinks of it. */
export async function actOn(
  entry: AddonModDataShownEntry,
  action: 'delete' | 'approve' | 'disapprove',
  database: AddonModDataRecord,
): Promise<void> {
  const place = { id: String(entry.id), instance: database.id };
  const title = titleOf(entry.contents, database.fields);
  if (action === 'delete') {
    await AddonModDataSync.delete(ENTRY, { ...place, title });
  } else {
    const data = { entryId: entry.id, title, approve: action === 'approve' };
    await AddonModDataSync.save(APPROVAL, { ...place, data });
  }
}
