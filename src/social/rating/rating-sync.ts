import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { CoreSyncBaseProvider, type CoreSyncResult } from '@/services/sync/sync-base';
import { CoreRatingProvider, RATINGS_SYNCED } from './rating';
import { type CoreRatingItemSet, RATING, setOfKey } from './rating-offline';

/** Sends the ratings that wait for a connection. */
@Injectable({ providedIn: 'root' })
export class CoreRatingSyncProvider extends CoreSyncBaseProvider {
  /** Nothing waits any more for the items of a set. */
  static readonly SYNCED_EVENT = RATINGS_SYNCED;

  constructor() {
    super('core_rating');
  }

  /**
   * Sends the ratings of one kind of item, such as the posts of forums: all of them, or those of one context or of one
   * set of items. With `force` also what the site has refused before.
   */
  async syncRatings(
    component: string,
    ratingArea: string,
    contextLevel?: string,
    instanceId?: number,
    itemSetId?: number,
    options: { siteId?: string; force?: boolean } = {},
  ): Promise<CoreSyncResult> {
    const { siteId = CoreSites.getCurrentSiteId(), force } = options;
    const wanted = Object.entries({ component, ratingArea, contextLevel, instanceId, itemSetId });
    const keys = await this.getWaitingSets(siteId, (set) =>
      wanted.every(([name, value]) => value == null || set[name as keyof typeof set] === value),
    );
    const results = await Promise.all(keys.map((key) => this.syncSet(key, siteId, force)));

    return {
      updated: results.some(({ updated }) => updated),
      warnings: results.flatMap(({ warnings }) => warnings),
    };
  }

  /** The same for all ratings of an account. */
  async syncAllRatings(siteId: string, force?: boolean): Promise<void> {
    await this.syncAll(siteId, [RATING], (key) => this.syncSet(key, siteId, force));
  }

  private async syncSet(key: string, siteId: string, force?: boolean): Promise<CoreSyncResult> {
    const result = await this.syncItem(key, siteId, [RATING], force);
    const waiting = await CoreOfflineSend.getEntries(RATING, siteId, key);
    // What still waits tells itself why.
    const problems = waiting.map(({ problem }) => problem);
    const remarks = new Set(result.warnings.filter((warning) => !problems.includes(warning)));
    if (remarks.size && siteId === CoreSites.getCurrentSiteId()) {
      void CoreToasts.show({ message: [...remarks].join(' ') });
    }
    const { SYNCED_EVENT } = CoreRatingSyncProvider;
    CoreEvents.trigger(
      waiting.length ? CoreRatingProvider.RATING_SAVED_EVENT : SYNCED_EVENT,
      setOfKey(key),
      siteId,
    );

    return { ...result, warnings: result.warnings.filter((warning) => !remarks.has(warning)) };
  }

  private async getWaitingSets(
    siteId: string,
    isWanted: (set: CoreRatingItemSet) => boolean,
  ): Promise<string[]> {
    const entries = await CoreOfflineSend.getEntries(RATING, siteId);

    return [...new Set(entries.map(({ group }) => group))].filter((key) => isWanted(setOfKey(key)));
  }
}

export const CoreRatingSync = makeSingleton(CoreRatingSyncProvider);
