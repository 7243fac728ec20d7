import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreLoginHelper } from '../login-helper';
import { CoreCustomURLSchemesHandleError } from './custom-url-request';
import { CoreCustomURLSchemes } from './zelmar-custom-url-schemes';

/** Opens a code that somebody without an account has scanned. When the site refuses it, they can sign in otherwise. */
export async function openScannedUrl(url: string): Promise<void> {
  try {
    await CoreCustomURLSchemes.handleCustomURL(url, true);
  } catch (failure) {
    const isRefusal =
      failure instanceof CoreCustomURLSchemesHandleError &&
      failure.data?.isAuthenticationURL &&
      !CoreDomUtils.isCanceledError(failure.error);
    CoreCustomURLSchemes.treatHandleCustomURLError(
      isRefusal ? await offerPassword(failure) : failure,
    );
  }
}

async function offerPassword({
  error,
  data,
}: CoreCustomURLSchemesHandleError): Promise<CoreCustomURLSchemesHandleError> {
  const loading = await CoreLoadings.show();
  const isOffered = await CoreUtils.ignoreErrors(openPasswordForm(data!.siteUrl), false);
  await loading.dismiss();
  const hint = Translate.instant('core.login.youcanstillconnectwithcredentials');

  return new CoreCustomURLSchemesHandleError(
    isOffered ? CoreErrorHelper.addTextToError(error, `<br><br>${hint}`) : error,
    data,
  );
}

async function openPasswordForm(siteUrl: string): Promise<boolean> {
  const siteCheck = await CoreSites.checkSite(siteUrl);
  await CoreSites.checkApplication(siteCheck.config);

  return (
    !CoreLoginHelper.isSSOLoginNeeded(siteCheck.code) &&
    CoreNavigator.navigateToLoginCredentials({ siteCheck })
  );
}
