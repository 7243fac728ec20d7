import { Injectable } from '@angular/core';

import { makeSingleton } from './singleton';

/** Under which the service worker (`public/sw.js`) keeps them. */
const CACHE = 'shared';

/** What other apps have handed over through the device's "share" menu. It waits here until somebody says what to do. */
@Injectable({ providedIn: 'root' })
export class SharedInboxProvider {
  async hasFiles(): Promise<boolean> {
    return !!(await globalThis.caches?.has(CACHE));
  }

  async getFiles(): Promise<File[]> {
    if (!(await this.hasFiles())) {
      return [];
    }
    const cache = await caches.open(CACHE);
    const requests = await cache.keys();

    return Promise.all(
      requests.map(async (request) => {
        const name = new URL(request.url).searchParams.get('name') ?? '';
        const blob = await (await cache.match(request))!.blob();

        return new File([blob], name, { type: blob.type });
      }),
    );
  }

  async clear(): Promise<void> {
    await globalThis.caches?.delete(CACHE);
  }
}

export const SharedInbox = makeSingleton(SharedInboxProvider);
