import { NgModule, provideAppInitializer } from '@angular/core';

import { SharedInbox } from '@/platform/shared-inbox';
import { CORE_FILE_SOURCES, type CoreFileSource } from '@/services/files/file-sources';

/** Offers what other apps have shared wherever people choose a file. */
const sharedFiles: CoreFileSource = {
  title: 'core.sharedfiles.sharedfiles',
  icon: 'fas-folder',
  async hasFiles(siteId) {
    const { CoreSharedFiles } = await import('./shared-files');

    return !!siteId && (await CoreSharedFiles.getSiteSharedFiles(siteId)).length > 0;
  },
  async pick(mimetypes) {
    const { CoreSharedFilesHelper } = await import('./shared-files-helper');
    const { CoreFile } = await import('@/services/files/file');

    return CoreFile.readFile(await CoreSharedFilesHelper.pickSharedFile(mimetypes));
  },
};

@NgModule({
  providers: [
    { provide: CORE_FILE_SOURCES, useValue: sharedFiles, multi: true },
    provideAppInitializer(async () => {
      if (await SharedInbox.hasFiles()) {
        const { CoreSharedFilesHelper } = await import('./shared-files-helper');
        await CoreSharedFilesHelper.initialize();
      }
    }),
  ],
})
export class CoreSharedFilesModule {}
