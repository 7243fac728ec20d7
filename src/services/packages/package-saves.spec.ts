/*
 * Feeds entries to `PackageSaves` through a keeper that can be made to fail, and compares what
 * reaches it in `kept` with the keys reported back in `stored`; each step goes on from the queue
 * and `savedUntil` that the one before left.
 */
import { TestBed } from '@angular/core/testing';

import { CORE_PACKAGE_KEEPERS } from './package-keepers';
import { openOwner, PackageSaves } from './package-saves';

const OWNER = { kind: 'test', target: { attempt: 2 } };

it('stores what packages save once, in order, for those whom the app has named', async () => {
  const kept: unknown[] = [];
  let isFull = false;
  const keep = async ({
    target,
    value,
    time,
  }: {
    target: unknown;
    value: unknown;
    time: number;
  }) => {
    if (isFull) {
      throw new Error('full');
    }
    kept.push([target, value, time]);
  };
  TestBed.configureTestingModule({
    providers: [
      {
        provide: CORE_PACKAGE_KEEPERS,
        useValue: { kind: 'test', load: async () => keep },
        multi: true,
      },
    ],
  });
  const { key } = await openOwner('site1', OWNER);
  const entry = (time: number, value = `${time}`, owner = key) => ({
    key: `saved/${owner}/${time}`,
    value,
  });
  const stored: string[] = [];
  const saves = new PackageSaves('site1', (name) => stored.push(name));

  await saves.add([entry(1, '"a"'), entry(2), entry(5, '5', 'made-up'), entry(1, '"again"')]);
  expect(kept).toEqual([
    [OWNER.target, 'a', 1],
    [OWNER.target, 2, 2],
  ]);

  isFull = true;
  await saves.add([entry(3)]);
  // Four keys from the first call: the unknown owner and the repeated time 1 are reported too,
  // though not kept. Save 3 has failed, so its key is missing.
  expect(stored).toHaveLength(4);
  isFull = false;
  // Save 3 still heads the queue, so it is kept before 4.
  await saves.add([entry(4, 'no JSON')]);
  expect(kept.slice(2)).toEqual([
    [OWNER.target, 3, 3],
    [OWNER.target, undefined, 4],
  ]);

  // The next start goes on from there.
  expect(await openOwner('site1', OWNER)).toMatchObject({ key, savedUntil: 4 });
  // The new instance has an empty queue, but the owner's row says 4, and 4 <= 4 is skipped.
  await new PackageSaves('site1', () => {}).add([entry(4)]);
  expect(kept).toHaveLength(4);
});
