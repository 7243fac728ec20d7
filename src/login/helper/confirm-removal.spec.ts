import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { TestAccounts } from '@/testing/accounts';
import { confirmRemoval } from './confirm-removal';

it('names whose account would go, as they write it, and tells what would be lost', async () => {
  const fullname = 'Ani & "Bu" <ani@school.example>';
  const siteId = await new TestAccounts().signIn('https://school.example', { fullname });
  const ask = vi.spyOn(CoreDomUtils, 'showConfirm').mockResolvedValue(undefined);
  vi.spyOn(Translate, 'instant').mockImplementation(
    (key, params = {}) => `${key}: ${Object.values(params).join(' ')}`,
  );
  const readQuestion = async () => {
    await confirmRemoval(siteId);
    const [message] = ask.mock.lastCall!;
    return new DOMParser().parseFromString(message, 'text/html').body.textContent;
  };
  const question = await readQuestion();
  expect(question).toContain(fullname);

  const text = { name: 'test_text', send: () => Promise.resolve() };
  const toSend = { siteId, data: 'Crabs', canSend: false };
  await CoreOfflineSend.run(text, { ...toSend, id: '1', group: '7' });
  // Nobody misses that they have looked at something.
  await CoreOfflineSend.run(text, { ...toSend, id: '2' });
  expect(await readQuestion()).toMatch(/^.+: 1$/s);
  expect(question).not.toMatch(/: 1$/);
});
