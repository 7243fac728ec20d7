import type { CoreSentItem, CoreSentThing } from '@/services/sync/offline-work';
import { getOwnAuthor } from '@/services/sync/own-author';
import { updateOne } from '@/services/sync/update-one';
import { updatePages } from '@/services/sync/update-pages';
import { asWritten, withItem } from '@/services/sync/with-item';
import { AddonModData } from './data-service';
import type { AddonModDataEntry, AddonModDataRecord } from './data.contract';
import { fits, sortEntries } from './search/find';
import { type AddonModDataWrittenEntry, contentsOf, isApprovedAtOnce } from './written-entry';

/*
 * What people have just done, as the site will tell of it: these bring up to date what it has answered before.
 */

/** Puts a new entry into the lists to which it belongs, or changes one. */
export async function putEntry(sent: CoreSentThing<AddonModDataWrittenEntry>): Promise<void> {
  const { site, id, data, isNew, time } = sent;
  const { databaseId: databaseid, groupId: groupid } = data;
  const author = await getOwnAuthor(site.id);
  const known = isNew ? await AddonModData.getStoredEntries(databaseid, site.id) : [];
  if (isNew && !known.some((entry) => entry.id === id)) {
    const oneLess = (left: number) => Math.max(0, left - 1);
    await updateOne(site, 'mod_data_get_data', databaseid, (database) => ({
      ...database,
      entrieslefttoview: oneLess(database.entrieslefttoview),
      entrieslefttoadd: oneLess(database.entrieslefttoadd),
    }));
  }

  await updateEntry(sent, (former, database) => {
    const written = contentsOf(data, sent.files);
    // Those of other kinds aren't in the form.
    const others = former?.contents.filter(({ fieldid }) => !(fieldid in data.values)) ?? [];

    return asWritten(
      former,
      sent,
      { contents: [...others, ...written] },
      {
        ...{ id, databaseid, groupid, ...author, timecreated: time, timemodified: time },
        ...{ approved: isApprovedAtOnce(database), canedit: true },
        ...{ commentcount: 0, tags: [], contents: [] },
      },
    );
  });
}

/** Changes an entry wherever the site has told of it. A new one comes where people look for such. */
export async function updateEntry(
  { site, id, group }: CoreSentItem,
  update: (
    former: AddonModDataEntry | undefined,
    database: AddonModDataRecord,
  ) => AddonModDataEntry | undefined,
): Promise<void> {
  const databaseid = Number(group);
  const { component } = AddonModData;
  const databases = await site.getStoredAnswers('mod_data_get_data', { component });
  const database = databases.find((one) => one.id === databaseid);
  if (!database) {
    return;
  }
  const { fields } = database;
  await updatePages(
    site,
    'mod_data_get_entries',
    { databaseid },
    'entries',
    (list, { groupid: groupId, search, ...order }) => {
      const entries = withItem(list.entries, id, (former) => {
        const now = update(former, database);

        return former || (now && fits(now, fields, { groupId, search })) ? now : undefined;
      });
      const more = entries.length - list.entries.length;
      if (entries === list.entries) {
        return list;
      }

      return {
        entries: sortEntries(entries, fields, order),
        count: list.count + more,
        countall: list.countall + more,
      };
    },
  );
  await site.updateAnswers('mod_data_get_entry', { entryid: id }, (answer) => {
    const entry = update(answer.entry, database);

    return entry && { ...answer, entry };
  });
}
