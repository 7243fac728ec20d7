import { CoreNetwork } from '@/platform/network';
import { CoreConfig } from '@/services/config/config';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { CoreQRScan } from '@/services/device/qr-scan';
import { CoreLang } from '@/services/lang/lang';
import { CoreSites } from '@/services/sites/sites';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUpdateManager } from '@/services/updates/update-manager';
import { loadFilepool } from './files';

/** The last site waits for the update migrations, which may forbid it; all others start at once. */
export async function initializeServices(): Promise<void> {
  await Promise.all([
    CoreConfig.initialize(),
    loadFilepool().then((filepool) => filepool.initialize()),
    CoreSites.initialize(),
    CoreLang.initialize(),
    CoreLocalNotifications.initialize(),
    CoreNetwork.initialize(),
    CoreUpdateManager.initialize(),
    CoreTimeUtils.initialize(),
    CoreQRScan.initialize(),
    CoreDomUtils.initialize(),
    CoreCronDelegate.initialize(),
  ]);
}
