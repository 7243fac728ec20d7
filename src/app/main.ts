import { enableProdMode } from '@angular/core';
import { platformBrowser } from '@angular/platform-browser';

import { CoreConstants } from '@/services/constants';
import { startDatabases } from '@/services/db/connection';
import { CoreLogger } from '@/services/util/logger';
import { AppModule } from './app.module';
import { loadConfiguration } from './configuration';
import { watchDatabases } from './notices/database-notices';
import { showFailedStart } from './notices/failed-start';
import { guessLanguage } from './notices/notice';
import { registerServiceWorker } from './service-worker';

guessLanguage();
// The databases open while the rest is still loading.
watchDatabases(startDatabases());

// Also after a failed start: the next version of the app may be the cure.
start()
  .catch(showFailedStart)
  .then(registerServiceWorker)
  .catch((error) => CoreLogger.getInstance('main').warn('The app will not work offline', error));

async function start(): Promise<void> {
  await loadConfiguration();
  if (CoreConstants.BUILD.isProduction) {
    enableProdMode();
  }
  if (CoreConstants.BUILD.isTesting) {
    (await import('./testing-access')).offerServicesToTests();
  }
  await platformBrowser().bootstrapModule(AppModule);
}
