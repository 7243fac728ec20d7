import { enableProdMode } from '@angular/core';
import { platformBrowser } from '@angular/platform-browser';

import { CoreConstants } from '@/services/constants';
import { CoreQRScan } from '@/services/device/qr-scan';
import { loadDialogs, startTheRest } from './after-first-screen';
import { firstScreen } from './app.component';
import { AppModule } from './app.module';

export { firstScreen };

/** In which the first screen gets its contents, undisturbed. */
const REST = 1000;
/** Whatever keeps the first screen from coming, the rest starts after this time. */
const LONGEST_WAIT = 10_000;

/** Resolves when the first screen is there and has come to rest. */
export async function startFramework(): Promise<void> {
  if (CoreConstants.BUILD.isProduction) {
    enableProdMode();
  }
  if (CoreConstants.BUILD.isTesting) {
    (await import('./testing-access')).offerServicesToTests();
  }
  await platformBrowser().bootstrapModule(AppModule);
  // Somebody may go on as soon as the first screen is there. It doesn't wait for these.
  void import('@/services/navigation/follow-screens').then((m) => m.followScreens());
  void import('@/services/navigation/keep-focus').then((m) => m.keepFocus());

  await Promise.race([firstScreen, wait(LONGEST_WAIT)]);
  void CoreQRScan.initialize();
  if (!navigator.serviceWorker?.controller) {
    // Not all of the app is stored yet.
    void loadDialogs();
  }
  await wait(REST);
  void startTheRest();
}

function wait(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
