import { TestAccounts } from '@/testing/accounts';
import { CorePluginFileDelegate } from './plugin-file-delegate';

const SCHOOL = 'https://school.example';

describe('CorePluginFileDelegate', () => {
  afterEach(() => void vi.unstubAllGlobals());

  it('gives all revisions of a file one address', () => {
    CorePluginFileDelegate.registerHandler({
      name: 'page files',
      component: 'mod_page',
      isEnabled: async () => true,
      getComponentRevisionRegExp: ([, , area]) =>
        area === 'content' ? /\/mod_page\/content\/(\d+)\// : undefined,
      getComponentRevisionReplace: () => '/mod_page/content/0/',
    });
    const files = `${SCHOOL}/pluginfile/30`;
    const clean = (path: string) => CorePluginFileDelegate.removeRevision(files + path);

    expect(clean('/mod_page/content/7/a.png')).toBe(`${files}/mod_page/content/0/a.png`);
    expect(clean('/mod_page/intro/7/a.png')).toBe(`${files}/mod_page/intro/7/a.png`);
    expect(clean('/mod_book/content/7/a.png')).toBe(`${files}/mod_book/content/7/a.png`);
  });

  it('asks the server for the size of a file, and fails when it does not say', async () => {
    const siteId = await new TestAccounts().signIn(SCHOOL);
    const answer = vi.fn(async () => new Response(null, { headers: { 'content-length': '1200' } }));
    vi.stubGlobal('fetch', answer);
    const getSize = () => CorePluginFileDelegate.getFileSize({ fileurl: `${SCHOOL}/a` }, siteId);

    expect(await getSize()).toBe(1200);
    answer.mockResolvedValue(new Response());
    await expect(getSize()).rejects.toThrow();
    answer.mockResolvedValue(new Response(null, { status: 404 }));
    await expect(getSize()).rejects.toThrow('404');
  });
});
