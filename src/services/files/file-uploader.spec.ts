import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreFileUploader } from './file-uploader';

describe('CoreFileUploader', () => {
  afterEach(() => {
    vi.restoreAllMocks();
    vi.unstubAllGlobals();
  });

  it('sends files of one name from different folders again, and loses none', async () => {
    const uploaded: Record<string, string> = {};
    vi.stubGlobal('fetch', async (url: string) => {
      const content = url.includes('/one/') ? 'one' : 'two';
      return new Response(content, { headers: { 'content-length': '3' } });
    });
    vi.spyOn(CoreSites, 'getSite').mockResolvedValue({
      write: async () => ({ itemid: 5 }),
      checkAndFixPluginfileURL: async (url: string) => url,
      upload: async (_draftId: number, name: string, content: Blob) => {
        uploaded[name] = await content.text();
      },
    } as unknown as CoreSite);

    const files = ['one', 'two'].map((folder) => ({
      filename: 'notes.txt',
      filepath: `/${folder}/`,
      fileurl: `https://school.example/pluginfile/1/essay/${folder}/notes.txt`,
    }));

    expect(await CoreFileUploader.uploadOrReuploadFiles(files, '')).toBe(5);
    expect(uploaded).toEqual({ 'notes.txt': 'one', 'notes (2).txt': 'two' });
  });
});
