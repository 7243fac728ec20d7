import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { type CoreLoadingHandle, CoreLoadings } from '@/services/dialogs/loadings';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { conditionOf, siteError } from '@/services/sites/failures';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { readRedirect } from '../helper/redirect';
import type { CoreLoginMethod } from '../login-helper';
import { ZelmarBiometricLogin } from './biometric-login';
import { LOGIN_METHODS } from './methods';

/** Accounts whose prompt has failed. The first one may have come by itself, and was only closed. */
const failed = new Set<string>();

/** The way into an account by finger or face, if its person has chosen it. */
export async function getBiometricLogin(site: CoreSite): Promise<CoreLoginMethod[]> {
  const method = await ZelmarBiometricLogin.getBiometricMethodAvailable();
  if (!method || !(await ZelmarBiometricLogin.canShowBiometricLogin(site))) {
    return [];
  }
  const { login, icon } = LOGIN_METHODS[method];

  return [{ name: Translate.instant(login), icon, action: () => openBiometricLogin(site) }];
}

/** Whoever doesn't get in stays with the form. */
async function openBiometricLogin(site: CoreSite): Promise<void> {
  const loading = await CoreLoadings.show('zelmar.biometriclogindescription', true);
  try {
    await signIn(site, loading).finally(() => loading.dismiss());
  } catch (error) {
    await CoreDomUtils.showErrorModal(error);
  }
}

async function signIn(site: CoreSite, loading: CoreLoadingHandle): Promise<void> {
  const redirect = readRedirect();
  const tokens = await loading.cancelable(() => ZelmarBiometricLogin.login(site));
  if (!tokens) {
    if (failed.has(site.id)) {
      throw new CoreError(Translate.instant('zelmar.biometricloginfailed'));
    }
    failed.add(site.id);
    return;
  }
  failed.delete(site.id);
  const login = { siteUrl: site.getURL(), ...tokens };
  // The site may have ended the session meanwhile. Until it has taken the token, the account stays as it is.
  const found = await loading.cancelable(() => CoreSites.identify(login).catch(explain));
  await CoreSites.addSite(found, site.id);
  await CoreNavigator.navigateToSiteHome({ params: redirect });
}

function explain(error: unknown): never {
  throw conditionOf(error) === 'sessionended'
    ? new CoreError(Translate.instant('zelmar.biometricloginsessionended'))
    : siteError(error);
}
