import { CoreActivitySync } from '@/services/course/activity-sync';
import type { SiteParams } from '@/services/sites/protocol.contract';
import type { CoreOfflineWork } from '@/services/sync/offline-send';
import { AddonModGlossary } from './glossary-service';

/** An entry that somebody adds. */
export type AddonModGlossaryNewEntry = Omit<
  SiteParams<'mod_glossary_add_entry'>,
  'attachmentsid'
> & {
  /** When its form was opened, in milliseconds: with the glossary, it tells entries apart that aren't sent yet. */
  timecreated: number;
};

export const newEntryId = ({
  glossaryid,
  timecreated,
}: Pick<AddonModGlossaryNewEntry, 'glossaryid' | 'timecreated'>) => `${glossaryid} ${timecreated}`;

export const NEW_ENTRY: CoreOfflineWork<AddonModGlossaryNewEntry, { entryid: number }> = {
  name: 'mod_glossary_entry',
  getTitle: ({ concept }) => concept,
  getItemId: ({ entryid }) => entryid,
  send: ({ data: { timecreated: _, ...data }, write, uploadFiles }) =>
    write('mod_glossary_add_entry', async () => ({ ...data, attachmentsid: await uploadFiles() }), {
      change: ({ entryid }, { glossaryid: _, ...params }) => ({
        function: 'mod_glossary_update_entry',
        params: { ...params, entryid },
      }),
    }),
};

/** The change of an entry that the site has. It needs a connection, so it is never stored. */
export const ENTRY_CHANGE: CoreOfflineWork<
  Omit<SiteParams<'mod_glossary_update_entry'>, 'attachmentsid'> & { hasNewFiles: boolean }
> = {
  name: 'mod_glossary_entry_change',
  send: ({ data: { hasNewFiles, ...data }, write, uploadFiles }) =>
    write('mod_glossary_update_entry', async () => ({
      ...data,
      ...(hasNewFiles && { attachmentsid: await uploadFiles() }),
    })),
};

/** Sends entries, at once or when there is a connection again. */
export const AddonModGlossarySync = new CoreActivitySync(AddonModGlossary, [NEW_ENTRY]);
