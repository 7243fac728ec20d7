import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import type { SiteAnswerOf, SiteParams } from '@/services/sites/protocol.contract';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import type { CoreUnsentWork } from '@/services/sync/sync-base';
import { whenDone } from '@/services/time/site-clock';
import type { CoreRatingInfo, CoreRatingItemInfo, CoreRatingPlaceParams } from './rating.contract';

declare global {
  interface CoreEventsData {
    core_rating_changed: CoreRatingPlaceParams & { item: CoreRatingItemInfo };
  }
}

/** The site has taken a rating, and tells what all of them make together now. */
export const RATING_CHANGED = 'core_rating_changed';

/** A rating that somebody gives, changes or takes back. */
export const RATING: CoreOfflineWork<
  SiteParams<'core_rating_add_rating'>,
  SiteAnswerOf<'core_rating_add_rating'>
> = {
  name: 'core_rating',
  // All answers of a feature that tell of rated items tell of their ratings in the same way.
  updateAnswers: ({ site, data: { component, ratingarea, itemid }, answer }) =>
    site.updateRelatedAnswers<{ ratinginfo?: CoreRatingInfo }>(
      `${component}_get_`,
      `"itemid":${itemid}`,
      (rated) => {
        const { ratinginfo: info } = rated;
        const update = (item: CoreRatingItemInfo) =>
          item.itemid === itemid ? withNews(item, answer) : item;

        return info?.ratingarea === ratingarea
          ? { ...rated, ratinginfo: { ...info, ratings: info.ratings.map(update) } }
          : rated;
      },
    ),
  getTitle: ({ rating }) =>
    `${Translate.instant('core.rating.yourrating')}: ${rating ?? Translate.instant('core.rating.notrated')}`,
  getRemark: ({ overtaken }) =>
    overtaken ? Translate.instant('core.rating.overtaken') : undefined,
  async send({ site, data: { time, ...data }, write }) {
    const item = await write('core_rating_add_rating', async (former) => ({
      ...data,
      ...(await whenDone(site, time, former)),
    }));
    const { contextlevel, instanceid, component, ratingarea, itemid } = data;
    const place = { contextlevel, instanceid, component, ratingarea, itemid };
    CoreEvents.trigger(RATING_CHANGED, { ...place, item }, site.id);

    return item;
  },
};

/** Rated items that belong together, such as the posts of a discussion. */
export interface CoreRatingItemSet {
  component: string;
  ratingArea: string;
  contextLevel: string;
  instanceId: number;
  itemSetId: number;
}

/** Under which the ratings of a set wait. */
export function keyOfSet(set: CoreRatingItemSet): string {
  const { component, ratingArea, contextLevel, instanceId, itemSetId } = set;

  return JSON.stringify([component, ratingArea, contextLevel, instanceId, itemSetId]);
}

export function setOfKey(key: string): CoreRatingItemSet {
  const [component, ratingArea, contextLevel, instanceId, itemSetId] = JSON.parse(key);

  return { component, ratingArea, contextLevel, instanceId, itemSetId };
}

/** The site leaves out the rating of who has taken it back. */
export const withNews = (
  item: CoreRatingItemInfo,
  { overtaken, ...news }: SiteAnswerOf<'core_rating_add_rating'>,
) => ({
  ...item,
  rating: undefined,
  ...news,
});

/** Ratings that the site doesn't know yet. */
@Injectable({ providedIn: 'root' })
export class CoreRatingOfflineProvider {
  /** Whether any wait for the items of a set. */
  async hasRatings(
    component: string,
    ratingArea: string,
    contextLevel: string,
    instanceId: number,
    itemSetId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    const key = keyOfSet({ component, ratingArea, contextLevel, instanceId, itemSetId });

    return (await CoreOfflineSend.getEntries(RATING, siteId, key)).length > 0;
  }

  /** Those that wait for the items of one context, such as the posts of a forum. */
  async getUnsent(
    wanted: Pick<CoreRatingItemSet, 'component' | 'instanceId'>,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreUnsentWork[]> {
    const entries = await CoreOfflineSend.getEntries(RATING, siteId);
    const isWanted = ({ component, instanceId }: CoreRatingItemSet) =>
      component === wanted.component && instanceId === wanted.instanceId;

    return entries
      .filter(({ group }) => isWanted(setOfKey(group)))
      .map((entry) => ({ work: RATING, entry }));
  }
}

export const CoreRatingOffline = makeSingleton(CoreRatingOfflineProvider);
