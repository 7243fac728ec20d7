import { CoreConstants, type CoreAppConfig } from '@/services/constants';
import { siteInfo, TestSites } from '@/testing/site';
import { CoreSitesFactory } from './sites-factory';

const SCHOOL = 'https://school.example/learn';

describe('CoreSite', () => {
  beforeEach(() => {
    CoreConstants.CONFIG = {
      sites: [{ url: 'https://demo.example', name: 'Try it', demoMode: true }],
    } as Partial<CoreAppConfig> as CoreAppConfig;
  });

  afterEach(() => void vi.unstubAllGlobals());

  const makeSite = (changes = {}, config = {}) =>
    CoreSitesFactory.makeSite('a', SCHOOL, 'token', {
      privateToken: 'private',
      infos: siteInfo(SCHOOL, changes),
      config,
    });

  it.each([
    ['4.5', '4.0', true],
    ['3.11', '3.6', true],
    ['3.6.4', '3.11', false],
    ['4.0.8+ (Build: 20230213)', '4.0.8', true],
    ['', '3.0', false],
    ['4.0.9', ['4.0.8', '4.1.3', '4.2'], true],
    ['4.0.7', ['4.0.8', '4.1.3', '4.2'], false],
    ['4.1.2', ['4.0.8', '4.1.3', '4.2'], false],
    ['5.0', ['4.0.8', '4.1.3', '4.2'], true],
    ['3.9', ['4.0.8', '4.1.3', '4.2'], false],
  ])('release "%s" from %s on: %s', (release, versions, expected) => {
    expect(makeSite({ release }).isVersionGreaterEqualThan(versions)).toBe(expected);
  });

  it('tests disabled features by whole entries, also before a login', () => {
    const features = 'CoreMainMenuDelegate_AddonMessages, NoDelegate_A,NoDelegate_SwitchAccount';
    const sites = [
      makeSite({}, { tool_mobile_disabledfeatures: features }),
      CoreSitesFactory.makeUnauthenticatedSite(SCHOOL, {
        wwwroot: SCHOOL,
        sitename: 'School',
        typeoflogin: 1,
        tool_mobile_disabledfeatures: features,
      }),
    ];
    for (const site of sites) {
      expect(site.isFeatureDisabled('CoreMainMenuDelegate_AddonMessages')).toBe(true);
      expect(site.isFeatureDisabled('NoDelegate_SwitchAccount')).toBe(true);
      expect(site.isFeatureDisabled('CoreMainMenuDelegate_AddonMessage')).toBe(false);
      expect(site.isFeatureDisabled('NoDelegate_A')).toBe(false);
    }
  });

  it('gives login keys to its own pages only, over its own protocol', async () => {
    const sites = new TestSites();
    sites.answers.tool_mobile_create_login_key = () => ({
      loginurl: `${SCHOOL}/login.php?key=k`,
      expires: 0,
    });
    const open = (url: string) => makeSite().getAutoLoginUrl(url, false);

    expect(await open('http://school.example/learn/my?a=1')).toBe(
      `${SCHOOL}/login.php?key=k&urltogo=${encodeURIComponent(`${SCHOOL}/my?a=1`)}`,
    );
    for (const url of ['https://school.example/other', 'https://evil.example/learn/']) {
      expect(await open(url)).toBe(url);
    }
    sites.isOffline = true;
    vi.spyOn(console, 'warn').mockReturnValue();
    expect(await open(`${SCHOOL}/my`)).toBe(`${SCHOOL}/my`);
  });

  it('takes null for absent in what an earlier version has stored, too, but not for plug-ins', async () => {
    const site = makeSite();
    const stored = { isavailable: null, dashboards: 1 } as never;
    await site.foretellAnswer('core_site_get_config', {}, stored, {});
    const read = (travelsAlone: boolean) =>
      site.read('core_site_get_config', {}, { readingStrategy: 1, travelsAlone });

    expect(await read(false)).toEqual({ dashboards: 1 });
    expect(await read(true)).toEqual(stored);
  });

  it('keeps settings on the device', async () => {
    const site = makeSite();
    await expect(site.getLocalSiteConfig('sort')).rejects.toThrow('sort');
    expect(await site.getLocalSiteConfig('sort', 0)).toBe(0);
    await site.setLocalSiteConfig('sort', 'newest');
    expect(await site.getLocalSiteConfig('sort', 0)).toBe('newest');
  });

  it('shows the name and logo of a demo site from the app, of others from the site', async () => {
    const publicConfig = { wwwroot: '', sitename: 'Own', typeoflogin: 1, compactlogourl: 'logo' };
    const make = (url: string) => CoreSitesFactory.makeUnauthenticatedSite(url, publicConfig);

    expect(await make('https://demo.example/').getSiteName()).toBe('Try it');
    expect(make('https://demo.example/').getLogoUrl()).toBeUndefined();
    expect(await make(SCHOOL).getSiteName()).toBe('Own');
    expect(make(SCHOOL).getLogoUrl()).toBe('logo');
  });
});
