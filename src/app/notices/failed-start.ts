import { CoreLogger } from '@/services/util/logger';
import { showNotice } from './notice';

let hasFailed = false;
let isBack = false;

// Safari ends all loading when a page is left, and shows that same page when people come back.
window.addEventListener('pageshow', ({ persisted }) => {
  isBack ||= persisted;
  if (isBack && hasFailed) {
    location.reload();
  }
});

/** Nothing but this notice can tell people why there is no first screen. */
export function showFailedStart(error: unknown): void {
  CoreLogger.getInstance('main').error('The app could not start', error);
  if (isBack) {
    // It may have failed only because it was left.
    location.reload();
    return;
  }

  showNotice({
    title: 'core.start.failed',
    text: 'core.start.failedtext',
    action: { label: 'core.start.tryagain', run: () => location.reload() },
    details: String(error),
  });
  hasFailed = true;
}
