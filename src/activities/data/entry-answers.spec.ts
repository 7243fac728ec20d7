import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { TestAccounts } from '@/testing/accounts';
import { AddonModData, type AddonModDataChoice, NEWEST_FIRST } from './data-service';
import { AddonModDataSync, APPROVAL, ENTRY, newEntryId } from './data-sync';
import type { AddonModDataEntry, AddonModDataRecord } from './data.contract';
import { fits, sortEntries } from './search/find';

const { CACHE_FIRST, SERVER_FIRST } = CoreSitesReadingStrategy;
const NAME = { id: 1, type: 'text', name: 'Name', description: '', required: true };

describe('What was just done in a database, while the site can’t be asked', () => {
  let accounts: TestAccounts;

  const database = {
    ...{ id: 7, cmid: 130, fields: [NAME], approval: true, canapprove: false },
    ...{ entrieslefttoview: 0, entrieslefttoadd: 2 },
  } as AddonModDataRecord;
  /** "Entry 101" to "Entry 130", of Made. The even ones belong to group 2. */
  const entries = Array.from({ length: 30 }, (_, index) => 101 + index).map(
    (id): AddonModDataEntry => ({
      ...{ id, databaseid: 7, groupid: id % 2 ? 1 : 2, userid: 9, userfullname: 'Made' },
      ...{ timecreated: id, timemodified: id, approved: true, canedit: true },
      ...{ commentcount: 0, tags: [] },
      contents: [
        { fieldid: 1, value: `Entry ${id}`, files: [] },
        { fieldid: 2, value: 'Of a kind that the app doesn’t know', files: [] },
      ],
    }),
  );
  const choices: AddonModDataChoice[] = [
    { ...NEWEST_FIRST, groupId: 0 },
    { sort: NAME.id, order: 'ASC', groupId: 0 },
    { ...NEWEST_FIRST, groupId: 2 },
    { ...NEWEST_FIRST, groupId: 0, search: { text: 'crab', author: '', fields: {} } },
  ];

  beforeEach(async () => {
    accounts = new TestAccounts();
    await accounts.signIn('https://school.example');
    const { answers } = accounts.sites;
    answers.mod_data_get_data = () => database;
    answers.mod_data_get_entry = ({ entryid }) => ({
      entry: entries.find(({ id }) => id === entryid)!,
    });
    answers.mod_data_get_entries = ({ groupid: groupId, search, page, perpage, ...order }) => {
      const found = entries.filter((entry) => fits(entry, [NAME], { groupId, search }));
      const all = sortEntries(found, [NAME], order);

      return {
        entries: all.slice(page * perpage, (page + 1) * perpage),
        count: found.length,
        countall: entries.length,
      };
    };
    await AddonModData.getDatabase(130);
    await AddonModData.getEntry(130, 102);
    await readLists(SERVER_FIRST);
    delete answers.mod_data_get_entries;
    delete answers.mod_data_get_data;
    delete answers.mod_data_get_entry;
  });

  /** What stands on the pages of each list, with how many there are. */
  const readLists = (readingStrategy: CoreSitesReadingStrategy = CACHE_FIRST) =>
    Promise.all(
      choices.map(async (choice) => {
        const read = (page: number) =>
          AddonModData.getEntries(database, choice, page, { readingStrategy });
        const pages = [await read(0), await read(1)];

        return {
          count: pages[1].count,
          names: pages.map((page) => page.entries.map(({ contents }) => contents.at(-1)!.value)),
          entries: pages.flatMap((page) => page.entries),
        };
      }),
    );

  const save = (id: string, name: string) =>
    AddonModDataSync.send(ENTRY, {
      ...{ id, instance: 7 },
      data: {
        ...{ databaseId: 7, groupId: 1, values: { 1: name }, fileFields: [], changedFiles: [] },
        ...{ title: name, text: name, timemodified: 0, editid: 'edit' },
      },
    });

  it('puts a new entry into each list, where it belongs, and counts it once', async () => {
    accounts.sites.answers.mod_data_add_entry = () => ({ entryid: 140 });
    await save(newEntryId(), 'A crab');
    const [newest, byName, otherGroup, found] = await readLists();
    expect(newest.entries[0]).toMatchObject({ id: 140, approved: false, userid: 5 });
    expect(newest.names.map((names) => [names.length, names[0]])).toEqual([
      [25, 'A crab'],
      [6, 'Of a kind that the app doesn’t know'],
    ]);
    expect(newest.count).toBe(31);
    expect(byName.entries.map(({ id }) => id).slice(0, 2)).toEqual([140, 101]);
    expect(otherGroup.count).toBe(15);
    expect(found.entries.map(({ id }) => id)).toEqual([140]);
    expect(await AddonModData.getDatabase(130, { readingStrategy: CACHE_FIRST })).toMatchObject({
      ...{ entrieslefttoview: 0, entrieslefttoadd: 1 },
    });
  });

  it('changes an entry of somebody else everywhere, whose author and other fields stay', async () => {
    accounts.sites.answers.mod_data_update_entry = () => ({ entryid: 102 });
    accounts.sites.answers.mod_data_approve_entry = () => ({ status: true });
    await save('102', 'Zebra');
    const data = { entryId: 102, title: 'Zebra', approve: false };
    await AddonModDataSync.send(APPROVAL, { id: '102', instance: 7, data });
    const { entry } = await AddonModData.getEntry(130, 102, { readingStrategy: CACHE_FIRST });
    expect(entry).toMatchObject({ userfullname: 'Made', approved: false });
    expect(entry.contents.map(({ value }) => value)).toEqual([
      'Of a kind that the app doesn’t know',
      'Zebra',
    ]);
    const [newest, byName, inGroup] = await readLists();
    expect(byName.entries.at(-1)).toEqual(entry);
    expect(newest.entries).toContainEqual(entry);
    expect(inGroup.entries).toContainEqual(entry);
    expect(newest.count).toBe(30);
  });

  it('takes a deleted entry out of all lists, and moves the others up', async () => {
    accounts.sites.answers.mod_data_delete_entry = () => ({ status: true });
    const [deletion] = AddonModDataSync.works.filter(({ name }) => name === 'mod_data_deletion');
    await AddonModDataSync.send(deletion, { id: '130', instance: 7, data: {} });
    const [newest, , inGroup] = await readLists();
    expect(newest.names.map((names) => names.length)).toEqual([25, 4]);
    expect([newest.count, inGroup.count]).toEqual([29, 14]);
    expect([...newest.entries, ...inGroup.entries].some(({ id }) => id === 130)).toBe(false);
  });
});
