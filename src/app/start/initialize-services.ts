import { CoreNetwork } from '@/platform/network';
import { CoreConfig } from '@/services/config/config';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLang } from '@/services/lang/lang';
import { CoreSites } from '@/services/sites/sites';
import { CoreUpdateManager } from '@/services/updates/update-manager';

/** The last site waits for the update migrations, which may forbid it; all others start at once. */
export async function initializeServices(): Promise<void> {
  void CoreUpdateManager.initialize();
  await Promise.all([
    CoreConfig.initialize(),
    CoreUpdateManager.donePromise.then(() => CoreSites.initialize()),
    CoreLang.initialize(),
    CoreNetwork.initialize(),
    CoreDomUtils.initialize(),
    CoreCronDelegate.initialize(),
  ]);
}
