import {
  createEnvironmentInjector,
  EnvironmentInjector,
  runInInjectionContext,
} from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { TestAccounts } from '@/testing/accounts';
import { CommentWriting } from './writing';

type Send = ConstructorParameters<typeof CommentWriting>[0];

let page: EnvironmentInjector;
const waiting = { id: 'first', content: 'Crabs', lastmodified: 1, problem: null };

async function openBox(send: Send): Promise<CommentWriting> {
  await new TestAccounts().signIn('https://school.example');
  page = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
  const writing = runInInjectionContext(page, () => new CommentWriting(send));
  await writing.open(['course', 2, 'local_tryout', 3, 'picture']);

  return writing;
}

afterEach(() => page.destroy());

it('sends a changed comment as it stands in the box, also after the site has refused it', async () => {
  const refuse = vi.fn<Send>(async () => undefined);
  const writing = await openBox(refuse);
  writing.setWaiting(waiting);
  writing.text = 'Crabs and eels';
  const sending = writing.send();
  writing.text = 'And a heron';
  await sending;
  writing.setWaiting({ ...waiting, content: 'Crabs and eels', problem: 'Not now.' });
  await writing.send();

  expect(refuse.mock.calls).toEqual([
    ['first', 'Crabs and eels'],
    ['first', 'Crabs and eels\nAnd a heron'],
  ]);
});

it('takes the next comment for another one while the last is on its way', async () => {
  const { promise: silence, resolve: endSilence } = Promise.withResolvers<void>();
  const send = vi.fn<Send>(async () => {
    await silence;
    return { state: 'stored' };
  });
  const writing = await openBox(send);
  writing.text = 'Crabs';
  const sending = writing.send();
  const [[id]] = send.mock.calls;
  // The page is read again meanwhile.
  writing.setWaiting({ ...waiting, id });
  expect(writing.text).toBe('');
  writing.text = 'Eels';
  endSilence();
  await sending;
  writing.setWaiting();
  await writing.send();

  expect(send.mock.calls[1]).toEqual([expect.not.stringContaining(id), 'Eels']);
});
