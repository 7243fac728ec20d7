import {
  createEnvironmentInjector,
  EnvironmentInjector,
  runInInjectionContext,
} from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { TestAccounts } from '@/testing/accounts';
import { CommentWriting } from './writing';

it('sends a changed comment as it stands in the box, also after the site has refused it', async () => {
  await new TestAccounts().signIn('https://school.example');
  const refuse = vi.fn<ConstructorParameters<typeof CommentWriting>[0]>(async () => undefined);
  const page = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
  const writing = runInInjectionContext(page, () => new CommentWriting(refuse));
  await writing.open(['course', 2, 'local_tryout', 3, 'picture']);
  const waiting = { id: 'first', content: 'Crabs', lastmodified: 1, problem: null };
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
  page.destroy();
});
