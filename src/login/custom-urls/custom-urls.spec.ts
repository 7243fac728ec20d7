import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreContentLinksHelper } from '@/services/delegates/links/links-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreCanceledError } from '@/services/errors/errors';
import { CoreApp } from '@/services/navigation/app';
import { CoreSites } from '@/services/sites/sites';
import { hashAsciiStr } from '@/services/util/hash';
import { TestAccounts } from '@/testing/accounts';
import { Refusal, siteInfo } from '@/testing/site';
import { isCustomUrl } from './custom-url';
import { readCustomUrl } from './read-custom-url';
import { CoreCustomURLSchemes } from './zelmar-custom-url-schemes';

const SITE = 'https://school.test';

describe('Addresses of the app’s own schemes', () => {
  let accounts: TestAccounts;

  beforeEach(() => {
    accounts = new TestAccounts();
    Object.assign(accounts.navigator, { waitForNavigation: async () => {} });
  });

  it('are known by the scheme in front', () => {
    const texts = [
      'test://x',
      'web+test://x',
      'vezirovad://x',
      '',
      'other://x',
      `${SITE}/?a=test://x`,
    ];
    expect(texts.filter((text) => isCustomUrl(text))).toEqual(texts.slice(0, 3));
  });

  it.each([
    ['https//school.test?redirect=/a?b=1/#/', SITE, { redirect: '/a?b=1' }],
    ['https%3A%2F%2Fschool.test%3Ftoken%3Da', SITE, { token: 'a' }],
    ['ani@campus.test@https://school.test/', SITE, {}],
    [
      `${SITE}?redirect=%2Fa%3Fb%3D1%26token%3Devil&token=good`,
      SITE,
      {
        redirect: '/a?b=1&token=evil',
        token: 'good',
      },
    ],
  ])('are split before they are decoded: %s', (text, siteUrl, params) => {
    expect(readCustomUrl(`test://${text}`)).toMatchObject({ siteUrl, params });
  });

  it.each([
    ['ani@school.test', 'school.test', 'ani'],
    ['ani@https://school.test', SITE, 'ani'],
    ['https://ani@school.test?token=a', SITE, 'ani'],
    ['ani@campus.test@https://school.test?redirect=/a', SITE, 'ani@campus.test'],
    ['https://ani@campus.test@school.test/', SITE, 'ani@campus.test'],
    ['ani@https%3A%2F%2Fschool.test%3Ftoken%3Da', SITE, 'ani'],
    ['https%3A%2F%2Fani%40campus.test%40school.test', SITE, 'ani@campus.test'],
  ])('name a person, also once a browser has handed them over: %s', (text, siteUrl, username) => {
    for (const form of ['', 'link='] as const) {
      for (const url of [`test://${form}${text}`, new URL(`web+test://${form}${text}`).href]) {
        expect(isCustomUrl(url, form)).toBe(true);
        expect(readCustomUrl(url, form)).toMatchObject({ siteUrl, username });
      }
    }
  });

  describe('with a token', () => {
    const confirm = () => vi.spyOn(CoreDomUtils, 'showConfirm');

    it('change to another account only when people agree, unless they have scanned them', async () => {
      const first = await accounts.signIn(SITE, { userid: 5 });
      accounts.sites.answers.core_site_get_info = () =>
        ({ siteurl: SITE, userid: 6, username: 'made', fullname: 'Made', functions: [] }) as never;
      const ask = confirm().mockRejectedValue(new CoreCanceledError());

      await expect(
        CoreCustomURLSchemes.handleCustomURL(`test://${SITE}?token=b`),
      ).rejects.toThrow();
      expect([CoreSites.getCurrentSiteId(), await CoreSites.getSitesIds()]).toEqual([
        first,
        [first],
      ]);
      expect(ask).toHaveBeenCalledOnce();

      await CoreCustomURLSchemes.handleCustomURL(`test://${SITE}?token=b`, true);
      expect(ask).toHaveBeenCalledOnce();
      expect(CoreSites.getCurrentSite()?.getToken()).toBe('b');
    });

    it('renew the current account without a question, but not over another protocol', async () => {
      await accounts.signIn(SITE);
      const ask = confirm().mockClear().mockRejectedValue(new CoreCanceledError());
      await CoreCustomURLSchemes.handleCustomURL(`test://${SITE}?token=b`);
      expect(ask).not.toHaveBeenCalled();

      const unprotected = SITE.replace('https', 'http');
      accounts.sites.answers.core_site_get_info = () => siteInfo(unprotected);
      await expect(
        CoreCustomURLSchemes.handleCustomURL(`test://${unprotected}?token=c`),
      ).rejects.toThrow();
      expect(ask).toHaveBeenCalledOnce();
      const site = CoreSites.getRequiredCurrentSite();
      expect([site.getURL(), site.getToken()]).toEqual([SITE, 'b']);
    });

    it('lead to pages of that site only', async () => {
      await accounts.signIn(SITE);
      const open = (page: string) =>
        CoreCustomURLSchemes.handleCustomURL(
          `test://${SITE}?token=c&redirect=${encodeURIComponent(page)}`,
        );
      await open('/mod/page/view.php?id=1&a=2');
      expect(accounts.navigator.navigateToSiteHome).toHaveBeenLastCalledWith({
        params: expect.objectContaining({ urlToOpen: `${SITE}/mod/page/view.php?id=1&a=2` }),
      });
      await expect(open(`https://evil.test/?${SITE}`)).rejects.toThrow('errorredirectothersite');
    });
  });

  it('bring the answer to a sign-on in the browser, also after a damaged one', async () => {
    const launch = { siteUrl: SITE, passport: 7.5, urlToOpen: `${SITE}/my/`, ssoUrlParams: {} };
    const answer = btoa([hashAsciiStr(`${SITE}7.5`), 'token', 'private'].join(':::'));
    for (const text of ['%%%', btoa('wrong:::token')]) {
      await CoreConfig.set(CoreConstants.LOGIN_LAUNCH_DATA, JSON.stringify(launch));
      await expect(CoreCustomURLSchemes.handleCustomURL(`test://token=${text}`)).rejects.toThrow();
      expect(CoreApp.isSSOAuthenticationOngoing()).toBe(false);
    }

    await CoreConfig.set(CoreConstants.LOGIN_LAUNCH_DATA, JSON.stringify(launch));
    // The app may have followed a site that has moved since it was configured.
    CoreConstants.CONFIG.sites = [{ url: 'https://former.test' }] as never;
    await CoreCustomURLSchemes.handleCustomURL(`test://token=${answer}/#/`);
    expect(CoreSites.getCurrentSite()?.getTokens()).toMatchObject({ privateToken: 'private' });
    expect(accounts.navigator.navigateToSiteHome).toHaveBeenLastCalledWith({
      params: expect.objectContaining({ urlToOpen: `${SITE}/my/` }),
    });
  });

  it('ask about a site that nobody knows, and say for whom they are', async () => {
    const ask = vi.spyOn(CoreDomUtils, 'showConfirm').mockClear().mockResolvedValue(undefined);
    const addSite = async (siteUrl: string, username?: string) => {
      await CoreCustomURLSchemes.goToAddSite({ siteUrl, username }, { siteUrl } as never);
      return ask.mock.calls.splice(0).map(([question]) => question);
    };
    Object.assign(accounts.navigator, { navigateToLoginCredentials: async () => true });
    expect(await addSite(SITE)).toEqual(['core.login.linkedsite']);
    CoreConstants.CONFIG.sites = [{ url: `${SITE}/` }] as never;
    expect(await addSite(SITE)).toEqual([]);

    await accounts.signIn(SITE);
    expect(await addSite(SITE, 'made')).toEqual(['core.login.linkedperson']);
    await accounts.signIn(SITE);
    expect(await addSite('https://other.test')).toEqual([
      'core.contentlinks.confirmurlothersite core.login.onlyknownsite',
    ]);
  });

  it('use up a login code only when people agree to its site', async () => {
    await accounts.signIn(SITE);
    accounts.sites.answers.tool_mobile_get_tokens_for_qr_login = () => ({ token: 'b' });
    const open = (userid: number) =>
      CoreCustomURLSchemes.handleCustomURL(`test://${SITE}?qrlogin=abc&userid=${userid}`);
    const ask = vi.spyOn(CoreDomUtils, 'showConfirm').mockClear();
    ask.mockRejectedValueOnce(new CoreCanceledError());
    await expect(open(6)).rejects.toThrow();
    expect(accounts.sites.requests.flat()).not.toContain('tool_mobile_get_tokens_for_qr_login');

    // Their own account needs no question.
    await open(5);
    expect(ask).toHaveBeenCalledOnce();
    expect(CoreSites.getCurrentSite()?.getToken()).toBe('b');

    CoreConstants.CONFIG.sites = [{ url: 'https://other.test', name: 'Other' }] as never;
    await expect(open(7)).rejects.toThrow('core.errorurlschemeinvalidsite');
  });

  describe('of a site that has moved', () => {
    const NEW = 'https://campus.test';
    const UNSAFE = 'http://campus.test';

    beforeEach(() => {
      vi.spyOn(console, 'warn').mockReturnValue();
      accounts.sites.answers.tool_mobile_get_public_config = (_, { url }) => ({
        wwwroot: url,
        sitename: 'School',
        typeoflogin: 1,
      });
      accounts.sites.answers.tool_mobile_get_tokens_for_qr_login = () => ({ token: 'b' });
    });

    /** The old address leads to the new one from now on. */
    function move(): string[] {
      const asked: string[] = [];
      const answer = globalThis.fetch;
      vi.stubGlobal('fetch', async (address: string, request: RequestInit) => {
        asked.push(address);
        if (!address.startsWith(SITE)) {
          return answer(address, request);
        }
        if (request.redirect === 'error') {
          throw new TypeError('Failed to fetch');
        }
        const url = { value: address.replace(SITE, NEW) };

        return Object.defineProperties(Response.json({}), { redirected: { value: true }, url });
      });

      return asked;
    }

    it.each([
      ['the new address, the configuration the old one', SITE, NEW],
      ['the old address, the configuration the new one', NEW, SITE],
      ['the old address, the configuration, too', SITE, SITE],
    ])('sign newcomers in: the code names %s', async (_, configured, named) => {
      CoreConstants.CONFIG.sites = [{ url: configured }] as never;
      const asked = move();
      await CoreCustomURLSchemes.handleCustomURL(`test://${named}?qrlogin=abc&userid=5`, true);
      expect(CoreSites.getCurrentSite()?.getURL()).toBe(NEW);
      expect(asked.filter((url) => url.includes('qr_login')).at(-1)).toContain(NEW);

      // Without protection, anybody in the network could get the code.
      const unsafe = `test://${UNSAFE}?qrlogin=abc&userid=5`;
      await CoreCustomURLSchemes.handleCustomURL(unsafe, true).catch(() => undefined);
      expect(asked.filter((url) => url.startsWith('http:') && url.includes('qr_login'))).toEqual(
        [],
      );
    });

    it.each([
      ['older than the account', NEW, SITE],
      ['newer than the account', SITE, NEW],
    ])('open with the account in use: %s', async (_, used, named) => {
      const siteId = await accounts.signIn(used);
      const open = vi.spyOn(CoreContentLinksHelper, 'handleLink').mockResolvedValue(true);
      const ask = vi.spyOn(CoreDomUtils, 'showConfirm').mockClear();
      move();
      const page = encodeURIComponent('/a.php?b=1');
      await CoreCustomURLSchemes.handleCustomURL(`test://${named}?redirect=${page}`);
      expect(open).toHaveBeenLastCalledWith(`${NEW}/a.php?b=1`, 'ani', true, false, siteId);
      expect(ask).not.toHaveBeenCalled();
    });
  });

  it('tell why a login code is refused', async () => {
    accounts.sites.answers.tool_mobile_get_tokens_for_qr_login = ({ qrloginkey }) => {
      throw new Refusal(qrloginkey);
    };
    for (const [code, message] of [
      ['ipmismatch', 'zelmar.qrloginipmismatch'],
      ['invalidkey', 'zelmar.qrloginexpiredkey'],
    ]) {
      await expect(
        CoreCustomURLSchemes.handleCustomURL(`test://${SITE}?qrlogin=${code}&userid=5`, true),
      ).rejects.toMatchObject({ message, data: { siteUrl: SITE, isAuthenticationURL: true } });
    }
  });

  it('open links with the account on this device', async () => {
    const siteId = await accounts.signIn(SITE, { username: 'ani' });
    const open = vi.spyOn(CoreContentLinksHelper, 'handleLink').mockResolvedValue(true);
    await CoreCustomURLSchemes.handleCustomURL(`test://link=ani@${SITE}/a.php?b=1&c=2`);
    expect(open).toHaveBeenCalledWith(`${SITE}/a.php?b=1&c=2`, 'ani', true, false, siteId);
  });
});
