import { signal } from '@angular/core';

import { CoreShownChoice } from './shown-choice';

it('names what is on its way, and what shows when that can’t be read', async () => {
  const content = signal<{ group?: number }>({});
  const show = (group?: number) => content.set({ group });
  const group = new CoreShownChoice(
    () => content().group,
    () => 1,
  );
  const fail = async () => {};
  expect(group.value()).toBe(1);

  // There is nothing yet: another try reads what people have chosen.
  await group.choose(2, fail);
  expect(group.value()).toBe(2);
  show(2);

  const slow = Promise.withResolvers<void>();
  const former = group.choose(3, () => slow.promise);
  expect(group.value()).toBe(3);
  // The former one is read again meanwhile.
  show(2);
  expect(group.value()).toBe(3);
  const newest = group.choose(4, async () => {
    slow.resolve();
    await former;
    expect(group.value()).toBe(4);
  });
  await newest;
  expect(group.value()).toBe(2);

  await group.choose(3, async () => show(3));
  expect(group.value()).toBe(3);
  // The site no longer shows it. Another try reads it again.
  show();
  expect(group.value()).toBe(3);
});
