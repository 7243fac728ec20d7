import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { SiteClock } from '@/services/time/site-clock';
import { type CoreRatingItemSet, keyOfSet, RATING, setOfKey } from './rating-offline';
import type { CoreRatingItemRating, CoreRatingPlaceParams } from './rating.contract';

declare global {
  interface CoreEventsData {
    core_rating_saved: CoreRatingItemSet;
    core_rating_synced: CoreRatingItemSet;
  }
}

export const RATINGS_SYNCED = 'core_rating_synced';

/** A rated item. */
export interface CoreRatedItem extends CoreRatingItemSet {
  itemId: number;
  scaleId: number;
  /** Who has made it. */
  userId: number;
  aggregateMethod: number;
}

/** What people give to what others have made. */
@Injectable({ providedIn: 'root' })
export class CoreRatingProvider {
  /** A rating waits on this device. */
  static readonly RATING_SAVED_EVENT = 'core_rating_saved';

  /** Who has given what to an item. */
  async getItemRatings(
    contextLevel: string,
    instanceId: number,
    component: string,
    ratingArea: string,
    itemId: number,
    scaleId: number,
    sort?: string,
    _courseId?: number,
    siteId?: string,
  ): Promise<CoreRatingItemRating[]> {
    const site = await CoreSites.getSite(siteId);
    const place = toPlace({ contextLevel, instanceId, component, ratingArea, itemId });
    const { ratings } = await site.read(
      'core_rating_get_item_ratings',
      { ...place, scaleid: scaleId, ...(sort && { sort }) },
      // Whoever opens the list wants to know how things are now.
      { readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST },
    );

    return ratings;
  }

  /** Gives a rating in place of the former one; null takes it back. Answers false when it waits for a connection. */
  async addRating(
    item: CoreRatedItem,
    rating: number | null,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    const place = toPlace(item);
    const set = keyOfSet(item);
    const { state } = await CoreOfflineSend.run(RATING, {
      siteId,
      id: JSON.stringify(place),
      group: set,
      data: {
        ...place,
        scaleid: item.scaleId,
        rateduserid: item.userId,
        aggregation: item.aggregateMethod,
        rating,
        time: (await SiteClock.of(siteId)).now,
      },
      onNews: (outcome) =>
        CoreEvents.trigger(
          outcome === 'waiting' ? CoreRatingProvider.RATING_SAVED_EVENT : RATINGS_SYNCED,
          setOfKey(set),
          siteId,
        ),
    });
    if (state === 'stored') {
      CoreEvents.trigger(CoreRatingProvider.RATING_SAVED_EVENT, setOfKey(set), siteId);
    }

    return state === 'sent';
  }

  /** What waits for a connection: the rating, or null for one that is taken back. Nothing when there is none. */
  async getWaitingRating(
    item: RatingPlace,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<{ rating: number | null; problem: string | null } | undefined> {
    const id = JSON.stringify(toPlace(item));
    const entry = await CoreOfflineSend.getEntry(RATING, siteId, id);

    return entry && { rating: entry.data.rating, problem: entry.problem };
  }
}

export const CoreRating = makeSingleton(CoreRatingProvider);

type RatingPlace = Pick<
  CoreRatedItem,
  'contextLevel' | 'instanceId' | 'component' | 'ratingArea' | 'itemId'
>;

/** The item as the site names it. */
function toPlace(item: RatingPlace): CoreRatingPlaceParams {
  return {
    contextlevel: item.contextLevel,
    instanceid: item.instanceId,
    component: item.component,
    ratingarea: item.ratingArea,
    itemid: item.itemId,
  };
}
