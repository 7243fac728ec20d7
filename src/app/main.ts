import { readStartCopy } from '@/services/config/start-copy';
import { startDatabases } from '@/services/db/connection';
import { CoreLogger } from '@/services/util/logger';
import { loadConfiguration } from './configuration';
import { watchDatabases } from './notices/database-notices';
import { showFailedStart } from './notices/failed-start';
import { guessLanguage } from './notices/notice';
import { registerServiceWorker } from './service-worker';

// This file and what it imports stay small: it runs while the framework is still loading.
guessLanguage();
preloadTexts(document.documentElement.lang);

// Also after a failed start: the next version of the app may be the cure.
start()
  .catch(showFailedStart)
  .then(registerServiceWorker)
  .catch((error) => CoreLogger.getInstance('main').warn('The app will not work offline', error));

/** Few people have chosen another language than their browser's. */
function preloadTexts(language: string): void {
  document.head.append(
    Object.assign(document.createElement('link'), {
      rel: 'preload',
      as: 'fetch',
      crossOrigin: 'anonymous',
      href: `assets/lang/${language}.json`,
    }),
  );
}

async function start(): Promise<void> {
  const loading = Promise.all([import('./framework'), loadConfiguration()]);
  if (!isSignedIn()) {
    // Then the first screen can do without the databases, and its scripts come first.
    await loading.catch(() => undefined);
  }
  watchDatabases(startDatabases());

  const [{ startFramework }] = await loading;
  await startFramework();
}

function isSignedIn(): boolean {
  return !!readStartCopy()?.['current_site_id'];
}
