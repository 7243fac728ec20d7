import { AddonModDataSync, APPROVAL, ENTRY } from './data-sync';
import type { AddonModDataRecord } from './data.contract';
import { titleOf } from './search/find';
import type { AddonModDataShownEntry } from './shown-entry';

/** What the shared ways to delete an item have to know of an entry. */
export const toDelete = (
  { id, contents, deletion }: AddonModDataShownEntry,
  { id: instance, fields }: AddonModDataRecord,
) => ({
  sync: AddonModDataSync,
  work: ENTRY,
  instance,
  id: String(id),
  title: titleOf(contents, fields),
  deletion,
});

/** Deletes an entry, or says what a teacher thinks of it. */
export async function actOn(
  entry: AddonModDataShownEntry,
  action: 'delete' | 'approve' | 'disapprove',
  database: AddonModDataRecord,
): Promise<void> {
  const { id, instance, title } = toDelete(entry, database);
  if (action === 'delete') {
    await AddonModDataSync.delete(ENTRY, { id, instance, title });
  } else {
    const data = { entryId: entry.id, title, approve: action === 'approve' };
    await AddonModDataSync.save(APPROVAL, { id, instance, data });
  }
}
