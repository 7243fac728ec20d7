import { CoreWSError } from '@/services/errors/errors';
import { TestAccounts } from '@/testing/accounts';
import { isAnythingUnsent } from './left-unsent';
import { CoreOfflineSend, type CoreOfflineWork } from './offline-send';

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
});
