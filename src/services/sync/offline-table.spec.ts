import { CoreDb } from '@/services/db/db';
import type { CoreDbState } from '@/services/db/messages';
import { TestAccounts } from '@/testing/accounts';
import { CoreOfflineSend } from './offline-send';
import type { CoreOfflineWork } from './offline-work';

it('shows what a former version of the app has sent, and sends it no more', async () => {
  const siteId = await new TestAccounts().signIn('https://school.example');
  const database = CoreDb.site(siteId);
  const moments = { created: Date.now(), saved: Date.now(), sent: Date.now() };
  const row = { kind: 'test_post', groupId: '3', files: '[]', version: 'a', isNew: 1, ...moments };
  await database.insertRecords('offline_sent', [
    { ...row, itemId: '7', id: 'new', data: '"Crabs"', answer: '{"id":7}' },
    { ...row, itemId: '8', id: 'old', data: '"Snails"', answer: '{"id":8}', sent: 1 },
  ]);
  const comeBack = () =>
    ['elsewhere', 'owned'].forEach((state) => CoreDb.state.next(state as CoreDbState));
  comeBack();

  const updateAnswers = vi.fn(async () => {});
  const send = vi.fn();
  const POST: CoreOfflineWork<string, { id: number }> = {
    ...{ name: 'test_post', send, updateAnswers },
    getItemId: ({ id }) => id,
  };
  const entries = await CoreOfflineSend.getEntries(POST, siteId, '3');
  expect(entries).toMatchObject([{ data: 'Crabs', isBeingSent: true }]);
  await CoreOfflineSend.sendStored(POST, siteId, entries[0]);
  expect(await CoreOfflineSend.getEntries(POST, siteId)).toEqual([]);
  expect(updateAnswers.mock.calls).toMatchObject([[{ id: 7, isNew: true, data: 'Crabs' }]]);
  expect(send).not.toHaveBeenCalled();

  // It may come back again, or a tab of it is still open.
  const later = { ...row, itemId: '9', id: 'later', data: '"Herons"', answer: '{"id":9}' };
  await database.insertRecord('offline_sent', later);
  comeBack();
  const [herons] = await CoreOfflineSend.getEntries(POST, siteId, '3');
  expect(herons).toMatchObject({ data: 'Herons', isBeingSent: true });
  expect(await database.countRecords('offline_sent')).toBe(0);
});
