import { Injectable } from '@angular/core';

import { makeSingleton } from './singleton';

/** The browser's private file system. What lies in its folder "files" is served by the service worker at `_files/`. */
@Injectable({ providedIn: 'root' })
export class PrivateFilesProvider {
  isAvailable(): boolean {
    return !!navigator.storage?.getDirectory;
  }

  /** The folder of the app's files. */
  async getRoot(): Promise<FileSystemDirectoryHandle> {
    const storage = await navigator.storage.getDirectory();

    return storage.getDirectoryHandle('files', { create: true });
  }

  /** Where the service worker serves the files. */
  getBaseUrl(): string {
    return new URL('_files/', document.baseURI).href;
  }
}

export const PrivateFiles = makeSingleton(PrivateFilesProvider);
