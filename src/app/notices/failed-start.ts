import { CoreLogger } from '@/services/util/logger';
import { showNotice } from './notice';

/** Nothing but this notice can tell people why there is no first screen. */
export function showFailedStart(error: unknown): void {
  CoreLogger.getInstance('main').error('The app could not start', error);

  showNotice({
    title: 'core.start.failed',
    text: 'core.start.failedtext',
    action: { label: 'core.start.tryagain', run: () => location.reload() },
    details: String(error),
  });
}
