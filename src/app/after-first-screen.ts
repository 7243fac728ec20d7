import { CorePlatform } from '@/platform/platform';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreFeatures } from '@/services/features/features';
import { CoreLang } from '@/services/lang/lang';
import { CoreSites } from '@/services/sites/sites';
import { notePresentAccounts } from '@/services/sites/stored-sites';
import { CoreLogger } from '@/services/util/logger';
import { CoreUtils } from '@/services/util/utils';
import { keepIconsOfFirstVisit } from './first-visit-icons';

/**
 * Starts what the first screen can do without, once that is there. Services that open here must also work when somebody
 * calls them before.
 */
export async function startTheRest(): Promise<void> {
  try {
    CoreLang.loadFallbacks();
    await Promise.all([
      sendWhatWaits(),
      CoreFeatures.load(),
      loadDialogs(),
      startFiles(),
      startNotifications(),
      CoreSites.dropLeftTokens(),
      notePresentAccounts(),
      prepareFrames(),
      keepIconsOfFirstVisit(),
      import('@/services/packages/packages').then((m) => m.CorePackages.initialize()),
      import('@/services/dialogs/toasts').then((m) => m.CoreToasts.prepare()),
      import('./last-menu/keep-menu').then((m) => m.keepLastMenu()),
      import('@/ui/form-controls/select-lists').then((m) => m.prepareSelectLists()),
      import('@/ui/form-controls/lead-to-faults').then((m) => m.leadToFaults()),
      import('@/ui/format-text/copied-contents').then((m) => m.keepKeysOfFiles()),
    ]);
  } catch (error) {
    CoreLogger.getInstance('main').warn('Not everything could be started', error);
  }
}

/** Dialogs must be there to tell that the connection is gone. */
export async function loadDialogs(): Promise<void> {
  await CoreUtils.ignoreErrors(
    Promise.all([
      import('@/services/dialogs/alert'),
      import('@/services/dialogs/error-accordion'),
      import('@/ui/format-text/prepare-content'),
      // Safari opens windows only right after a tap, which can't wait for this.
      import('@/services/util/pages-outside'),
    ]),
  );
}

/** What was written without a connection doesn't wait for its turn. */
async function sendWhatWaits(): Promise<void> {
  const { isAnythingUnsent } = await import('@/services/sync/left-unsent');
  if (await isAnythingUnsent()) {
    CoreCronDelegate.catchUp();
  }
}

async function startFiles(): Promise<void> {
  const [{ CoreFile }, { CoreFilepool }] = await Promise.all([
    import('@/services/files/file'),
    import('@/services/files/filepool'),
  ]);
  await CoreFilepool.initialize();
  const { warnIfFull } = await import('@/settings/full-device');
  await warnIfFull();
  // What is left takes some space until the next start.
  await CoreFile.clearTmpFolder().catch(() => undefined);
  await CoreFile.clearDeletedSitesFolder(await CoreSites.getSitesIds());
}

async function startNotifications(): Promise<void> {
  const { CoreLocalNotifications } = await import('@/services/device/local-notifications');
  await CoreLocalNotifications.initialize();
  const { PushRegistration } = await import('@/services/device/push-registration');
  await PushRegistration.initialize();
}

/** Only the web view of iOS needs scripts for its frames. */
async function prepareFrames(): Promise<void> {
  await CorePlatform.ready();
  if (CorePlatform.isIOS()) {
    const { CoreIframeUtils } = await import('@/services/device/iframe-utils');
    CoreIframeUtils.injectiOSScripts(window);
  }
}
