import { Injectable } from '@angular/core';

import { SharedInbox } from '@/platform/shared-inbox';
import { makeSingleton } from '@/platform/singleton';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreCanceledError, CoreError } from '@/services/errors/errors';
import { CoreFile } from '@/services/files/file';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { toFileName } from '@/services/files/file-paths';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import type { CoreLocalFile } from '@/services/util/utils';
import { CoreSharedFiles } from './shared-files';

/** Takes in what other apps hand over, and lets people use it. */
@Injectable({ providedIn: 'root' })
export class CoreSharedFilesHelperProvider {
  /** Part of the start: the app opens anew whenever somebody shares files with it. */
  async initialize(): Promise<void> {
    if (!(await SharedInbox.hasFiles())) {
      return;
    }
    if (!(await CoreSites.getSitesIds()).length) {
      await SharedInbox.clear();
      await CoreDomUtils.showErrorModal('core.sharedfiles.errorreceivefilenosites', true);
      return;
    }
    await this.goToChooseSite();
  }

  /** Asks whether to keep the files that wait, and for which account. */
  async goToChooseSite(): Promise<void> {
    const path = 'settings/sharedfiles/choosesite';
    await (CoreSites.isLoggedIn()
      ? CoreNavigator.navigateToSitePath(path)
      : CoreNavigator.navigate(`/${path}`));
  }

  /** Keeps files for an account. With `replaces`, those of the same names go; else the new ones get other names. */
  async storeSharedFilesInSite(files: File[], siteId: string, replaces = false): Promise<void> {
    const folder = CoreSharedFiles.getSiteSharedFilesDirPath(siteId);
    const stored = new Set<string>();
    for (const file of files) {
      const ownName = toFileName(file.name);
      // Some apps give all files the same name: those that come together never replace each other.
      const name =
        replaces && !stored.has(ownName)
          ? ownName
          : await CoreFile.getUniqueNameInFolder(folder, file.name);
      await CoreSharedFiles.storeFileInSite(file, name, siteId);
      stored.add(name);
    }
  }

  /** Lets somebody choose one of the shared files. It stays there, so whoever uses it takes a copy. */
  async pickSharedFile(mimetypes: string[] = []): Promise<CoreLocalFile> {
    const { CoreSharedFilesListModalComponent } = await import('./list-modal');
    const file = await CoreModals.openModal<CoreLocalFile>({
      component: CoreSharedFilesListModalComponent,
      componentProps: { mimetypes, pick: true },
      cssClass: 'core-modal-fullscreen',
    });
    if (!file) {
      throw new CoreCanceledError();
    }
    const problem = CoreFileUploader.isInvalidMimetype(mimetypes, file.fullPath);
    if (problem) {
      throw new CoreError(problem);
    }

    return file;
  }
}

export const CoreSharedFilesHelper = makeSingleton(CoreSharedFilesHelperProvider);
