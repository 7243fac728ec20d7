import { CorePlatform } from '@/platform/platform';
import { CoreUpdateManager } from '@/services/updates/update-manager';

export function watchFilesFolder(): void {
  CoreUpdateManager.registerHandler({
    // Phones may give the app another folder with an update.
    getFilesFolder: async () => {
      if (!CorePlatform.isIOS() && !CorePlatform.isAndroid()) {
        return '';
      }
      const { CoreFile } = await import('@/services/files/file');
      return CoreFile.getBasePath();
    },
  });
}
