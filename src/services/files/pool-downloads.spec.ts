import type { CoreSite } from '@/services/sites/site';
import { PoolDownloads } from './pool-downloads';

it('brings a file that somebody wants, though it is too large to be kept when it is only shown', async () => {
  const headers = { 'content-type': 'image/png', 'content-length': '5' };
  vi.stubGlobal('fetch', async () => new Response('Crabs', { headers }));
  const site = { checkAndFixPluginfileURL: async (url: string) => url } as unknown as CoreSite;
  const downloads = new PoolDownloads();
  const source = { id: 'a', url: 'https://a.example/pluginfile/1/a.png', timemodified: 0, size: 0 };
  const store = vi.fn(async () => {});

  const shown = downloads.run(site, { ...source, maxSize: 4 }, store);
  const wanted = downloads.run(site, source, store);
  await expect(shown).rejects.toThrow('too large');
  await wanted;
  expect(store).toHaveBeenCalledOnce();
  vi.unstubAllGlobals();
});
