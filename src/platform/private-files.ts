import { Injectable } from '@angular/core';

import { makeSingleton } from './singleton';
import { isWorkerRefused } from './worker-refusal';

const LONGEST_WAIT = 20_000;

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

  /** Whether pages can load the files now. The service worker needs a moment when the app is opened for the first time. */
  isServed(): boolean {
    return !!navigator.serviceWorker?.controller;
  }

  /** Whether that can't come. Files have to be shown from their site then. */
  isNeverServed(): boolean {
    return !this.isServed() && isWorkerRefused();
  }

  /** Resolves when pages can load the files. Fails when that doesn't come. */
  async ready(): Promise<void> {
    if (this.isServed()) {
      return;
    }
    await new Promise<void>((resolve, reject) => {
      navigator.serviceWorker?.addEventListener('controllerchange', () => resolve(), {
        once: true,
      });
      const longestWait = this.isNeverServed() ? 0 : LONGEST_WAIT;
      setTimeout(() => reject(new Error('Nothing serves the files')), longestWait);
    });
  }

  /** Where the service worker serves the files. */
  getBaseUrl(): string {
    return new URL('_files/', document.baseURI).href;
  }
}

export const PrivateFiles = makeSingleton(PrivateFilesProvider);
