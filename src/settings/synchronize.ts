import { CoreNetwork } from '@/platform/network';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreSettingsHelper } from './settings-helper';

/** The key of what keeps people from synchronising now, if anything does. */
export function findSyncObstacle(savesData: boolean): string | undefined {
  if (!CoreNetwork.isOnline()) {
    return 'core.settings.connecttosync';
  }

  return savesData && CoreNetwork.isNetworkAccessLimited()
    ? 'core.settings.connectwifitosync'
    : undefined;
}

/** Synchronises an account and says how it went; a failure only to those who still look at the page. */
export async function synchronizeAndTell(siteId: string, isLeft: () => boolean): Promise<void> {
  try {
    await CoreSettingsHelper.synchronizeSite(false, siteId);
    await CoreToasts.show({ message: 'core.settings.sitesynccompleted', translateMessage: true });
  } catch (error) {
    if (!isLeft()) {
      await CoreDomUtils.showErrorModalDefault(error, 'core.settings.sitesyncfailed', true);
    }
  }
}
