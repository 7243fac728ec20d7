import { CoreMainMenuDelegate } from '@/services/delegates/main-menu-delegate';
import { TestAccounts } from '@/testing/accounts';
import { readCustomItems } from './custom-items';
import { CoreMainMenu } from './main-menu';

describe('The main menu', () => {
  afterEach(() => {
    vi.unstubAllGlobals();
    vi.useRealTimers();
    // Other tests write numbers and dates in the page's language.
    document.documentElement.lang = '';
  });

  it('gives tabs to as many entries as fit, and lists all others behind "more"', async () => {
    const resize = async (width: number, height: number) => {
      vi.stubGlobal('innerWidth', width);
      vi.stubGlobal('innerHeight', height);
      window.dispatchEvent(new Event('resize'));
      await vi.advanceTimersByTimeAsync(100);
    };
    const accounts = new TestAccounts();
    vi.stubGlobal('screen', { width: 1280, height: 1024 });
    ['home', 'courses', 'files', 'messages', 'calendar', 'tags'].forEach((page, index) =>
      CoreMainMenuDelegate.registerHandler({
        name: page,
        priority: 100 - index,
        isEnabled: async () => true,
        getDisplayData: () => ({ icon: '', title: '', page, onlyInMore: page === 'files' }),
      }),
    );
    await accounts.signIn('https://school.example');
    await CoreMainMenuDelegate.ready();
    vi.useFakeTimers();
    await resize(390, 844);

    const seen: string[] = [];
    CoreMainMenu.getEntries().subscribe(({ tabs, others }) =>
      seen.push(
        [tabs, others].map((entries) => entries.map(({ page }) => page).join()).join(' | '),
      ),
    );
    await resize(300, 600);
    await resize(1280, 800);
    await resize(60, 100);

    expect(seen).toEqual([
      'home,courses,messages,calendar | files,tags',
      'home,courses,messages | files,calendar,tags',
      'home,courses,messages,calendar,tags | files',
      ' | home,courses,files,messages,calendar,tags',
    ]);
  });

  it('shows the entries of administrators in the app’s language, and none that is unsafe', () => {
    document.documentElement.lang = 'id';
    const items = readCustomItems(`
      Library|https://library.example|browser|en|fas-book
      Perpustakaan|https://library.example|browser|id
      Bantuan | https://help.example/a?b=1 | embedded
      Script|javascript:alert(1)|browser
      Mail in a frame|mailto:a@school.example|embedded
      Unknown way|https://school.example|popup
      |https://school.example|app
      Nothing
    `);

    expect(items).toEqual([
      { label: 'Perpustakaan', url: 'https://library.example', type: 'browser', icon: 'fas-link' },
      { label: 'Bantuan', url: 'https://help.example/a?b=1', type: 'embedded', icon: 'fas-link' },
    ]);
    expect(readCustomItems(undefined)).toEqual([]);
  });
});
