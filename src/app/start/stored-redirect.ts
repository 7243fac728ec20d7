import { CoreApp } from '@/services/navigation/app';
import { CoreUpdateManager } from '@/services/updates/update-manager';

/** The update migrations may send people elsewhere than where they were. */
export async function consumeStoredRedirect(): Promise<void> {
  await CoreUpdateManager.donePromise;
  await CoreApp.consumeStorageRedirect();
}
