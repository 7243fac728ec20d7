import { Injectable } from '@angular/core';

import { makeSingleton } from './singleton';
import { isWorkerAllowed } from './worker-permission';

/** On slow lines, the whole app takes a while to come when it is opened for the first time. */
const LONGEST_WAIT = 60_000;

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

  /**
   * Whether that comes. Where it doesn't, files have to be shown from their site. Browsers forget a first service worker that
   * couldn't store the app, such as on a device with little room.
   */
  async isEverServed(): Promise<boolean> {
    return (
      this.isServed() ||
      ((await isWorkerAllowed) && !!(await navigator.serviceWorker.getRegistration()))
    );
  }

  /** Resolves when pages can load the files. Fails when that doesn't come. */
  async ready(): Promise<void> {
    if (!(await this.isEverServed())) {
      throw new Error('Nothing serves the files');
    }
    if (this.isServed()) {
      return;
    }
    await new Promise<void>((resolve, reject) => {
      navigator.serviceWorker?.addEventListener('controllerchange', () => resolve(), {
        once: true,
      });
      setTimeout(() => reject(new Error('Nothing serves the files')), LONGEST_WAIT);
    });
  }

  /**
   * Says whose files open by their address, as pages of their own: the folders of these accounts. What the app itself shows
   * doesn't depend on it. Each account has an entry of its own, since a full device can only delete.
   */
  async setOwners(accounts: string[]): Promise<void> {
    this.tellOpening();
    const cache = await globalThis.caches?.open('files');
    if (!cache) {
      return;
    }
    const entry = (account: string) => new URL(`owners?id=${account}`, document.baseURI).href;
    const wanted = accounts.map(entry);
    const noted = (await cache.keys('owners', { ignoreSearch: true })).map(({ url }) => url);
    const left = noted.filter((url) => url.startsWith(entry('')) && !wanted.includes(url));
    await Promise.all(left.map((url) => cache.delete(url)));
    // The list of a former version. It may name somebody who has left, and there may be no room for the new entries.
    await cache.delete('owners');
    const missing = wanted.filter((url) => !noted.includes(url));
    await Promise.all(missing.map((url) => cache.put(url, new Response())));
  }

  /** Tells the service worker which account is about to open a file in the app, or that none is. */
  tellOpening(account?: string): void {
    navigator.serviceWorker?.controller?.postMessage({ opensFileOf: account });
  }

  /** Where the service worker serves the files. */
  getBaseUrl(): string {
    return new URL('_files/', document.baseURI).href;
  }
}

export const PrivateFiles = makeSingleton(PrivateFilesProvider);
