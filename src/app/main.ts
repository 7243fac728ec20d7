import { startDatabases } from '@/services/db/connection';
import { CoreLogger } from '@/services/util/logger';
import { loadConfiguration } from './configuration';
import { drawLastMenu } from './last-menu/menu-drawing';
import { watchDatabases } from './notices/database-notices';
import { showFailedStart } from './notices/failed-start';
import { guessLanguage } from './notices/notice';
import { registerServiceWorker } from './service-worker';

/** For the first screen, in milliseconds. */
const LONGEST_WAIT = 2000;

// A page that holds the app in a frame could lead people in it, unseen and without a tap.
if (top !== window) {
  document.body.hidden = true;
} else if (document.documentElement.className !== 'old-browser') {
  // Else `check-browser.js` has told people so.
  begin();
}

/** This file and what it imports stay small: it runs while the framework is still loading. */
function begin(): void {
  guessLanguage();
  drawLastMenu();
  preloadTexts(document.documentElement.lang);

  // Also after a failed start: the next version of the app may be the cure.
  start()
    .catch(showFailedStart)
    .then(registerServiceWorker)
    .catch((error) => CoreLogger.getInstance('main').warn('The app will not work offline', error));
}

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
  const databases = startDatabases(waitForFirstScreen(loading));
  watchDatabases(databases);

  const [[{ startFramework }]] = await Promise.all([loading, databases.ready]);
  await startFramework();
}

/** Never fails, and doesn't wait for ever: whatever keeps the screen from coming may need the databases. */
async function waitForFirstScreen(
  loading: Promise<[typeof import('./framework'), void]>,
): Promise<void> {
  await Promise.race([
    loading.then(([{ firstScreen }]) => firstScreen).catch(() => undefined),
    new Promise((resolve) => setTimeout(resolve, LONGEST_WAIT)),
  ]);
}
