import { CoreDb } from '@/services/db/db';
import { CoreWSError } from '@/services/errors/errors';
import { noteSignedOut } from '@/services/sites/stored-sites';
import { TestAccounts } from '@/testing/accounts';
import { findUnsent, isAnythingUnsent } from './left-unsent';
import { CoreOfflineSend } from './offline-send';
import { OfflineStore } from './offline-store';
import type { CoreOfflineWork } from './offline-work';

it('knows whether anything waits to be sent, also in another account, and not what was refused', async () => {
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  await accounts.signIn('https://college.example');
  const text: CoreOfflineWork<string> = {
    name: 'test_text',
    send: () => Promise.reject(new CoreWSError({ message: 'Not now.', errorcode: 'closed' })),
  };
  expect(await isAnythingUnsent()).toBe(false);

  await CoreOfflineSend.run(text, { siteId, id: '1', data: 'Crabs', canSend: false });
  expect(await isAnythingUnsent()).toBe(true);

  const [entry] = await CoreOfflineSend.getEntries(text, siteId);
  await expect(CoreOfflineSend.sendStored(text, siteId, entry)).rejects.toThrow('Not now.');
  expect(await isAnythingUnsent()).toBe(false);

  // Nobody can send the work of those who have signed out, so their databases stay closed.
  await CoreOfflineSend.run(text, { siteId, id: '2', data: 'Snails', canSend: false });
  await noteSignedOut(siteId, true);
  const open = vi.spyOn(CoreDb, 'site');
  expect(await isAnythingUnsent()).toBe(false);
  expect(open).not.toHaveBeenCalledWith(siteId);
});

it('names what an account would lose, and not what has arrived right before the app was closed', async () => {
  const siteId = await new TestAccounts().signIn('https://school.example');
  const text = { name: 'test_text', send: async () => {}, getItemId: () => 7 };
  await CoreOfflineSend.run(text, { siteId, id: '1', data: 'Crabs', canSend: false });
  expect(await findUnsent(siteId)).toEqual(['test_text 1']);

  vi.spyOn(OfflineStore.prototype, 'delete').mockResolvedValueOnce(false);
  const [entry] = await CoreOfflineSend.getEntries(text, siteId);
  await CoreOfflineSend.sendStored(text, siteId, entry);
  expect(await findUnsent(siteId)).toEqual([]);
});
