import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreFile } from '@/services/files/file';
import type { CoreLocalFile } from '@/services/util/utils';

/** The files that other apps have handed over, for each account. They go with it. */
@Injectable({ providedIn: 'root' })
export class CoreSharedFilesProvider {
  getSiteSharedFilesDirPath(siteId: string): string {
    return `sites/${siteId}/shared`;
  }

  getSiteSharedFiles(siteId: string): Promise<CoreLocalFile[]> {
    return CoreFile.getFiles(this.getSiteSharedFilesDirPath(siteId));
  }

  /** Keeps a file under that name, in place of one that has it. */
  storeFileInSite(file: File, name: string, siteId: string): Promise<CoreLocalFile> {
    return CoreFile.writeFile(`${this.getSiteSharedFilesDirPath(siteId)}/${name}`, file);
  }
}

export const CoreSharedFiles = makeSingleton(CoreSharedFilesProvider);
