import type { CoreFormFile } from '@/services/files/file-helper';
import type { CoreSentItem } from '@/services/sync/offline-send';
import { withItem } from '@/services/sync/with-item';
import { AddonModData } from './data-service';
import type { AddonModDataEntry, AddonModDataRecord, AddonModDataValue } from './data.contract';
import { fits } from './search/find';
import type { AddonModDataShownContent } from './shown-entry';

/** What somebody has filled in for an entry. */
export interface AddonModDataInput {
  groupId: number;
  /** By the ids of the fields. */
  values: Record<number, AddonModDataValue>;
  /** The field of each file. The files themselves are kept beside. */
  fileFields: number[];
}

/** What somebody has filled in, field by field. */
export const shownContents = (
  { values, fileFields }: AddonModDataInput,
  files: CoreFormFile[],
): AddonModDataShownContent[] =>
  Object.entries(values).map(([id, value]) => ({
    fieldid: Number(id),
    value,
    files: filesOfField(Number(id), fileFields, files),
  }));

/** The files of one field, of all those that are kept with an entry. */
export const filesOfField = <File>(fieldId: number, fileFields: number[], files: File[]): File[] =>
  files.filter((_, index) => fileFields[index] === fieldId);

/** Changes an entry wherever the site has told of it, and puts a new one into the lists to which it belongs. */
export async function updateEntry(
  { site, id, group }: CoreSentItem,
  update: (
    former: AddonModDataEntry | undefined,
    database: AddonModDataRecord,
  ) => AddonModDataEntry | undefined,
): Promise<void> {
  const databaseid = Number(group);
  const owner = { component: AddonModData.component };
  const databases = await site.getStoredAnswers('mod_data_get_data', owner);
  const database = databases.find((one) => one.id === databaseid);
  if (!database) {
    return;
  }
  await site.updateAnswers('mod_data_get_entries', { databaseid }, (list, params) => {
    const choice = { groupId: params.groupid, search: params.search };
    const entries = withItem(list.entries, id, (former) => {
      const now = update(former, database);
      const isHere = now && !params.page && fits(now, database.fields, choice);
      return former || isHere ? now : undefined;
    });
    const more = entries.length - list.entries.length;

    return entries === list.entries
      ? list
      : { ...list, entries, count: list.count + more, countall: list.countall + more };
  });
  await site.updateAnswers('mod_data_get_entry', { entryid: id }, (answer) => {
    const entry = update(answer.entry, database);

    return entry && { ...answer, entry };
  });
}
