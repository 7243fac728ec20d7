import { CoreQRScan } from '@/services/device/qr-scan';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import { CoreUrl } from '@/services/text/url';
import { isCustomUrl } from '../../custom-urls/custom-url';
import { CoreLoginHelper } from '../../login-helper';

/** Reads the address of a site from a QR code. Tells why when the code holds none that can be used. */
export async function scanSite(): Promise<string | undefined> {
  const text = await CoreQRScan.scanQR();
  if (!text) {
    return undefined;
  }
  if (isCustomUrl(text)) {
    const { openScannedUrl } = await import('../../custom-urls/open-scanned-url');
    await openScannedUrl(text);
    return undefined;
  }

  const protocol = CoreUrl.getUrlProtocol(text);
  if (protocol && !CoreUrl.isHttpURL(text)) {
    const $a = CoreUrl.removeUrlParts(text, 'query');
    await CoreDomUtils.showErrorModal(
      Translate.instant('core.errorurlschemeinvalidscheme', { $a }),
    );
  } else if (await CoreLoginHelper.isSiteUrlAllowed(text)) {
    return text;
  } else {
    await CoreDomUtils.showErrorModal('core.errorurlschemeinvalidsite', true);
  }

  return undefined;
}
