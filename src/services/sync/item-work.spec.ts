import { CoreNetworkProvider } from '@/platform/network';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { SiteDone, SiteFunction } from '@/services/sites/protocol.contract';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import type { SiteChangeBase, SiteEditId } from './change-base.contract';
import { newItemId } from './item-ids';
import { deleteItem, deletionOf } from './item-deletion';
import { itemWork } from './item-work';
import { CoreOfflineSend } from './offline-send';
import { OfflineStore } from './offline-store';
import { getShownItems } from './shown-items';
import type { SiteActivityWithItems, SiteWrittenItem } from './written-item.contract';

interface Crab extends SiteWrittenItem {
  colour: string;
  isTame: boolean;
}

interface Pond extends SiteActivityWithItems {
  crabs: Crab[];
}

declare global {
  interface SiteFunctions {
    test_get_pond: SiteFunction<{ cmid: number }, Pond>;
    test_add_pond_crab: SiteFunction<{ colour: string } & SiteEditId, { crabid: number }>;
    test_update_pond_crab: SiteFunction<
      { colour: string; crabid: number } & SiteChangeBase,
      { crabid: number }
    >;
    test_delete_pond_crab: SiteFunction<{ crabid: number }, SiteDone>;
  }
}

const CRAB = itemWork({
  name: 'test_pond_crab',
  getTitle: ({ colour }: { colour: string } & SiteChangeBase) => colour,
  list: { function: 'test_get_pond', name: 'crabs', blank: ({ canadd }) => ({ isTame: canadd }) },
  add: 'test_add_pond_crab',
  update: 'test_update_pond_crab',
  idName: 'crabid',
  deletion: {
    name: 'test_pond_crab_deletion',
    function: 'test_delete_pond_crab',
    idName: 'crabid',
  },
});

describe('Items that come with their activity', () => {
  let accounts: TestAccounts;
  let siteId: string;
  const old = { id: 1, userid: 9, userfullname: 'Budi', timecreated: 1, timemodified: 1 };

  beforeEach(async () => {
    accounts = new TestAccounts();
    siteId = await accounts.signIn('https://school.example', {
      functions: ['core_site_get_write_outcome'],
    });
    Object.assign(accounts.sites.answers, {
      test_get_pond: ({ cmid }: { cmid: number }): Pond => ({
        ...{ id: cmid / 10, cmid, name: 'Pond', canadd: true },
        crabs: [{ ...old, colour: 'red', isTame: false, canedit: true }],
      }),
      test_add_pond_crab: () => ({ crabid: 7 }),
      test_update_pond_crab: ({ crabid }: { crabid: number }) => ({ crabid }),
      test_delete_pond_crab: () => ({ status: true }),
    });
    await read();
  });

  const read = async (readingStrategy?: CoreSitesReadingStrategy) =>
    (await CoreSites.getSite(siteId)).read('test_get_pond', { cmid: 30 }, { readingStrategy });
  const getColours = async () =>
    (await read(CoreSitesReadingStrategy.CACHE_FIRST)).crabs.map(({ colour }) => colour);
  const save = (id: string, colour: string, canSend = true, timemodified = 0) =>
    CoreOfflineSend.run(CRAB, {
      ...{ siteId, id, group: '3', canSend },
      data: { colour, timemodified, editid: 'a' },
    });

  it('show in what the site has told before, as soon as it has taken them', async () => {
    await save(newItemId(), 'blue');
    expect((await read(CoreSitesReadingStrategy.CACHE_FIRST)).crabs[0]).toMatchObject({
      ...{ id: 7, userid: 5, userfullname: 'Ani Wijaya', canedit: true },
      ...{ colour: 'blue', isTame: true },
    });
    await save('1', 'green');
    await save('7', 'white');
    expect(await getColours()).toEqual(['white', 'green']);

    await CoreOfflineSend.run(deletionOf(CRAB), { siteId, id: '1', group: '3', data: {} });
    expect(await getColours()).toEqual(['white']);
  });

  it('show as they were changed, though the clock of this device is slow', async () => {
    const later = Math.floor(Date.now() / 1000) + 600;
    const answer = accounts.sites.answers.test_get_pond!;
    accounts.sites.answers.test_get_pond = async (...asked) => {
      const pond = await answer(...asked);
      return { ...pond, crabs: pond.crabs.map((crab) => ({ ...crab, timemodified: later })) };
    };
    await read(CoreSitesReadingStrategy.SERVER_ONLY);
    await save('1', 'green', true, later);
    expect(await getColours()).toEqual(['green']);
  });

  it('stay on the site when somebody gives up a change that it has refused, since others have changed them', async () => {
    const [update, remove] = [vi.fn(), vi.fn()];
    update.mockRejectedValue(new Refusal('changedmeanwhile'));
    Object.assign(accounts.sites.answers, {
      core_site_get_write_outcome: () => ({ done: true, answer: { crabid: 7 } }),
      test_add_pond_crab: () => Promise.reject(new Error('lost')),
      test_update_pond_crab: update,
      test_delete_pond_crab: remove,
    });
    const id = newItemId();
    await save(id, 'blue');
    await expect(save(id, 'white')).rejects.toThrow('Refused');
    expect(update.mock.lastCall![0]).toMatchObject({ crabid: 7, timemodified: 0, editid: 'a' });

    await CoreOfflineSend.discard(CRAB, siteId, id);
    expect(await CoreOfflineSend.getGivenUp(CRAB, siteId)).toEqual([]);
    expect(remove).not.toHaveBeenCalled();

    // Whoever deletes the item means the site's one, too.
    await save(id, 'blue');
    await expect(save(id, 'white')).rejects.toThrow('Refused');
    await deleteItem(CRAB, { siteId, id }, vi.fn());
    await vi.waitFor(() => expect(remove).toHaveBeenCalled());
  });

  it('are changed after a refusal, not added once more, though a full device keeps only an older version', async () => {
    const add = vi.fn(() => Promise.reject(new Error('lost')));
    const update = vi.fn().mockRejectedValueOnce(new Refusal('changedmeanwhile'));
    Object.assign(accounts.sites.answers, {
      core_site_get_write_outcome: () => ({ done: true, answer: { crabid: 7 } }),
      test_add_pond_crab: add,
      test_update_pond_crab: update.mockResolvedValue({ crabid: 7 }),
    });
    const id = newItemId();
    await save(id, 'blue', false);
    const store = vi.spyOn(OfflineStore.prototype, 'put');
    store.mockRejectedValue(new Error('No room'));
    await expect(save(id, 'white')).rejects.toThrow('No room');
    add.mockClear();
    await expect(save(id, 'green')).rejects.toThrow('Refused');
    expect(await CoreOfflineSend.findRefused(CRAB, siteId, id)).toBe('7');
    expect(await save(id, 'green', true, 5)).toMatchObject({ state: 'sent' });
    expect(add).not.toHaveBeenCalled();
    store.mockRestore();
  });

  it('show once, also when the answer to a new one comes while somebody reads', async () => {
    const answer = accounts.sites.answers.test_get_pond!;
    const added = { ...old, id: 7, userid: 5, timecreated: Math.floor(Date.now() / 1000) };
    Object.assign(accounts.sites.answers, {
      test_add_pond_crab: () => Promise.reject(new Error('lost')),
      core_site_get_write_outcome: () => ({ done: true, answer: { crabid: 7 } }),
    });
    await save(newItemId(), 'blue');
    const [entry] = await CoreOfflineSend.getEntries(CRAB, siteId);
    const pond = await answer({ cmid: 30 }, { url: '' });
    const crabs = [{ ...pond.crabs[0], ...added, colour: 'blue' }];

    const { addOtherAnswers } = OfflineStore.prototype;
    let sending: Promise<unknown> | undefined;
    const reading = vi.spyOn(OfflineStore.prototype, 'addOtherAnswers');
    reading.mockImplementation(async function (this: OfflineStore<unknown>, entries) {
      if (entries.length) {
        await (sending ??= CoreOfflineSend.sendStored(CRAB, siteId, entry));
      }
      return addOtherAnswers.call(this, entries);
    });
    const shown = await getShownItems<Crab>({ ...pond, crabs } as Pond, CRAB, siteId);
    reading.mockRestore();
    expect(shown.added).toHaveLength(1);
    expect(shown.others).toMatchObject([{ isTwin: true }]);
  });

  it('show once while the answer to a new one is lost, and not at all when it is given up', async () => {
    const answer = accounts.sites.answers.test_get_pond!;
    const timecreated = Math.floor(Date.now() / 1000);
    Object.assign(accounts.sites.answers, {
      test_add_pond_crab: () => Promise.reject(new Error('lost')),
      test_get_pond: async (...asked: Parameters<typeof answer>) => {
        const { crabs, ...pond } = await answer(...asked);
        const added = { ...crabs[0], id: 7, userid: 5, colour: 'blue', timecreated };
        return { ...pond, crabs: [added, ...crabs] };
      },
    });
    const getShown = async () => {
      const pond = await read(CoreSitesReadingStrategy.SERVER_ONLY);
      const { added, others } = await getShownItems<Crab>(pond, CRAB, siteId);
      return [...added, ...others.filter(({ isTwin }) => !isTwin)].map(({ colour }) => colour);
    };
    const id = newItemId();
    await save(id, 'blue');
    expect(await getShown()).toEqual(['blue', 'red']);
    await save(id, 'white', false);
    expect(await getShown()).toEqual(['white', 'red']);

    vi.spyOn(CoreNetworkProvider.prototype, 'isOnline').mockReturnValue(false);
    await CoreOfflineSend.discard(CRAB, siteId, id);
    expect(await getShown()).toEqual(['red']);
  });

  it('show with what waits for them', async () => {
    await save(newItemId(), 'blue', false);
    await save('1', 'green', false);
    const { added, others } = await getShownItems<Crab>(await read(), CRAB, siteId);
    expect(added).toMatchObject([{ colour: 'blue', isTame: true, userid: 5 }]);
    expect(others).toMatchObject([{ colour: 'green', isTame: false, onSite: { colour: 'red' } }]);
  });
});
