import { CoreConfig } from '@/services/config/config';
import { type CoreAppConfig, CoreConstants } from '@/services/constants';
import { hashAsciiStr } from '@/services/util/hash';
import { CoreUtils } from '@/services/util/utils';
import { Refusal, TestSites } from '@/testing/site';
import { TypeOfLogin } from '../constants';
import { CoreLoginHelper } from '../login-helper';

const SITE = 'https://school.test';
const redirect = { redirectPath: '/course/5', urlToOpen: `${SITE}/page` };

describe('Signing in with a browser', () => {
  let url: URL;
  let passport: string;

  beforeEach(async () => {
    CoreConstants.CONFIG = {
      customurlscheme: 'test',
      wsservice: 'mobile',
    } as Partial<CoreAppConfig> as CoreAppConfig;
    url = new URL(
      await CoreLoginHelper.prepareForSSOLogin(SITE, undefined, undefined, redirect, {
        oauthsso: '3',
      }),
    );
    passport = url.searchParams.get('passport')!;
  });

  const answer = (siteUrl: string, ...tokens: string[]) =>
    CoreLoginHelper.validateBrowserSSOLogin(
      [hashAsciiStr(siteUrl + passport), ...tokens].join(':::'),
    );

  it('tells the site all that it needs for its answer', () => {
    expect(url.origin + url.pathname).toBe(`${SITE}/admin/tool/mobile/launch.php`);
    expect(Object.fromEntries(url.searchParams)).toEqual({
      service: 'mobile',
      passport,
      urlscheme: 'test',
      oauthsso: '3',
    });
    expect(Number(passport)).toBeGreaterThanOrEqual(0);
    expect(Number(passport)).toBeLessThan(1000);
  });

  it('leaves the app open, whatever the browser would let it do', async () => {
    vi.spyOn(CoreUtils, 'openInBrowser').mockResolvedValue();
    const close = vi.spyOn(window, 'close').mockReturnValue();
    await CoreLoginHelper.openBrowserForSSOLogin(SITE, TypeOfLogin.BROWSER);
    expect(CoreUtils.openInBrowser).toHaveBeenCalledOnce();
    expect(close).not.toHaveBeenCalled();
  });

  it('takes the answer to the newest launch, once', async () => {
    await expect(answer(SITE, 'token', 'private')).resolves.toEqual({
      siteUrl: SITE,
      token: 'token',
      privateToken: 'private',
      ...redirect,
      ssoUrlParams: { oauthsso: '3' },
    });
    await expect(answer(SITE, 'token')).rejects.toThrow();
  });

  it('fetches the tokens for a key, but only when the answer belongs to the launch', async () => {
    const sites = new TestSites();
    sites.answers.tool_mobile_get_tokens_for_launch = ({ loginkey, passport: given }) => {
      if (loginkey !== 'once:abc' || given !== passport) {
        throw new Refusal('invalidkey');
      }
      return { token: 'token', privatetoken: 'private' };
    };
    const launch = await CoreConfig.get(CoreConstants.LOGIN_LAUNCH_DATA);
    await expect(answer('https://other.test', 'once:abc')).rejects.toThrow();
    expect(sites.requests).toEqual([]);

    await CoreConfig.set(CoreConstants.LOGIN_LAUNCH_DATA, launch);
    await expect(answer(SITE, 'once:abc')).resolves.toMatchObject({
      siteUrl: SITE,
      token: 'token',
      privateToken: 'private',
      ...redirect,
    });
    await CoreConfig.set(CoreConstants.LOGIN_LAUNCH_DATA, launch);
    await expect(answer(SITE, 'once:used')).rejects.toMatchObject({
      message: 'core.login.signonexpired',
      data: { siteUrl: SITE },
    });
  });

  it('takes the answer of a site that knows itself by the other protocol', async () => {
    const siteUrl = 'http://school.test';
    expect(await answer(siteUrl, 'token')).toMatchObject({ siteUrl, privateToken: undefined });
  });

  it.each(['https://other.test', `${SITE}/sub`])(
    'refuses an answer signed for %s, and the launch is over',
    async (siteUrl) => {
      await expect(answer(siteUrl, 'token')).rejects.toThrow('core.unexpectederror');
      await expect(answer(SITE, 'token')).rejects.toThrow();
    },
  );
});
