import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreCanceledError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import type { CoreAuthenticatedSite } from '@/services/sites/authenticated-site';
import { CoreSites } from '@/services/sites/sites';
import { escapeMarkup } from '@/services/text/typed-text';
import { signOutOnSite } from '../helper/sign-out-on-site';

/**
 * Somebody wanted to sign in again, but the browser knows another person. Fails unless they want to go on as that one. As
 * long as nobody signs out on the site, each new try ends like this.
 */
export async function askAboutOtherPerson(
  siteId: string,
  found: CoreAuthenticatedSite,
): Promise<void> {
  const [wanted] = await CoreSites.getSites([siteId]);
  if (!wanted) {
    return;
  }

  const { fullname } = found.infos!;
  const names = { wanted: escapeMarkup(wanted.fullname), found: escapeMarkup(fullname) };
  let isWanted = false;
  const alert = await CoreDomUtils.showAlertWithOptions({
    message: Translate.instant('core.login.otherperson', names),
    buttons: [
      { text: Translate.instant('core.cancel'), role: 'cancel' },
      {
        text: Translate.instant('core.login.goonas', { found: fullname }),
        handler: () => {
          isWanted = true;
        },
      },
      {
        text: Translate.instant('core.login.signoutonsite'),
        handler: () =>
          void signOutOnSite(found.siteUrl).catch((error) => CoreDomUtils.showErrorModal(error)),
      },
    ],
  });
  await alert.onDidDismiss();
  if (!isWanted) {
    throw new CoreCanceledError();
  }
}
