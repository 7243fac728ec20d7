import { CoreLogger } from '@/services/util/logger';
import { showNotice } from './notice';

/**
 * Whether somebody has left the page while the app was opening. Phones and Safari end all loading then, and show that same page
 * when people come back.
 */
let wasLeft = false;
document.addEventListener('visibilitychange', () => (wasLeft = true));
addEventListener('pageshow', ({ persisted }) => (wasLeft ||= persisted));

/** Nothing but this notice can tell people why there is no first screen. */
export function showFailedStart(error: unknown): void {
  CoreLogger.getInstance('main').error('The app could not start', error);
  // Loading may end before the page is left.
  addEventListener('pageshow', ({ persisted }) => persisted && location.reload());
  if (wasLeft) {
    return reloadWhenSeen();
  }

  if (error instanceof SyntaxError || error instanceof TypeError) {
    // `check-browser.js` looks whether the browser has kept half of a script, as if it hadn't come at all.
    document.querySelector('script[type=module]')?.dispatchEvent(new Event('error'));
  }
  showNotice({
    title: 'core.start.failed',
    text: 'core.start.failedtext',
    action: { label: 'core.start.tryagain', run: () => location.reload() },
    details: String(error),
  });
}

function reloadWhenSeen(): void {
  if (document.hidden) {
    document.addEventListener('visibilitychange', () => location.reload(), { once: true });
  } else {
    location.reload();
  }
}
