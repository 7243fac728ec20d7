import { CoreActivitySync } from '@/services/course/activity-sync';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import { siteIdOf } from '@/services/sync/item-ids';
import type { CoreOfflineWork } from '@/services/sync/offline-send';
import { writePlainText } from '@/ui/rich-text-editor/plain-text';
import { AddonModGlossary } from './glossary-service';
import type { AddonModGlossaryEntryText } from './glossary.contract';

/** What somebody has written into an entry. */
export interface AddonModGlossaryWrittenEntry extends AddonModGlossaryEntryText, SiteChangeBase {
  glossaryid: number;
  /** Whether the site has these files already. */
  hasSameFiles: boolean;
}

/** A new entry, or a change of one that the site has: that one waits under the entry's own id. */
export const ENTRY: CoreOfflineWork<AddonModGlossaryWrittenEntry, { entryid: number }> = {
  name: 'mod_glossary_entry',
  getTitle: ({ concept }) => concept,
  getText: ({ definition, aliases }) => definition + writePlainText(aliases.join(', ')),
  getItemId: ({ entryid }) => entryid,
  send({ id, data, write, uploadFiles }) {
    const { glossaryid, hasSameFiles, timemodified, editid, ...text } = data;
    const entryid = siteIdOf(id);
    if (entryid) {
      return write('mod_glossary_update_entry', async () => ({
        ...text,
        entryid,
        timemodified,
        editid,
        ...(!hasSameFiles && { attachmentsid: await uploadFiles() }),
      }));
    }

    return write(
      'mod_glossary_add_entry',
      async () => ({ ...text, glossaryid, attachmentsid: await uploadFiles() }),
      {
        change: (former, { glossaryid: _, ...params }) => ({
          function: 'mod_glossary_update_entry',
          params: { ...params, entryid: former.entryid },
        }),
      },
    );
  },
};

/** Where people read an entry. */
export const entryPath = (id: string): string => `entry/${id}`;

/** Sends entries, at once or when there is a connection again. */
export const AddonModGlossarySync = new CoreActivitySync(AddonModGlossary, [ENTRY]);
