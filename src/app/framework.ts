import { enableProdMode } from '@angular/core';
import { platformBrowser } from '@angular/platform-browser';

import { CoreConstants } from '@/services/constants';
import { AppModule } from './app.module';

/** Resolves when every start function has ended. */
export async function startFramework(): Promise<void> {
  if (CoreConstants.BUILD.isProduction) {
    enableProdMode();
  }
  if (CoreConstants.BUILD.isTesting) {
    (await import('./testing-access')).offerServicesToTests();
  }
  await platformBrowser().bootstrapModule(AppModule);
}
