import { TestBed } from '@angular/core/testing';

import { CoreConstants } from '@/services/constants';
import { CoreSettingsDelegate } from '@/services/delegates/settings-delegate';
import { CoreSitePluginsState } from '@/services/delegates/site-plugins';
import type { CoreAlertOptions } from '@/services/dialogs/alert';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import { servicesOfAccount } from './compile/own-account';
import { CoreSitePluginsPluginContentComponent } from './content/plugin-content';
import { CoreSitePluginsInit } from './init';
import { CoreSitePlugins } from './siteplugins';
import type { CoreSitePluginsContent, CoreSitePluginsPlugin } from './siteplugins.contract';
import { mayRunBesideOtherSites } from './start/other-sites';

const SCHOOL = 'https://school.example';
const COLLEGE = 'https://college.example';

const content = (html = '', more: Partial<CoreSitePluginsContent> = {}) => ({
  templates: [{ id: 'main', html }],
  javascript: '',
  otherdata: {},
  ...more,
});

describe('Site plug-ins', () => {
  let accounts: TestAccounts;

  beforeEach(() => {
    accounts = new TestAccounts();
  });
  afterEach(async () => {
    await CoreSites.logout();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  describe('of an account', () => {
    const withSetting = (name: string, title = name): CoreSitePluginsPlugin => ({
      component: `local_${name}`,
      addon: name,
      version: '1',
      handlers: {
        main: {
          delegate: 'CoreSettingsDelegate',
          init: name,
          method: 'view',
          displaydata: { title },
        },
      },
    });
    const signIn = (url: string) =>
      accounts.signIn(url, { functions: ['tool_mobile_get_plugins'] });
    beforeEach(() => {
      CoreConstants.CONFIG.sites = [SCHOOL, COLLEGE].map((url) => ({ url, name: url }));
    });

    const expectSettings = (...titles: string[]) =>
      vi.waitFor(() =>
        expect(CoreSettingsDelegate.getHandlers().map(({ title }) => title.split('.')[2])).toEqual(
          titles,
        ),
      );

    it('come each by itself, go with the account, and come back without a connection', async () => {
      vi.spyOn(console, 'warn').mockReturnValue();
      const slow = Promise.withResolvers<CoreSitePluginsContent>();
      const unknown = { ...withSetting('odd'), handlers: { main: { delegate: 'Other' } } };
      const { answers } = accounts.sites;
      answers.tool_mobile_get_plugins = (_, { url }) => ({
        plugins:
          url === SCHOOL
            ? [
                withSetting('slow'),
                withSetting('off'),
                unknown as never,
                withSetting('same', 'school'),
              ]
            : [withSetting('same', 'college')],
      });
      answers.tool_mobile_get_content = ({ method }) =>
        method === 'slow' ? slow.promise : content('', { disabled: method === 'off' });
      CoreSitePluginsInit.init();

      const school = await signIn(SCHOOL);
      await expectSettings('school');

      await signIn(COLLEGE);
      await expectSettings('college');
      slow.resolve(content());
      await vi.waitFor(() => expect(CoreSitePlugins.areLoaded()).toBe(true));
      await expectSettings('college');

      accounts.sites.isOffline = true;
      await CoreSites.loadSite(school);
      await CoreSitePluginsState.whenStarted();
      expect(CoreSitePlugins.getSitePluginHandler('local_same_main')?.handlerSchema).toMatchObject({
        displaydata: { title: 'school' },
      });
    });

    it('follow what the site changes', async () => {
      let plugins = [withSetting('kept'), withSetting('gone')];
      accounts.sites.answers.tool_mobile_get_plugins = () => ({ plugins });
      accounts.sites.answers.tool_mobile_get_content = () => content();
      CoreSitePluginsInit.init();
      const siteId = await signIn(SCHOOL);
      await expectSettings('kept', 'gone');
      const kept = CoreSitePlugins.getSitePluginHandler('local_kept_main');

      plugins = [withSetting('kept'), withSetting('new')];
      CoreEvents.trigger(CoreEvents.SITE_UPDATED, {}, siteId);

      await expectSettings('kept', 'new');
      expect(CoreSitePlugins.getSitePluginHandler('local_kept_main')).toBe(kept);
    });

    it('are asked for less and less often while one of them is broken', async () => {
      vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
      vi.spyOn(console, 'warn').mockReturnValue();
      const asked = vi.fn(() => ({ plugins: [withSetting('broken')] }));
      accounts.sites.answers.tool_mobile_get_plugins = asked;
      CoreSitePluginsInit.init();
      await signIn(SCHOOL);
      await expectSettings('broken');

      asked.mockClear();
      for (let minute = 0; minute < 60; minute++) {
        vi.advanceTimersByTime(CoreConstants.MILLISECONDS_MINUTE);
        await new Promise((resolve) => setTimeout(resolve, 5));
      }
      expect(asked).toHaveBeenCalledTimes(5);
      vi.useRealTimers();
    });
  });

  describe('beside accounts at other sites', () => {
    const ask = vi.fn();
    /** What people answer: the button of this number; none when the question goes away by itself. */
    const answer = (button?: number) =>
      ask.mockImplementationOnce(async ({ buttons }: CoreAlertOptions) => ({
        onDidDismiss: async () => buttons[button!]?.handler?.(undefined),
      }));
    const NO = 0;
    const YES = 1;
    const mayRun = async (url: string) => {
      const siteId = await accounts.signIn(url);
      return mayRunBesideOtherSites(await CoreSites.getSite(siteId));
    };

    beforeEach(() => {
      ask.mockReset();
      vi.spyOn(CoreDomUtils, 'showAlertWithOptions').mockImplementation(ask);
      Object.assign(accounts.navigator, {
        getCurrentPath: () => '/main',
        getCurrentMainMenuTab: () => 'home',
        waitForNavigation: async () => {},
      });
    });

    it('people are asked once for each site, until they add its account anew', async () => {
      expect(await mayRun(SCHOOL)).toBe(true);
      expect(ask).not.toHaveBeenCalled();

      answer();
      expect(await mayRun(COLLEGE)).toBe(false);
      answer(NO);
      expect(await mayRun(COLLEGE)).toBe(false);
      expect(await mayRun(COLLEGE)).toBe(false);
      expect(ask).toHaveBeenCalledTimes(2);
      expect(ask.mock.lastCall![0].message).toContain('besideothers');

      await CoreSites.deleteSite(CoreSites.getCurrentSiteId());
      answer(YES);
      expect(await mayRun(COLLEGE)).toBe(true);
      expect(await mayRun(COLLEGE)).toBe(true);
      answer(NO);
      expect(await mayRun(SCHOOL)).toBe(false);
      expect(ask).toHaveBeenCalledTimes(4);
    });

    it('sites of the configuration and people who have signed out are no reason to ask', async () => {
      await accounts.signIn(SCHOOL);
      await CoreSites.logout({ forceLogout: true });
      expect(await mayRun(COLLEGE)).toBe(true);

      CoreConstants.CONFIG.sites = [{ url: SCHOOL, name: 'School' }];
      expect(await mayRun(SCHOOL)).toBe(true);
      expect(ask).not.toHaveBeenCalled();
    });
  });

  it.each([
    [undefined, 2],
    [{ getFromCache: false }, 2],
    [{ getFromCache: true }, 1],
    [{ readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST }, 1],
  ])(
    'with the read options %o, two equal calls reach the site %i times',
    async (preSets, count) => {
      const answer = vi.fn(() => ({ timenow: 1 }));
      accounts.sites.answers.core_site_get_time = answer;
      await accounts.signIn(SCHOOL);

      await CoreSitePlugins.callWS('core_site_get_time', {}, preSets);
      await CoreSitePlugins.callWS('core_site_get_time', {}, preSets);

      expect(answer).toHaveBeenCalledTimes(count);
    },
  );

  it('has scripts ask their own account, also when they outlast it', async () => {
    const asked: string[] = [];
    accounts.sites.answers.core_site_get_time = (_, { url }) => {
      asked.push(url);
      return { timenow: 1 };
    };
    const siteId = await accounts.signIn(SCHOOL);
    const services = servicesOfAccount(await CoreSites.getSite(siteId));

    await accounts.signIn(COLLEGE);
    await services.CoreSitePluginsService.callWS('core_site_get_time');
    await (await services.CoreSitesProvider.getSite()).write('core_site_get_time', {});
    await services.CoreSitesProvider.getCurrentSite()!.write('core_site_get_time', {});

    expect(asked).toEqual([SCHOOL, SCHOOL, SCHOOL]);
  });

  it.each([
    [undefined, { own: 0 }],
    [['a', 'absent'], { own: 0, a: 1 }],
    ['b', { own: 0, b: 2 }],
    ['', { own: 0, a: 1, b: 2 }],
    [[], { own: 0, a: 1, b: 2 }],
  ])('the choice %o of other data gives %o', (choice, args) => {
    expect(CoreSitePlugins.loadOtherDataInArgs({ own: 0 }, { a: 1, b: 2 }, choice)).toEqual(args);
  });

  it('shows the content that was asked for last, and keeps it when the next fails', async () => {
    const showError = vi.spyOn(CoreDomUtils, 'showErrorModal').mockResolvedValue(undefined);
    Object.assign(accounts.navigator, { isInSight: async () => true });
    vi.spyOn(console, 'error').mockReturnValue();
    const first = Promise.withResolvers<CoreSitePluginsContent>();
    accounts.sites.answers.tool_mobile_get_content = ({ method }) => {
      if (method === 'third') {
        throw new Refusal('nopermissions');
      }
      return method === 'first' ? first.promise : content(method);
    };
    await accounts.signIn(SCHOOL);
    const fixture = TestBed.createComponent(CoreSitePluginsPluginContentComponent);
    const shown = fixture.componentInstance;
    fixture.componentRef.setInput('method', 'first');

    const overtaken = shown.fetchContent();
    shown.updateContent({ page: 2 }, undefined, 'second');
    await vi.waitFor(() => expect(shown.content()).toBe('second'));
    first.resolve(content('first'));
    await overtaken;
    expect(shown.content()).toBe('second');

    shown.updateContent({ page: 3 }, undefined, 'third');
    await vi.waitFor(() => expect(showError).toHaveBeenCalledOnce());
    expect([shown.content(), shown.method(), shown.args()]).toEqual([
      'second',
      'second',
      { page: 2 },
    ]);
  });
});
