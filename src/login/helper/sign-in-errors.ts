import { CoreConstants } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { type CoreErrorDebug, CoreSiteError, type CoreWSError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreApp } from '@/services/navigation/app';
import { noteBrowserSession } from '@/services/sites/browser-sessions';
import { requireDone } from '@/services/sites/failures';
import type { CoreUnauthenticatedSite } from '@/services/sites/unauthenticated-site';
import { CoreWS } from '@/services/sites/ws';
import { CoreUtils } from '@/services/util/utils';
import { APP_UNSUPPORTED_CHURN, MAKER_WEBSITE_URL } from '../constants';

const STANDARD_APP_URL = `${MAKER_WEBSITE_URL}/app`;
const CORVANE_APP = { android: 'example.corvane.mobile', ios: 'id0000000000' };

/** Shows the dialog that fits a failed sign-in. */
export async function showSignInError(
  siteUrl: string,
  error: unknown,
  username?: string,
  password?: string,
): Promise<void> {
  const message = CoreErrorHelper.getErrorMessageFromError(error) ?? '';

  switch ((error as { errorcode?: string } | undefined)?.errorcode) {
    case 'forcepasswordchangenotice':
      return leadToNewPassword(siteUrl, message);
    case 'usernotconfirmed':
      return showNotConfirmed(siteUrl, undefined, username, password);
    case 'connecttotavrekapp':
      return showStandardApp(message);
    case 'connecttocorvaneapp':
      return showCorvaneApp(message);
    case 'invalidlogin':
      return showInvalidLogin(error);
    default:
      await CoreDomUtils.showErrorModal(error);
  }
}

export async function showInvalidLogin(error: unknown): Promise<void> {
  const details = error instanceof CoreSiteError ? error.debug?.details : undefined;
  await CoreDomUtils.showErrorModal(details || error);
}

/** Tells that the site wants people to use the standard app. */
export function showStandardApp(message: string): Promise<void> {
  return showOtherApp(message, {
    ...CoreConstants.CONFIG.appstores,
    mobile: STANDARD_APP_URL,
    default: STANDARD_APP_URL,
  });
}

/** Tells that the site wants people to use the app of the Corvane edition. */
export function showCorvaneApp(message: string): Promise<void> {
  return showOtherApp(message, CORVANE_APP);
}

function showOtherApp(message: string, stores: Record<string, string>): Promise<void> {
  return CoreDomUtils.showDownloadAppNoticeModal(message, CoreApp.getAppStoreUrl(stores));
}

/** People choose the new password on the site's own page. */
export async function leadToNewPassword(siteUrl: string, message: string): Promise<void> {
  const alert = await CoreDomUtils.showAlert(Translate.instant('core.notice'), message);
  await alert.onDidDismiss();
  await noteBrowserSession(siteUrl);
  await CoreUtils.openInApp(`${siteUrl}/login/change_password.php`);
}

/** Tells that the address of somebody's e-mail has to be confirmed, and offers to send the link again. */
export async function showNotConfirmed(
  siteUrl: string,
  email?: string,
  username?: string,
  password?: string,
): Promise<void> {
  const title = Translate.instant('core.login.mustconfirm');
  const message = email
    ? Translate.instant('core.login.emailconfirmsent', { $a: email })
    : Translate.instant('core.login.emailconfirmsentnoemail');
  if (!username || !password || !(await canResendEmail(siteUrl))) {
    await CoreDomUtils.showAlert(title, message);
    return;
  }

  try {
    await CoreDomUtils.showConfirm(
      message,
      title,
      Translate.instant('core.login.resendemail'),
      Translate.instant('core.close'),
    );
    const isSent = await CoreDomUtils.showOperationModals('core.sending', true, async () => {
      await resendEmail(siteUrl, username, password);
      return true;
    });
    if (isSent) {
      await CoreDomUtils.showAlertTranslated('core.success', 'core.login.emailconfirmsentsuccess');
    }
  } catch (error) {
    await CoreDomUtils.showErrorModal(error);
  }
}

async function resendEmail(siteUrl: string, username: string, password: string): Promise<void> {
  const login = { username, password };
  requireDone(await CoreWS.callAjax('core_auth_resend_confirmation_email', login, { siteUrl }));
}

/** Whether the site can send the link again. An empty request tells: only sites that can will miss something in it. */
export async function canResendEmail(siteUrl: string): Promise<boolean> {
  const nothing = {} as { username: string; password: string };
  try {
    await CoreWS.callAjax('core_auth_resend_confirmation_email', nothing, { siteUrl });
    return true;
  } catch (error) {
    return (error as CoreWSError).errorcode === 'invalidparameter';
  }
}

/** Tells that the site doesn't let this app in, and offers its own pages. */
export async function showAppUnsupported(
  siteUrl: string,
  site?: CoreUnauthenticatedSite,
  debug?: CoreErrorDebug,
): Promise<void> {
  const name = (await site?.getSiteName()) || siteUrl;

  await CoreDomUtils.showAlertWithOptions({
    header: Translate.instant('core.login.unsupportedsite'),
    message: Translate.instant('core.login.unsupportedsitemessage', { site: name }),
    buttons: [
      { text: Translate.instant('core.cancel'), role: 'cancel' },
      {
        text: Translate.instant('core.openinbrowser'),
        handler: () => openSiteInstead(site?.getURL() ?? siteUrl, debug),
      },
    ],
  });
}

export async function openSiteInstead(siteUrl: string, debug?: CoreErrorDebug): Promise<void> {
  CoreEvents.trigger(APP_UNSUPPORTED_CHURN, { siteUrl, debug });
  await CoreUtils.openInBrowser(siteUrl, { showBrowserWarning: false });
}
