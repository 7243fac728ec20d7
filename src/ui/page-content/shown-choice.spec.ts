import { signal } from '@angular/core';

import { CoreShownChoice } from './shown-choice';

it('names what is on its way, and what shows when that can’t be read', async () => {
  const shown = signal<number | undefined>(undefined);
  const group = new CoreShownChoice(shown, () => 1);
  const fail = async () => {};
  expect(group.value()).toBe(1);

  // There is nothing yet: another try reads what people have chosen.
  await group.choose(2, fail);
  expect(group.value()).toBe(2);
  shown.set(2);

  const slow = Promise.withResolvers<void>();
  const former = group.choose(3, () => slow.promise);
  expect(group.value()).toBe(3);
  const newest = group.choose(4, async () => {
    slow.resolve();
    await former;
    expect(group.value()).toBe(4);
  });
  await newest;
  expect(group.value()).toBe(2);

  await group.choose(3, async () => shown.set(3));
  expect(group.value()).toBe(3);
  // The site no longer shows it. Another try reads it again.
  shown.set(undefined);
  expect(group.value()).toBe(3);
});
