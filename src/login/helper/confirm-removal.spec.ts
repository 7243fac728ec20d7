import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { TestAccounts } from '@/testing/accounts';
import { CoreEditorDrafts } from '@/ui/rich-text-editor/drafts';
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
  await CoreOfflineSend.run({ ...text, name: 'test_look', isNoLoss: true }, { ...toSend, id: '1' });
  expect(await readQuestion()).toBe(question);
  // The page may have ended before it could forget the draft of this.
  CoreEditorDrafts.save({ siteId, id: 'test_text new 6' }, '{"id":"1"}', '');
  await CoreOfflineSend.run(text, { ...toSend, id: '1' });
  // What somebody is making of it is the same thing; a new one is another.
  CoreEditorDrafts.save({ siteId, id: 'test_text 1' }, 'Crabs and eels', '');
  CoreEditorDrafts.save({ siteId, id: 'test_text new 7' }, 'A heron', '');
  // A killed browser brings back what its page had left behind of it.
  const [entry] = await CoreOfflineSend.getEntries(text, siteId);
  localStorage.setItem(`offline_send ${siteId} test_text some-page`, JSON.stringify(entry));
  expect(await readQuestion()).toMatch(/^.+: 2$/s);
  expect(question).not.toMatch(/: 1$/);
});
