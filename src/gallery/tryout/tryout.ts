import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { CoreSyncBaseProvider, type CoreSyncResult } from '@/services/sync/sync-base';
import { withItem } from '@/services/sync/with-item';
import type { TryoutWork } from './tryout.contract';

export const TRYOUT_SYNCED = 'tryout_synced';

/** A text with files that somebody sends to the site. */
export const TRYOUT_WORK: CoreOfflineWork<{ text: string }, { id: number }> = {
  name: 'tryout_work',
  send: ({ data, write, uploadFiles }) =>
    write(
      'local_tryout_add_work',
      async () => ({ text: data.text, draftid: await uploadFiles() }),
      {
        change: ({ id }, params) => ({
          function: 'local_tryout_update_work',
          params: { id, ...params },
        }),
      },
    ),
  getItemId: ({ id }) => id,
  updateAnswers: ({ site, id, data: { text }, files }) =>
    site.updateAnswers('local_tryout_get_works', {}, ({ works }) => ({
      works: withItem(works, id, () => ({ id, text, files })),
    })),
};

/** All of them are sent together. */
export const TRYOUT_GROUP = 'tryout';

const WORKS_KEY = 'GalleryTryout:works';

/** What a feature with offline work needs beside its form: reading, and sending what waits. */
@Injectable({ providedIn: 'root' })
export class TryoutProvider extends CoreSyncBaseProvider {
  constructor() {
    super('gallery_tryout');
  }

  async getWorks(siteId: string): Promise<TryoutWork[]> {
    const site = await CoreSites.getSite(siteId);

    return (await site.read('local_tryout_get_works', {}, { cacheKey: WORKS_KEY })).works;
  }

  async sync(siteId: string, force = false): Promise<CoreSyncResult> {
    const result = await this.syncItem(TRYOUT_GROUP, siteId, [TRYOUT_WORK], force);
    if (result.updated) {
      CoreEvents.trigger(TRYOUT_SYNCED, {}, siteId);
    }

    return result;
  }

  override async invalidate(_id: string, siteId: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(WORKS_KEY);
  }
}

export const Tryout = makeSingleton(TryoutProvider);
