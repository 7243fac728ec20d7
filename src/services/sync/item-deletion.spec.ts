import { CoreNetworkProvider } from '@/platform/network';
import { CoreWSError } from '@/services/errors/errors';
import type { SiteDone, SiteFunction } from '@/services/sites/protocol.contract';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import { deleteItem, deletionOf } from './item-deletion';
import { CoreOfflineSend, CoreOfflineSendProvider } from './offline-send';
import { OfflineStore } from './offline-store';
import type { CoreOfflineWork } from './offline-work';
import { CoreSyncBaseProvider } from './sync-base';

declare global {
  interface SiteFunctions {
    test_add_crab: SiteFunction<{ name: string }, { id: number }>;
    test_delete_crab: SiteFunction<{ crabid: number }, SiteDone>;
  }
}

const CRAB: CoreOfflineWork<string, number> = {
  name: 'test_crab',
  getItemId: (id) => id,
  send: async () => 7,
  deletion: { name: 'test_crab_deletion', function: 'test_delete_crab', idName: 'crabid' },
};

const SENT_CRAB: CoreOfflineWork<string, { id: number }> = {
  name: 'test_sent_crab',
  deletion: CRAB.deletion,
  getItemId: ({ id }) => id,
  send: ({ data: name, write }) => write('test_add_crab', { name }),
};

class Crabs extends CoreSyncBaseProvider {
  execute(siteId: string) {
    return this.syncAll(siteId, [SENT_CRAB], (group) => this.syncItem(group, siteId, [SENT_CRAB]));
  }
}

describe('The deletion of an item', () => {
  let accounts: TestAccounts;
  let siteId: string;

  beforeEach(async () => {
    accounts = new TestAccounts();
    siteId = await accounts.signIn('https://school.example', {
      functions: ['core_site_get_write_outcome'],
    });
  });

  const write = (id: string, canSend = false) =>
    CoreOfflineSend.run(CRAB, { siteId, id, data: 'Crab', canSend });
  const remove = (id: string) =>
    deleteItem(CRAB, { siteId, id }, (deletion, toSend) => CoreOfflineSend.run(deletion, toSend));

  it.each<[string, () => SiteDone]>([
    ['the site does it', () => ({ status: true })],
    [
      'somebody else was quicker',
      () => {
        throw new Refusal('invalidrecord');
      },
    ],
  ])('takes a change with it that waits when %s', async (_, answer) => {
    const asking = vi.fn(answer);
    accounts.sites.answers.test_delete_crab = asking;
    await write('new', true);
    // Still under its former id, from a form that has stayed open, or under that of the site.
    await CoreOfflineSend.run(CRAB, { siteId, id: 'new', data: 'Crabs', canSend: false });
    await write('7');
    expect(await remove('7')).toMatchObject({ state: 'sent' });
    expect(asking).toHaveBeenCalledWith({ crabid: 7 }, expect.anything());
    expect(await CoreOfflineSend.getEntries(CRAB, siteId)).toEqual([]);
  });

  it('is asked for again after the site hasn’t done it', async () => {
    const asking = vi.fn(() => ({ status: asking.mock.calls.length > 1 }));
    accounts.sites.answers.test_delete_crab = asking;
    await expect(remove('7')).rejects.toBeInstanceOf(CoreWSError);
    expect(await remove('7')).toMatchObject({ state: 'sent' });
  });

  it('only gives up what the site doesn’t have, unless it was sent meanwhile', async () => {
    const asking = vi.fn(() => ({ status: true }));
    accounts.sites.answers.test_delete_crab = asking;
    await write('new');
    await remove('new');
    expect(await CoreOfflineSend.getEntries(CRAB, siteId)).toEqual([]);
    expect(asking).not.toHaveBeenCalled();

    await write('another', true);
    await remove('another');
    expect(asking).toHaveBeenCalledWith({ crabid: 7 }, expect.anything());
    expect(await CoreOfflineSend.getEntries(deletionOf(CRAB), siteId)).toEqual([]);
  });

  it.each<[string, () => SiteDone, string[]]>([
    ['deletes it there, also in another run of the app', () => ({ status: true }), []],
    [
      'says so when the site keeps it',
      () => {
        throw new Refusal('nopermissions');
      },
      ['core.givenuptoolate'],
    ],
  ])('that the site had taken without an answer %s', async (_, answer, warnings) => {
    const asking = vi.fn(answer);
    Object.assign(accounts.sites.answers, {
      test_add_crab: () => Promise.reject(new Error('The answer gets lost')),
      test_delete_crab: asking,
    });
    await CoreOfflineSend.run(SENT_CRAB, { siteId, id: 'new', data: 'Crab' });
    const connection = vi.spyOn(CoreNetworkProvider.prototype, 'isOnline').mockReturnValue(false);
    await deleteItem(SENT_CRAB, { siteId, id: 'new' }, async () => undefined);
    expect(await CoreOfflineSend.getEntries(SENT_CRAB, siteId)).toEqual([]);

    connection.mockRestore();
    accounts.sites.answers.core_site_get_write_outcome = () => ({ done: true, answer: { id: 7 } });
    expect(await new Crabs('crabs').execute(siteId)).toMatchObject([{ result: { warnings } }]);
    expect(asking).toHaveBeenCalledWith({ crabid: 7 }, expect.anything());
    expect(await CoreOfflineSend.getWithdrawals([SENT_CRAB], siteId)).toEqual([]);
  });

  it.each([
    ['and changed since', true],
    ['as it was', false],
  ])('whose answer comes in this very moment deletes it there, %s', async (_, isChanged) => {
    const asking = vi.fn(() => ({ status: true }));
    Object.assign(accounts.sites.answers, {
      test_add_crab: () => ({ id: 7 }),
      test_delete_crab: asking,
    });
    const save = (data: string, canSend = true) =>
      CoreOfflineSend.run(SENT_CRAB, { siteId, id: 'new', data, canSend });
    const { discard } = CoreOfflineSendProvider.prototype;
    vi.spyOn(CoreOfflineSendProvider.prototype, 'discard').mockImplementationOnce(async function (
      this: CoreOfflineSendProvider,
      ...given
    ) {
      await save('Crab');
      if (isChanged) {
        await save('Crabs', false);
      }
      await discard.apply(this, given);
    });
    await deleteItem(SENT_CRAB, { siteId, id: 'new' }, (deletion, toSend) =>
      CoreOfflineSend.run(deletion, toSend),
    );
    expect(asking).toHaveBeenCalledWith({ crabid: 7 }, expect.anything());
    expect(await CoreOfflineSend.getEntries(SENT_CRAB, siteId)).toEqual([]);
  });

  it('that leaves in this very moment deletes it there, too', async () => {
    const [arriving, answering] = [0, 1].map(() => Promise.withResolvers<void>());
    const asking = vi.fn(() => ({ status: true }));
    Object.assign(accounts.sites.answers, {
      async test_add_crab() {
        arriving.resolve();
        await answering.promise;
        return { id: 7 };
      },
      test_delete_crab: asking,
      core_site_get_write_outcome: () => ({ done: true, answer: { id: 7 } }),
    });
    await CoreOfflineSend.run(SENT_CRAB, { siteId, id: 'new', data: 'Crab', canSend: false });
    const [entry] = await CoreOfflineSend.getEntries(SENT_CRAB, siteId);
    const { getSteps } = OfflineStore.prototype;
    let sending: Promise<unknown> | undefined;
    vi.spyOn(OfflineStore.prototype, 'getSteps').mockImplementationOnce(async function (
      this: OfflineStore<unknown>,
      given,
    ) {
      const steps = await getSteps.call(this, given);
      sending = CoreOfflineSend.sendStored(SENT_CRAB, siteId, entry).catch(() => undefined);
      await arriving.promise;
      return steps;
    });
    await CoreOfflineSend.discard(SENT_CRAB, siteId, 'new');
    answering.resolve();
    await sending;
    await vi.waitFor(() => expect(asking).toHaveBeenCalled());
  });
});
