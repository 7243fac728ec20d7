import { isConnectionFailure, notReachedError } from '@/services/sites/failures';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreWait } from '@/services/util/wait';
import { TestAccounts } from '@/testing/accounts';
import { CoreFile } from './file';
import type { CoreFormFile } from './file-helper';
import { CoreFileUploader } from './file-uploader';

describe('CoreFileUploader', () => {
  afterEach(() => {
    vi.useRealTimers();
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
      getTokens: () => ({ fileKey: 'key' }),
      getURL: () => 'https://school.example',
      checkAndFixPluginfileURL: async (url: string) => url,
      upload: async (_draftId: number, name: string, content: Blob) => {
        uploaded[name] = await content.text();
      },
    } as unknown as CoreSite);

    const files = ['one', 'two'].map((folder) => ({
      filename: 'notes.txt',
      filesize: 3,
      filepath: `/${folder}/`,
      fileurl: `https://school.example/pluginfile/1/essay/${folder}/notes.txt`,
    }));

    expect(await CoreFileUploader.uploadOrReuploadFiles(files, '')).toBe(5);
    expect(uploaded).toEqual({ 'notes.txt': 'one', 'notes (2).txt': 'two' });
  });

  it('brings a file once more that a bad line has lost, so that many photos come through', async () => {
    const arrived: string[] = [];
    const lost = ['two', 'two', 'three'];
    vi.spyOn(CoreFile, 'readFile').mockResolvedValue(new File([], 'photo'));
    vi.spyOn(CoreSites, 'getSite').mockResolvedValue({
      write: async () => ({ itemid: 1 }),
      upload: async (_: number, name: string) => {
        if (lost[0] === name) {
          lost.shift();
          throw notReachedError();
        }
        arrived.push(name);
      },
    } as unknown as CoreSite);
    vi.spyOn(CoreWait, 'wait').mockResolvedValue();
    const files = ['one', 'two', 'three'].map((name) => ({ name, fullPath: `tmp/${name}` }));
    await CoreFileUploader.uploadOrReuploadFiles(files as CoreFormFile[], '', '', 'account');
    expect(arrived).toEqual(['one', 'two', 'three']);
  });

  it('sends a file of the site again right after a sign-in, when the key to files is not back yet', async () => {
    const url = 'https://school.example';
    const accounts = new TestAccounts();
    const id = await accounts.signIn(url, { username: 'ani', userprivateaccesskey: 'key' });
    await CoreSites.logout({ forceLogout: true });
    await CoreSites.updateSiteToken(url, 'ani', 'new');
    accounts.sites.answers.core_files_get_unused_draft_itemid = () => ({ itemid: 5 });
    vi.spyOn(await CoreSites.getSite(id), 'upload').mockResolvedValue({} as never);
    const askSite = fetch;
    vi.stubGlobal('fetch', async (address: string, options: RequestInit) =>
      address.endsWith('.txt')
        ? new Response('text', { status: address.includes('/key/') ? 200 : 403 })
        : askSite(address, options),
    );

    const file = { filename: 'notes.txt', fileurl: `${url}/pluginfile/1/essay/notes.txt` };
    expect(await CoreFileUploader.uploadOrReuploadFiles([file], '')).toBe(5);
  });

  it('sends a file of the site again from where that is by now', async () => {
    const accounts = new TestAccounts();
    const id = await accounts.signIn('https://new.example', { userprivateaccesskey: 'key' });
    accounts.sites.answers.core_files_get_unused_draft_itemid = () => ({ itemid: 5 });
    vi.spyOn(await CoreSites.getSite(id), 'upload').mockResolvedValue({} as never);
    const askSite = fetch;
    vi.stubGlobal('fetch', async (address: string, options: RequestInit) =>
      address.endsWith('.txt')
        ? new Response('text', { status: address.startsWith('https://new.example/') ? 200 : 404 })
        : askSite(address, options),
    );

    const fileurl = 'https://old.example/school/pluginfile/1/essay/notes.txt';
    expect(await CoreFileUploader.uploadOrReuploadFiles([{ filename: 'notes.txt', fileurl }])).toBe(
      5,
    );
  });

  it('never hands in the sign-in page of a network in place of a file that was there before', async () => {
    const accounts = new TestAccounts();
    const url = 'https://school.example';
    const id = await accounts.signIn(url, { userprivateaccesskey: 'key' });
    accounts.sites.answers.core_files_get_unused_draft_itemid = () => ({ itemid: 5 });
    const upload = vi.spyOn(await CoreSites.getSite(id), 'upload').mockResolvedValue({} as never);
    const askSite = fetch;
    let isThere = true;
    vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
      if (isThere && !address.includes('/essay/')) {
        return askSite(address, options);
      }
      const headers = { 'content-type': 'text/html', 'content-length': '7' };
      return new Response('Sign in', { headers });
    });
    const send = (filename: string) =>
      CoreFileUploader.uploadOrReuploadFiles([
        { filename, filesize: 9000, fileurl: `${url}/pluginfile/1/essay/${filename}` },
      ]).catch((error) => isConnectionFailure(error));

    expect(await send('essay.pdf')).toBe(true);
    // The site changes its own pages, too: what counts is whether it can be reached.
    expect(await send('essay.html')).toBe(5);
    expect(upload).toHaveBeenCalledTimes(1);
    accounts.sites.answers.core_files_get_unused_draft_itemid = () => {
      isThere = false;
      return { itemid: 6 };
    };
    expect(await send('essay.html')).toBe(true);
    expect(upload).toHaveBeenCalledTimes(1);
  });

  it('has people go on with the files of their work on a full device, too', async () => {
    const photo = { name: 'a.jpg', fullPath: 'sites/a/offline/drafts/1/a.jpg' };
    vi.spyOn(CoreFile, 'readFile').mockResolvedValue(new File([], 'a.jpg'));
    vi.spyOn(CoreFile, 'keepTemporarily').mockRejectedValue(new Error('The device is full'));
    expect(await CoreFileUploader.copyFilesToEdit([photo])).toEqual([photo]);
  });

  it('tells files of one name and size apart by what is in them, or by when they were changed', async () => {
    let isSilent = false;
    vi.stubGlobal('fetch', async () => {
      if (isSilent) {
        return new Promise(() => undefined);
      }
      return new Response('no', { headers: { 'content-length': '2' } });
    });
    vi.spyOn(CoreSites, 'getSite').mockResolvedValue({
      getTokens: () => ({ fileKey: 'key' }),
      getURL: () => 'https://school.example',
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

    // Nobody waits for a silent site, nor for a file that has another size anyway.
    isSilent = true;
    expect(await isSame(local('not'), onSite)).toBe(false);
    vi.useFakeTimers();
    const looking = isSame(local('no'), onSite);
    await vi.advanceTimersByTimeAsync(15_000);
    expect(await looking).toBe(false);
  });
});
