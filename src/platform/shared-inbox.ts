import { Injectable } from '@angular/core';

import { makeSingleton } from './singleton';

/** Under which the service worker (`public/sw.js`) keeps them. */
const CACHE = 'shared';

/** What came together. */
export interface SharedDelivery {
  id: string;
  files: File[];
}

/** What other apps have handed over through the device's "share" menu. It waits here until somebody says what to do. */
@Injectable({ providedIn: 'root' })
export class SharedInboxProvider {
  async hasFiles(): Promise<boolean> {
    return (await this.getRequests()).length > 0;
  }

  /** What has waited longest. */
  async getNext(): Promise<SharedDelivery | undefined> {
    const requests = await this.getRequests();
    if (!requests.length) {
      return undefined;
    }
    const id = deliveryOf(requests[0]);
    const cache = await caches.open(CACHE);
    const files = requests
      .filter((request) => deliveryOf(request) === id)
      .map(async (request) => {
        const name = new URL(request.url).searchParams.get('name') ?? '';
        const blob = await (await cache.match(request))!.blob();

        return new File([blob], name, { type: blob.type });
      });

    return { id, files: await Promise.all(files) };
  }

  async remove({ id }: SharedDelivery): Promise<void> {
    const cache = await caches.open(CACHE);
    const requests = (await this.getRequests()).filter((request) => deliveryOf(request) === id);
    await Promise.all(requests.map((request) => cache.delete(request)));
  }

  async clear(): Promise<void> {
    await globalThis.caches?.delete(CACHE);
  }

  private async getRequests(): Promise<readonly Request[]> {
    return (await globalThis.caches?.has(CACHE)) ? (await caches.open(CACHE)).keys() : [];
  }
}

export const SharedInbox = makeSingleton(SharedInboxProvider);

/** Its files lie in a folder of their own. */
const deliveryOf = ({ url }: Request) => new URL('.', url).href;
