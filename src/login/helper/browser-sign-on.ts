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
  const { customurlscheme, wsservice } = CoreConstants.CONFIG;
  const { redirectData, siteId, ssoUrlParams = {} } = options;
  const passport = makePassport();
  const record: LaunchRecord = { siteUrl, passport, ...redirectData, ssoUrlParams, siteId };
  await CoreConfig.set(CoreConstants.LOGIN_LAUNCH_DATA, JSON.stringify(record));
  await noteBrowserSession(siteUrl);

  return CoreUrl.addParamsToUrl(options.launchUrl || `${siteUrl}/admin/tool/mobile/launch.php`, {
    service: options.service || wsservice,
    passport,
    urlscheme: customurlscheme,
    ...ssoUrlParams,
  });
}

/** Opens the site's sign-on page in the browser that the site wants. Answers whether that worked. */
export async function openSignOn(
  siteUrl: string,
  typeOfLogin: number,
  options: SignOnOptions,
): Promise<boolean> {
  const loading = await CoreLoadings.show();
  try {
    const url = await prepareSignOn(siteUrl, options);
    if (typeOfLogin === TypeOfLogin.EMBEDDED) {
      await CoreUtils.openInApp(url, {
        clearsessioncache: 'yes',
        closebuttoncaption: Translate.instant('core.login.cancel'),
      });
    } else {
      // The app stays open for what comes back. Firefox would close its tab.
      await CoreUtils.openInBrowser(url, { showBrowserWarning: false });
    }
    return true;
  } catch (error) {
    void CoreDomUtils.showErrorModalDefault(error, 'core.login.erroropenbrowser', true);
    return false;
  } finally {
    await loading.dismiss();
  }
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
