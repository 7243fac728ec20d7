import { TestAccounts } from '@/testing/accounts';
import { TextDraft } from './text-draft';

it('hears what another tab has made of a text', async () => {
  const siteId = await new TestAccounts().signIn('https://school.example');
  const [first, second] = [1, 2].map(() => new TextDraft({ siteId, id: 'chat' }));
  await first.read();
  first.keep('Hello');
  expect(await second.read()).toBe('Hello');
  expect(await first.readAgain()).toBeUndefined();

  // It was sent there.
  second.keep('');
  expect(await first.readAgain()).toBe('');
  expect(await first.readAgain()).toBeUndefined();
});
