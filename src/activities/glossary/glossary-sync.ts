import { CoreActivitySync } from '@/services/course/activity-sync';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import { siteIdOf } from '@/services/sync/item-ids';
import { itemWork } from '@/services/sync/item-work';
import { writePlainText } from '@/ui/rich-text-editor/plain-text';
import { AddonModGlossary } from './glossary-service';
import type { AddonModGlossaryEntryText } from './glossary.contract';

/** What somebody has written into an entry. */
export interface AddonModGlossaryWrittenEntry extends AddonModGlossaryEntryText, SiteChangeBase {
  glossaryid: number;
  /** Whether the site has these files already. */
  hasSameFiles: boolean;
}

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
  list: {
    function: 'mod_glossary_get_glossary',
    name: 'entries',
    files: 'attachments',
    blank: ({ approval }) => ({ approved: !approval, tags: [] }),
  },
  add: 'mod_glossary_add_entry',
  update: 'mod_glossary_update_entry',
  idName: 'entryid',
  deletion: {
    name: 'mod_glossary_deletion',
    function: 'mod_glossary_delete_entry',
    idName: 'entryid',
  },
});

/** Sends entries, at once or when there is a connection again. */
export const AddonModGlossarySync = new CoreActivitySync(AddonModGlossary, [ENTRY]);
