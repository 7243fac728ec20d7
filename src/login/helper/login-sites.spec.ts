import { type CoreAppConfig, CoreConstants, type CoreFixedSite } from '@/services/constants';
import type { CoreSitePublicConfigRecord } from '@/services/sites/public-config.contract';
import { TestSites } from '@/testing/site';
import { CoreLoginHelper } from '../login-helper';

const configure = (config: Partial<CoreAppConfig>) =>
  (CoreConstants.CONFIG = { sites: [], ...config } as CoreAppConfig);

const siteConfig = (config: Partial<CoreSitePublicConfigRecord>) =>
  ({ wwwroot: 'https://school.test', ...config }) as CoreSitePublicConfigRecord;

describe('Sites that can be added', () => {
  const school = { url: 'https://school.test' };
  const college = { url: 'https://college.test' };
  const demo = { url: 'https://demo.test', demoMode: true };
  const staging = { url: 'https://staging.test', staging: true };

  it.each<[string, CoreFixedSite[], string, boolean]>([
    ['a configured site', [school, demo], 'https://school.test/', true],
    ['the demo site', [school, demo], 'https://demo.test', true],
    ['a staging site', [school, staging], 'https://staging.test', false],
    ['another site beside configured ones', [school], 'https://other.test', false],
    ['another folder of the same host', [school], 'https://school.test/old', false],
    ['any site where none is configured', [demo], 'https://other.test', true],
  ])('%s', async (_, sites, url, isAllowed) => {
    configure({ sites });
    expect(await CoreLoginHelper.isSiteUrlAllowed(url)).toBe(isAllowed);
  });

  it('asks the site finder where only sites of its list may be used', async () => {
    const sites = new TestSites();
    const search = vi.fn(() => [{ url: 'https://school.edu' }]);
    sites.answers.local_apps_find_sites = search;
    configure({
      multisitesdisplay: 'sitefinder',
      onlyallowlistedsites: true,
      appServicesUrl: 'https://apps.test',
    });

    expect(await CoreLoginHelper.isSiteUrlAllowed('https://school.edu/')).toBe(true);
    expect(await CoreLoginHelper.isSiteUrlAllowed('https://school.edu/old')).toBe(false);
    expect(search).toHaveBeenCalledWith(
      expect.objectContaining({ search: 'school' }),
      expect.anything(),
    );
    expect(await CoreLoginHelper.isSiteUrlAllowed('https://other.test', false)).toBe(true);
    expect(search).toHaveBeenCalledTimes(2);
  });

  it.each<[string, Partial<CoreAppConfig>, string, string?]>([
    ['one site', { sites: [school, demo] }, '/login/credentials', school.url],
    ['several sites', { sites: [school, college] }, '/login/site'],
    ['no site', { sites: [demo] }, '/login/site'],
    ['demo mode', { sites: [school, demo], demoMode: true }, '/login/credentials', demo.url],
    [
      'demo mode without demo',
      { sites: [school], demoMode: true },
      '/login/credentials',
      school.url,
    ],
  ])('are added on the right screen: %s', async (_, config, path, siteUrl) => {
    configure(config);
    expect(await CoreLoginHelper.getAddSiteRouteInfo()).toEqual([
      path,
      siteUrl ? { siteUrl } : { showKeyboard: undefined },
    ]);
  });
});

describe('What a site offers', () => {
  const provider = (id: number) => ({
    name: `${id}`,
    url: `https://school.test/auth/oauth2/login.php?id=${id}`,
  });

  it('compares whole names of switched-off features', () => {
    const config = siteConfig({ tool_mobile_disabledfeatures: 'A,NoDelegate_B, C' });
    const isDisabled = (name: string) => CoreLoginHelper.isFeatureDisabled(name, config);

    expect(['A', 'NoDelegate_B', 'NoDelegate_', 'C', ' C'].map(isDisabled)).toEqual([
      true,
      true,
      false,
      false,
      true,
    ]);
    expect(CoreLoginHelper.isFeatureDisabled('A')).toBe(false);
  });

  it.each([
    ['', ['1', '2']],
    ['NoDelegate_IdentityProvider_1', ['2']],
    ['NoDelegate_IdentityProviders', []],
  ])('lists its own identity providers, with "%s" switched off', (disabled, names) => {
    const config = siteConfig({
      tool_mobile_disabledfeatures: disabled,
      identityproviders: [
        provider(1),
        provider(2),
        { name: 'elsewhere', url: 'https://other.test/auth/oauth2/login.php?id=3' },
      ],
    });
    expect(CoreLoginHelper.getValidIdentityProviders(config).map(({ name }) => name)).toEqual(
      names,
    );
  });
});
