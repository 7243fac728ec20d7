import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { Translate } from '@/services/lang/translate';
import { noteBrowserSession } from '@/services/sites/browser-sessions';
import type { CoreSiteIdentityProvider } from '@/services/sites/public-config.contract';
import type { CoreRedirectData } from '@/services/sites/redirect';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { TypeOfLogin } from '../constants';

/** What the app remembers of a sign-on in the browser until the site's answer arrives. */
export interface LaunchRecord extends CoreRedirectData {
  siteUrl: string;
  passport: number;
  ssoUrlParams: Record<string, unknown>;
  /** The account that somebody signs in to again. */
  siteId?: string;
}

/** What a sign-on in the browser may be told beside the site. */
export interface SignOnOptions {
  service?: string;
  launchUrl?: string;
  redirectData?: CoreRedirectData;
  ssoUrlParams?: Record<string, unknown>;
  /** The account that somebody signs in to again. */
  siteId?: string;
}

/** The address at which the site signs people in for the app. Only the answer to the newest one is accepted. */
export async function prepareSignOn(siteUrl: string, options: SignOnOptions): Promise<string> {
  const { url, isNoted } = startSignOn(siteUrl, options);
  await isNoted;

  return url;
}

/** Opens the site's sign-on page in the browser that the site wants. Answers whether that worked. */
export async function openSignOn(
  siteUrl: string,
  typeOfLogin: number,
  options: SignOnOptions,
): Promise<boolean> {
  const loading = await CoreLoadings.show();
  try {
    const { url, isNoted } = startSignOn(siteUrl, options);
    // Safari opens windows only right after the tap, so this waits for nothing.
    await Promise.all([openPage(url, typeOfLogin), isNoted]);
    return true;
  } catch (error) {
    void CoreDomUtils.showErrorModalDefault(error, 'core.login.erroropenbrowser', true);
    return false;
  } finally {
    await loading.dismiss();
  }
}

/** The address, and when the app is ready for the answer: long before people have signed in there. */
function startSignOn(
  siteUrl: string,
  options: SignOnOptions,
): { url: string; isNoted: Promise<unknown> } {
  const { customurlscheme, wsservice } = CoreConstants.CONFIG;
  const { redirectData, siteId, ssoUrlParams = {} } = options;
  const passport = makePassport();
  const record: LaunchRecord = { siteUrl, passport, ...redirectData, ssoUrlParams, siteId };

  return {
    url: CoreUrl.addParamsToUrl(options.launchUrl || `${siteUrl}/admin/tool/mobile/launch.php`, {
      service: options.service || wsservice,
      passport,
      urlscheme: customurlscheme,
      ...ssoUrlParams,
    }),
    isNoted: Promise.all([
      CoreConfig.set(CoreConstants.LOGIN_LAUNCH_DATA, JSON.stringify(record)),
      noteBrowserSession(siteUrl),
    ]),
  };
}

function openPage(url: string, typeOfLogin: number): Promise<void> {
  return typeOfLogin === TypeOfLogin.EMBEDDED
    ? CoreUtils.openInApp(url, {
        clearsessioncache: 'yes',
        closebuttoncaption: Translate.instant('core.login.cancel'),
      })
    : // The app stays open for what comes back. Firefox would close its tab.
      CoreUtils.openInBrowser(url, { showBrowserWarning: false });
}

/** The number by which a site knows an identity provider, as text. */
export function providerIdOf(provider?: CoreSiteIdentityProvider): string | undefined {
  return CoreUrl.extractUrlParams(provider?.url)['id'];
}

/** A number from 0 to 1000, as sites expect it, that nobody can guess: an answer without it isn't accepted. */
function makePassport(): number {
  const [high, low] = crypto.getRandomValues(new Uint32Array(2));

  return (((high >>> 11) * 2 ** 32 + low) / 2 ** 53) * 1000;
}
