import { CoreConfig } from '@/services/config/config';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreQRScan } from '@/services/device/qr-scan';
import { Translate } from '@/services/lang/translate';
import { CoreUrl } from '@/services/text/url';
import { FAQ_QRCODE_IMAGE_HTML, QRCODE_INFO_DONE } from '../constants';

/** Tells where people find the code, until they have seen enough of it. Fails when they give up. */
export async function explainQRCode(): Promise<void> {
  if (await CoreConfig.get(QRCODE_INFO_DONE, 0)) {
    return;
  }

  const $image = `<div class="text-center">${FAQ_QRCODE_IMAGE_HTML}</div>`;
  const isEnough = await CoreDomUtils.showPrompt(
    Translate.instant('core.login.faqwhereisqrcodeanswer', { $image }),
    Translate.instant('core.login.faqwhereisqrcode'),
    Translate.instant('core.dontshowagain'),
    'checkbox',
    { okText: Translate.instant('core.next'), cancelText: Translate.instant('core.cancel') },
  );
  if (isEnough) {
    await CoreConfig.set(QRCODE_INFO_DONE, 1);
  }
}

/** Scans a code with which a site signs people in. */
export async function scanSignInCode(): Promise<void> {
  const text = await CoreQRScan.scanQRWithUrlHandling();
  if (!text) {
    return;
  }

  const protocol = CoreUrl.getUrlProtocol(text);
  await CoreDomUtils.showErrorModal(
    protocol && !['http', 'https'].includes(protocol)
      ? Translate.instant('core.errorurlschemeinvalidscheme', { $a: text })
      : Translate.instant('core.login.errorqrnoscheme'),
  );
}
