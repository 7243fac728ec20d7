import { beginTurn, endTurn } from '@/platform/tab-turn';
import { CoreDb } from '@/services/db/db';
import { TestAccounts } from '@/testing/accounts';
import { CoreFile } from './file';
import { CoreFilepool } from './filepool';
import { PoolStorage } from './pool-storage';

it.each([
  ['what a killed browser has left', () => {}, ['left.txt']],
  ['nothing that another tab may be downloading by now', endTurn, []],
])('deletes %s', async (_, happen, deleted) => {
  const siteId = await new TestAccounts().signIn('https://school.example');
  const folder = `sites/${siteId}/pool`;
  const request = async (_name: string, _options: object, clean: (lock: object) => unknown) =>
    clean({});
  vi.stubGlobal('navigator', { locks: { request, query: async () => ({}) } });
  vi.spyOn(CoreFile, 'findFiles').mockImplementation(async () => {
    happen();
    return [`${folder}/left.txt`];
  });
  const remove = vi.spyOn(CoreFile, 'removeFile').mockResolvedValue(undefined);

  await new PoolStorage(siteId).clean();
  // The sign-in cleans up by itself, too, perhaps at the same time.
  const removed = new Set(remove.mock.calls.map(([path]) => path));
  expect([...removed]).toEqual(deleted.map((name) => `${folder}/${name}`));
  vi.unstubAllGlobals();
  beginTurn();
});

it('lets files go that were only shown, weeks after somebody has last seen them', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 1, 1) });
  const siteId = await new TestAccounts().signIn('https://school.example');
  const folder = `sites/${siteId}/pool`;
  const request = async (_name: string, _options: object, clean: (lock: object) => unknown) =>
    clean({});
  vi.stubGlobal('navigator', { locks: { request, query: async () => ({}) } });
  const storage = new PoolStorage(siteId);
  const { records } = storage;
  const ids = ['photo', 'portrait', 'seen', 'downloaded', 'old', 'gone'];
  const pathOf = (id: string) => `${folder}/${id}-reef.png`;
  vi.spyOn(CoreFile, 'findFiles').mockResolvedValue(ids.slice(0, 5).map(pathOf));
  const remove = vi.spyOn(CoreFile, 'removeFile').mockResolvedValue(undefined);
  const file = { url: '', size: 1, timemodified: 0, stale: 0 };
  await records.insert(ids.map((id) => ({ ...file, id, path: pathOf(id) })));

  const course = { component: 'course', componentId: '2' };
  const forum = { component: 'forum', componentId: '1' };
  await records.addPlace(['photo', 'seen', 'downloaded', 'gone'], forum);
  await records.addPlace(['portrait'], { component: '', componentId: '' });
  await records.addOwner(['downloaded'], course);
  await records.addPlace(['downloaded'], course);

  vi.setSystemTime(new Date(2026, 2, 15));
  storage.noteShown('seen');
  await storage.clean();
  // Former versions of the app haven't noted where they had shown a file.
  expect([...(await records.getAll(ids)).keys()].sort()).toEqual(['downloaded', 'old', 'seen']);
  const removed = new Set(remove.mock.calls.map(([path]) => path));
  expect([...removed]).toEqual(expect.arrayContaining(['photo', 'portrait'].map(pathOf)));
  expect(removed).not.toContain(pathOf('seen'));
  expect(removed).not.toContain(pathOf('downloaded'));

  // The other place where it was shown doesn't know that it was a download.
  vi.setSystemTime(new Date(2026, 3, 20));
  expect(await records.removeOwner(course)).toEqual([]);
  await storage.clean();
  expect([...(await records.getAll(ids)).keys()]).toEqual(['old']);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('has files again for an account that another tab has removed, once it comes back', async () => {
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  await accounts.signIn('https://college.example');
  expect(await CoreFilepool.getSiteSize(siteId)).toBe(0);
  await CoreDb.app().deleteRecords('core_sites', { id: siteId });

  expect(await accounts.signIn('https://school.example')).toBe(siteId);
  expect(await CoreFilepool.getSiteSize(siteId)).toBe(0);
});
