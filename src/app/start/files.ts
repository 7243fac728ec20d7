import { CorePlatform } from '@/platform/platform';
import { CoreFile } from '@/services/files/file';
import { CoreStartup } from '@/services/startup';
import { CoreUpdateManager } from '@/services/updates/update-manager';

export function prepareFiles(): void {
  CoreUpdateManager.registerHandler({
    // Phones may give the app another folder with an update.
    getFilesFolder: async () =>
      CorePlatform.isIOS() || CorePlatform.isAndroid() ? CoreFile.getBasePath() : '',
  });
  void CoreStartup.donePromise
    .then(() => CoreFile.clearTmpFolder())
    .catch(() => {
      // What is left takes some space until the next start.
    });
}
