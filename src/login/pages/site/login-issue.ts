import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreAlertButton } from '@/services/dialogs/alert';
import { CoreSupport } from '@/services/dialogs/support';
import { CorePublicSupportConfig } from '@/services/dialogs/support-config';
import { CoreLoginError, CoreSiteError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreLoginHelper } from '../../login-helper';

/** Tells why the app can't connect to a site, and who can help. */
export async function showLoginIssue(
  url: string,
  error: unknown,
  showHelp: () => Promise<void>,
): Promise<void> {
  const { supportConfig, debug }: Partial<CoreSiteError> =
    error instanceof CoreSiteError ? error : {};
  const site =
    supportConfig instanceof CorePublicSupportConfig ? supportConfig.getSite() : undefined;
  if (error instanceof CoreSiteError && CoreLoginHelper.isAppUnsupportedError(error)) {
    // What was typed may lack its protocol.
    return CoreLoginHelper.showAppUnsupportedModal(error.siteUrl ?? url, site, debug);
  }

  const buttons: CoreAlertButton[] = [{ text: Translate.instant('core.tryagain'), role: 'cancel' }];
  const header = Translate.instant('core.cannotconnect');
  if (supportConfig?.canContactSupport()) {
    const message = debug && `Error: ${debug.code}\n\n${debug.details}`;
    buttons.push({
      text: Translate.instant('core.contactsupport'),
      handler: () => CoreSupport.contact({ supportConfig, subject: header, message }),
    });
  } else if (!site) {
    buttons.push({
      text: Translate.instant('core.needhelp'),
      cssClass: 'core-login-need-help',
      handler: showHelp,
    });
  }

  const details = '<div class="core-error-accordion-container"></div>';
  const message = CoreDomUtils.getErrorMessage(error) || Translate.instant('core.sitenotfoundhelp');
  const alert = await CoreDomUtils.showAlertWithOptions({
    header: (error instanceof CoreLoginError && error.title) || header,
    message: debug ? `<p>${message}</p>${details}` : message,
    buttons,
  });
  const container = alert.element.querySelector<HTMLElement>('.core-error-accordion-container');
  if (debug && container) {
    const { CoreErrorAccordion } = await import('@/services/dialogs/error-accordion');
    CoreErrorAccordion.render(container, debug.code, debug.details);
  }
}
