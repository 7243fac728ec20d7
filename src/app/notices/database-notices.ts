import { isOpenedFromOutside } from '@/platform/waiting-way-in';
import type { CoreDbConnection } from '@/services/db/connection';
import type { CoreDbState } from '@/services/db/messages';
import { showNotice } from './notice';

/**
 * Says where the databases are while they aren't here, and brings them back. The page below stays as it is: what people
 * have typed is there again when the notice goes.
 */
export function watchDatabases(databases: CoreDbConnection): void {
  let close = () => {};
  let isWayIn = isOpenedFromOutside();

  databases.state.subscribe((state) => {
    if (state === 'starting') {
      return;
    }
    if (state === 'elsewhere' && isWayIn) {
      // The other tab is asleep, else it would have opened the address.
      isWayIn = false;
      databases.takeOver();
      return;
    }
    close();
    close = showStateNotice(state, databases);
  });
  // A tapped notification brings one tab to the front, and opens there.
  navigator.serviceWorker?.addEventListener('message', ({ data }) => {
    if (data === 'notification tapped' && databases.state.value === 'elsewhere') {
      databases.takeOver();
    }
  });
}

function showStateNotice(state: CoreDbState, databases: CoreDbConnection): () => void {
  const takeOver = () => databases.takeOver();

  switch (state) {
    case 'elsewhere':
      return showNotice({
        title: 'core.start.othertab',
        text: 'core.start.othertabtext',
        action: { label: 'core.start.usehere', run: takeOver },
      });
    case 'failed':
      return showNotice({
        title: 'core.start.nodata',
        text: 'core.start.nodatatext',
        action: { label: 'core.start.tryagain', run: takeOver },
        details: databases.failure,
      });
    case 'unsupported':
      return showNotice({
        title: 'core.start.unsupported',
        text: isSecureContext ? 'core.start.unsupportedtext' : 'core.start.insecuretext',
      });
    default:
      return () => {};
  }
}
