import { startDatabases } from '@/services/db/connection';
import { CoreLogger } from '@/services/util/logger';
import { loadConfiguration } from './configuration';
import { watchDatabases } from './notices/database-notices';
import { showFailedStart } from './notices/failed-start';
import { guessLanguage } from './notices/notice';
import { registerServiceWorker } from './service-worker';

// This file and what it imports stay small: the databases open while the framework is still loading.
guessLanguage();
watchDatabases(startDatabases());

// Also after a failed start: the next version of the app may be the cure.
start()
  .catch(showFailedStart)
  .then(registerServiceWorker)
  .catch((error) => CoreLogger.getInstance('main').warn('The app will not work offline', error));

async function start(): Promise<void> {
  const [{ startFramework }] = await Promise.all([import('./framework'), loadConfiguration()]);
  await startFramework();
}
