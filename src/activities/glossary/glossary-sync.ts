import { CoreActivitySync } from '@/services/course/activity-sync';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import { siteIdOf } from '@/services/sync/item-ids';
import { itemWork } from '@/services/sync/item-work';
import type { CoreSentItem } from '@/services/sync/offline-send';
import type { CoreWritten } from '@/services/sync/offline-store';
import { getOwnAuthor } from '@/services/sync/own-author';
import { updateOne } from '@/services/sync/update-one';
import { withItem } from '@/services/sync/with-item';
import { writePlainText } from '@/ui/rich-text-editor/plain-text';
import { AddonModGlossary } from './glossary-service';
import type { AddonModGlossaryEntry, AddonModGlossaryEntryText } from './glossary.contract';

/** What somebody has written into an entry. */
export interface AddonModGlossaryWrittenEntry extends AddonModGlossaryEntryText, SiteChangeBase {
  glossaryid: number;
  /** Whether the site has these files already. */
  hasSameFiles: boolean;
}

/** What somebody has written, as entries have it. */
export const textOf = ({ data, files }: CoreWritten<AddonModGlossaryWrittenEntry>) => {
  const { concept, definition, aliases, categoryid } = data;

  return { concept, definition, aliases, categoryid, attachments: files };
};

const updateEntry = (
  { site, id, group }: CoreSentItem,
  update: (former?: AddonModGlossaryEntry) => AddonModGlossaryEntry | undefined,
) =>
  updateOne(site, 'mod_glossary_get_glossary', group, (glossary) => ({
    ...glossary,
    entries: withItem(glossary.entries, id, update),
  }));

/** A new entry, or a change of one that the site has. */
export const ENTRY = itemWork({
  name: 'mod_glossary_entry',
  getTitle: ({ concept }: AddonModGlossaryWrittenEntry) => concept,
  getText: ({ definition, aliases }) => definition + writePlainText(aliases.join(', ')),
  async canSave({ id }, cmId, options) {
    const { canadd, entries } = await AddonModGlossary.getGlossary(cmId, options);
    const entryId = siteIdOf(id);

    return entryId ? entries.some((entry) => entry.id === entryId && entry.canedit) : canadd;
  },
  async updateAnswers({ site, ...sent }) {
    const { id, data, isNew, time } = sent;
    const text = { ...textOf(sent), attachments: sent.files };
    const author = await getOwnAuthor(site.id);
    const times = { timecreated: time, timemodified: time };
    const blank = { id, glossaryid: data.glossaryid, approved: true, canedit: true, tags: [] };
    await updateEntry({ site, ...sent }, (former) =>
      former || !isNew
        ? former && { ...former, ...text }
        : { ...blank, ...author, ...times, ...text },
    );
  },
  add: 'mod_glossary_add_entry',
  update: 'mod_glossary_update_entry',
  idName: 'entryid',
  deletion: {
    name: 'mod_glossary_deletion',
    function: 'mod_glossary_delete_entry',
    idName: 'entryid',
    updateAnswers: (deleted) => updateEntry(deleted, () => undefined),
  },
});

/** Sends entries, at once or when there is a connection again. */
export const AddonModGlossarySync = new CoreActivitySync(AddonModGlossary, [ENTRY]);
