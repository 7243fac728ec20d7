import { PrivateFiles } from './private-files';

it('closes the files of whoever signs out on a device that is full since the update', async () => {
  const cache = {
    keys: async () => [],
    put: vi.fn().mockRejectedValue(new Error('Full')),
    delete: vi.fn(),
  };
  vi.stubGlobal('caches', { open: async () => cache });
  await expect(PrivateFiles.setOwners(['other'])).rejects.toThrow('Full');
  vi.unstubAllGlobals();
  expect(cache.delete).toHaveBeenCalledWith('owners');
});
