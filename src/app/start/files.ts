import { CorePlatform } from '@/platform/platform';
import type { CoreFilepoolProvider } from '@/services/files/filepool';
import { CoreStartup } from '@/services/startup';
import { CoreUpdateManager } from '@/services/updates/update-manager';

export function prepareFiles(): void {
  CoreUpdateManager.registerHandler({
    // Phones may give the app another folder with an update.
    getFilesFolder: async () =>
      CorePlatform.isIOS() || CorePlatform.isAndroid() ? (await loadFiles()).getBasePath() : '',
  });
  void CoreStartup.donePromise
    .then(async () => (await loadFiles()).clearTmpFolder())
    .catch(() => {
      // What is left takes some space until the next start.
    });
}

/** Comes beside the other services: the first screen of somebody new shows no files. */
export async function loadFilepool(): Promise<CoreFilepoolProvider> {
  return (await import('@/services/files/filepool')).CoreFilepool;
}

const loadFiles = async () => (await import('@/services/files/file')).CoreFile;
