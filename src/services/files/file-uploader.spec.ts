import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreFile } from './file';
import type { CoreFormFile } from './file-helper';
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

  it('tells files of one name and size apart by what is in them, or by when they were changed', async () => {
    vi.stubGlobal('fetch', async () => {
      return new Response('no', { headers: { 'content-length': '2' } });
    });
    vi.spyOn(CoreSites, 'getSite').mockResolvedValue({
      checkAndFixPluginfileURL: async (url: string) => url,
    } as unknown as CoreSite);
    const name = 'notes.txt';
    vi.spyOn(CoreFile, 'readFile').mockImplementation(
      async ({ fullPath }) => new File([fullPath], name),
    );
    const local = (content: string) => ({ name, fullPath: content }) as CoreFormFile;
    const fileurl = 'https://school.example/pluginfile/1/essay/notes.txt';
    const onSite = { filename: name, filepath: '/', fileurl, filesize: 2, timemodified: 1 };

    const isSame = (a: CoreFormFile, b: CoreFormFile) =>
      CoreFileUploader.haveSameContents([a], [b]);
    expect(await isSame(local('no'), onSite)).toBe(true);
    expect(await isSame(local('on'), onSite)).toBe(false);
    expect(await isSame({ ...onSite }, onSite)).toBe(true);
    expect(await isSame({ ...onSite, timemodified: 2 }, onSite)).toBe(false);
  });
});
