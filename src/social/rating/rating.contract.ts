import type { SiteFunction } from '../../services/sites/protocol.contract';

/** How several ratings become one value. */
export const RATING_AGGREGATES = {
  none: 0,
  average: 1,
  count: 2,
  highest: 3,
  lowest: 4,
  sum: 5,
} as const;

/** What can be given: points, or words in their order. */
export interface CoreRatingScale {
  id: number;
  items: { value: number; name: string }[];
}

/** One rated item, as the person who asks may see it. */
export interface CoreRatingItemInfo {
  itemid: number;
  scaleid: number;
  canrate: boolean;
  /** What this person has given. */
  rating?: number;
  canviewaggregate: boolean;
  /** The value that the ratings make together, as the site words it. Empty when there are none. */
  aggregatestr?: string;
  count?: number;
}

/** Comes with items that can be rated: `ratinginfo` of their site function. */
export interface CoreRatingInfo {
  component: string;
  ratingarea: string;
  /** Whether the person may see who has given what. */
  canviewall: boolean;
  scales: CoreRatingScale[];
  ratings: CoreRatingItemInfo[];
}

/** Somebody's rating of an item. */
export interface CoreRatingItemRating {
  userid: number;
  userfullname: string;
  userpictureurl?: string;
  /** As the site words it. */
  rating: string;
  /** Seconds. */
  timemodified?: number;
}

export interface CoreRatingPlaceParams {
  contextlevel: string;
  instanceid: number;
  component: string;
  ratingarea: string;
  itemid: number;
}

declare global {
  interface SiteFunctions {
    core_rating_get_item_ratings: SiteFunction<
      CoreRatingPlaceParams & { scaleid: number; sort?: string },
      { ratings: CoreRatingItemRating[] }
    >;
    /**
     * Takes the place of what the person has given before. Null takes it back. `time` says when they did so, in seconds,
     * unless that is now: what they have given or taken back later stays, and the site tells that it was `overtaken`.
     */
    core_rating_add_rating: SiteFunction<
      CoreRatingPlaceParams & {
        scaleid: number;
        rateduserid: number;
        aggregation: number;
        rating: number | null;
        time?: number;
      },
      CoreRatingItemInfo & { overtaken?: boolean }
    >;
  }
}
