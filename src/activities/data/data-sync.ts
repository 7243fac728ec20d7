import { CoreActivitySync } from '@/services/course/activity-sync';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { requireDone } from '@/services/sites/failures';
import { siteIdOf } from '@/services/sync/item-ids';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { AddonModData } from './data-service';
import type { AddonModDataRecord, AddonModDataWrittenContent } from './data.contract';
import { putEntry, updateEntry } from './entry-answers';
import { type AddonModDataWrittenEntry, filesOfField } from './written-entry';

/** A new entry, or a change of one that the site has: that one waits under the entry's own id. */
export const ENTRY: CoreOfflineWork<AddonModDataWrittenEntry, { entryid: number }> = {
  name: 'mod_data_entry',
  updateAnswers: putEntry,
  getTitle: ({ title }) => title,
  getText: ({ text }) => text,
  async canSave({ id }, cmId, options) {
    const entryId = siteIdOf(id);

    return entryId
      ? (await AddonModData.getEntry(cmId, entryId, options)).entry.canedit
      : canAddEntry(await AddonModData.getDatabase(cmId, options));
  },
  getItemId: ({ entryid }) => entryid,
  deletion: {
    name: 'mod_data_deletion',
    function: 'mod_data_delete_entry',
    idName: 'entryid',
    updateAnswers: (deleted) => updateEntry(deleted, () => undefined),
  },
  send({ site, id, data, files, write }) {
    const { databaseId: databaseid, groupId: groupid, timemodified, editid } = data;
    const getContents = () => uploadContents(data, files, site.id);
    const entryid = Number(id);
    if (entryid > 0) {
      return write('mod_data_update_entry', async () => ({
        entryid,
        timemodified,
        editid,
        contents: await getContents(),
      }));
    }

    return write(
      'mod_data_add_entry',
      async () => ({ databaseid, groupid, editid, contents: await getContents() }),
      {
        change: (former, { contents }) => ({
          function: 'mod_data_update_entry',
          params: { entryid: former.entryid, timemodified, editid, contents },
        }),
      },
    );
  },
};

/** What a teacher says of an entry. It waits under the entry's id. */
export const APPROVAL: CoreOfflineWork<{ entryId: number; title: string; approve: boolean }> = {
  name: 'mod_data_approval',
  updateAnswers: ({ data: { approve: approved }, ...sent }) =>
    updateEntry(sent, (former) => former && { ...former, approved }),
  getTitle: ({ title }) => title,
  getItemId: (_, id) => id,
  async send({ data: { entryId: entryid, approve }, write }) {
    requireDone(await write('mod_data_approve_entry', { entryid, approve }));
  },
};

export const canAddEntry = ({ timeavailable, addgroups }: AddonModDataRecord): boolean =>
  timeavailable && addgroups.length > 0;

/** Names a new entry until the site has it. */
export const newEntryId = (): string => String(-Date.now());

/** Sends what people do in databases, at once or when there is a connection again. */
export const AddonModDataSync = new CoreActivitySync(AddonModData, [ENTRY, APPROVAL]);

/** Each field's files get a draft area of their own. */
function uploadContents(
  { values, fileFields, changedFiles }: AddonModDataWrittenEntry,
  files: CoreFormFile[],
  siteId: string,
): Promise<AddonModDataWrittenContent[]> {
  const upload = async (fieldId: number) => {
    const own = filesOfField(fieldId, fileFields, files);

    return own.length ? CoreFileUploader.uploadOrReuploadFiles(own, '', '', siteId) : 0;
  };

  return Promise.all(
    Object.entries(values).map(async ([id, value]) => {
      const fieldid = Number(id);

      return changedFiles.includes(fieldid)
        ? { fieldid, value, draftid: await upload(fieldid) }
        : { fieldid, value };
    }),
  );
}
