/*
 * Checks the counts that features keep per site, and the scanner for QR codes, both through their
 * singletons. The counter test is a single sequence: each expectation rests on the calls before
 * it. The scanner tests put a double in place of the camera, whose `scan` each test can let hang
 * or fail. Views and the handler of addresses are registered by the tests themselves.
 */
import { TestBed } from '@angular/core/testing';

import { QrScannerProvider } from '@/platform/qr-scanner';
import { CorePushNotificationsDelegate } from '@/services/delegates/push-notifications-delegate';
import { CoreCanceledError } from '@/services/errors/errors';
import { CorePushNotifications } from './push-notifications';
import { CoreQRScan } from './qr-scan';

describe('CorePushNotifications', () => {
  it('adds up the latest counts of each site', async () => {
    await CorePushNotifications.updateAddonCounter('of an earlier version', 7, 'a');
    // As long as the features load, all counts are taken.
    expect(await CorePushNotifications.getSiteCounter('a')).toBe(7);
    CorePushNotificationsDelegate.registerCounterHandler('messages');
    CorePushNotificationsDelegate.registerCounterHandler('notifications');
    // The 7 belongs to a name that neither handler registered, so it no longer counts.
    expect(await CorePushNotifications.getSiteCounter('a')).toBe(0);

    await CorePushNotifications.updateAddonCounter('messages', 5, 'a');
    await CorePushNotifications.updateAddonCounter('messages', 2, 'a');
    await CorePushNotifications.updateAddonCounter('notifications', 3, 'a');
    await CorePushNotifications.updateAddonCounter('messages', 9, 'b');
    // A later count replaces the earlier one of the same name: 2 + 3 = 5, not 5 + 2 + 3 = 10. The
    // 9 belongs to the other site.
    expect(await CorePushNotifications.getSiteCounter('a')).toBe(5);

    await CorePushNotifications.deleteSiteCounters('a');
    // Counted before that.
    await CorePushNotifications.updateAddonCounter('messages', 1, 'a');
    // A late count must not bring back a site whose counters were deleted, so this is 0 and not 1.
    expect(await CorePushNotifications.getSiteCounter('a')).toBe(0);
    expect(await CorePushNotifications.getSiteCounter('b')).toBe(9);
  });
});

describe('CoreQRScan', () => {
  const scan = vi.fn<QrScannerProvider['scan']>();

  beforeEach(() => {
    // Built on the real prototype without running its constructor; the two own properties hide the
    // methods of the same name.
    const camera: QrScannerProvider = Object.create(QrScannerProvider.prototype, {
      hasCamera: { value: async () => true },
      scan: { value: scan },
    });
    TestBed.configureTestingModule({
      providers: [{ provide: QrScannerProvider, useValue: camera }],
    });
  });

  it('is offered when there is a camera and a view for it', async () => {
    CoreQRScan.registerView(async () => 'text');
    // A view alone isn't enough: the camera is asked asynchronously, while this answer is
    // immediate, so `initialize` has to finish first.
    expect(CoreQRScan.canScanQR()).toBe(false);
    await CoreQRScan.initialize();
    expect(CoreQRScan.canScanQR()).toBe(true);
  });

  it('opens addresses of its own schemes and answers any other text', async () => {
    const handler = {
      // Its failure must end in `treatHandleCustomURLError`, and the scan still resolves.
      isCustomURL: (url: string) => url.startsWith('app://'),
      handleCustomURL: vi.fn().mockRejectedValue('refused'),
      treatHandleCustomURLError: vi.fn(),
    };
    CoreQRScan.registerUrlHandler(handler);

    // One text for each outcome: an address for the caller, one for the handler, an empty text and
    // no text. The last three all answer undefined.
    const texts = ['https://site.example', 'app://site.example', '', undefined];
    const answers = [];
    for (const text of texts) {
      CoreQRScan.registerView(async () => text);
      answers.push(await CoreQRScan.scanQRWithUrlHandling());
    }

    expect(answers).toEqual(['https://site.example', undefined, undefined, undefined]);
    expect(handler.handleCustomURL).toHaveBeenCalledExactlyOnceWith('app://site.example');
    expect(handler.treatHandleCustomURLError).toHaveBeenCalledWith('refused');
  });

  it('tells a cancelled scan from one that failed', async () => {
    const picture = document.createElement('div');
    // This scan settles only when its signal is aborted. Awaiting it before `stopScanQR` would
    // therefore hang the test.
    scan.mockImplementation(
      (_, signal) =>
        new Promise((_resolve, reject) =>
          signal.addEventListener('abort', () => reject(signal.reason)),
        ),
    );
    const cancelled = CoreQRScan.startScanQR(picture);
    CoreQRScan.stopScanQR();
    await expect(cancelled).rejects.toBeInstanceOf(CoreCanceledError);

    // Browsers reject with this name when the camera is refused. People get a text about it, not a
    // silent cancellation.
    scan.mockRejectedValue(new DOMException('No', 'NotAllowedError'));
    await expect(CoreQRScan.startScanQR(picture)).rejects.toThrow('core.cameranotallowed');
  });
});
