import { TestAccounts } from '@/testing/accounts';
import { PoolRecords } from './pool-records';

it('counts files of several owners once, and tells what becomes free', async () => {
  const records = new PoolRecords(await new TestAccounts().signIn('https://school.example'));
  const [label, page, course] = ['label', 'page', 'course'].map((component) => ({
    component,
    componentId: '1',
  }));
  const add = async (id: string, size: number, ...owners: (typeof label)[]) => {
    await records.insert([{ id, url: id, path: id, size, timemodified: 0, stale: 0 }]);
    await Promise.all(owners.map((owner) => records.addOwner([id], owner)));
  };
  await add('photo', 100, label, course);
  await add('map', 10, page, label);
  await add('text', 1, page);
  await add('avatar', 1000);

  const sizes = await records.getSizes();
  expect(sizes.of([label])).toEqual({ size: 110, freed: 0 });
  expect(sizes.of([page])).toEqual({ size: 11, freed: 1 });
  expect(sizes.of([label, page, label])).toEqual({ size: 111, freed: 11 });
  expect(sizes.of([label, page, course])).toEqual({ size: 111, freed: 111 });
  expect(sizes.of([{ component: 'quiz', componentId: 1 }])).toEqual({ size: 0, freed: 0 });
});
