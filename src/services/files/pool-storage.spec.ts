import { beginTurn, endTurn } from '@/platform/tab-turn';
import { TestAccounts } from '@/testing/accounts';
import { CoreFile } from './file';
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
