import { CoreQRScan } from '@/services/device/qr-scan';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoginHelper } from '../../login-helper';
import { scanSite } from './scan-site';

describe('A scanned code', () => {
  it.each([
    ['https://school.test', 'https://school.test', undefined],
    ['https://other.test', undefined, 'core.errorurlschemeinvalidsite'],
    ['otherapp://school.test?token=abc', undefined, 'core.errorurlschemeinvalidscheme'],
    [undefined, undefined, undefined],
  ])('with %s leads to %s', async (text, siteUrl, message) => {
    vi.spyOn(CoreQRScan, 'scanQR').mockResolvedValue(text);
    vi.spyOn(CoreLoginHelper, 'isSiteUrlAllowed').mockImplementation(async (url) =>
      url.includes('school'),
    );
    const showError = vi.spyOn(CoreDomUtils, 'showErrorModal').mockResolvedValue(undefined);

    expect(await scanSite()).toBe(siteUrl);
    expect(showError.mock.calls[0]?.[0]).toBe(message);
  });
});
