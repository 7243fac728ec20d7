import { WaysIn } from '@/platform/ways-in';
import { startDatabases } from '@/services/db/connection';
import { CoreQRScan } from '@/services/device/qr-scan';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { isCustomUrl } from './custom-url';

/** Opens the addresses of the app's own schemes, scanned ones too. What does that loads when the first one comes. */
export function watchWaysIn(): void {
  CoreQRScan.registerUrlHandler({
    isCustomURL: isCustomUrl,
    handleCustomURL: async (url) => (await load()).handleCustomURL(url, true),
    treatHandleCustomURLError: (error) => void showFailure(error),
  });
  WaysIn.watch(
    () => startDatabases().state.value !== 'elsewhere',
    (url) => {
      if (isCustomUrl(url)) {
        CoreEvents.trigger(CoreEvents.APP_LAUNCHED_URL, { url });
        void open(url);
      }
    },
  );
}

async function open(url: string): Promise<void> {
  try {
    await (await load()).handleCustomURL(url);
  } catch (error) {
    await showFailure(error);
  }
}

async function showFailure(error: unknown): Promise<void> {
  try {
    (await load()).treatHandleCustomURLError(error);
  } catch (notLoaded) {
    await CoreDomUtils.showErrorModal(notLoaded);
  }
}

async function load() {
  return (await import('./zelmar-custom-url-schemes')).CoreCustomURLSchemes;
}
