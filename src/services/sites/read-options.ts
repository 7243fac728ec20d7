/**
 * How a read uses what is stored. Without one, an answer is good for the period of its update frequency. Site plug-ins know
 * the numbers.
 */
export const CoreSitesReadingStrategy = {
  /** A stored answer of any age; the site is asked only when there is none. */
  CACHE_FIRST: 1,
  /** Always the site. */
  SERVER_ONLY: 2,
  /** What the site has now: the same as `askedSince` this moment. */
  SERVER_FIRST: 3,
} as const;

export type CoreSitesReadingStrategy =
  (typeof CoreSitesReadingStrategy)[keyof typeof CoreSitesReadingStrategy] | AskedSince;

/**
 * What the site has had since a moment. Answers serve whose question has left after that, so nobody asks again what they have
 * just asked; older ones only while the site can't be reached. What the site refuses is refused.
 */
export interface AskedSince {
  /** As `nextMoment` gives it. */
  askedSince: number;
}

/** The same answers as without a strategy, for those who show already what is stored: they wait longer for a slow site. */
export const STILL_GOOD: AskedSince = { askedSince: 0 };

/** How long a stored answer is good. Each value names the configuration's key that holds the period. */
export enum CoreCacheUpdateFrequency {
  FREQUENCY_USUALLY = 'cache_update_frequency_usually',
  FREQUENCY_OFTEN = 'cache_update_frequency_often',
  FREQUENCY_SOMETIMES = 'cache_update_frequency_sometimes',
  FREQUENCY_RARELY = 'cache_update_frequency_rarely',
}

/** What services take to choose the site and the way of reading. */
export interface CoreSitesCommonWSOptions {
  /** The current site when absent. */
  siteId?: string;
  readingStrategy?: CoreSitesReadingStrategy;
}

/** How one read goes. */
export interface CoreSiteWSPreSets {
  /** Groups answers, so that `invalidateWsCacheForKey` reaches them together. */
  cacheKey?: string;
  updateFrequency?: CoreCacheUpdateFrequency;
  /** The part of the app that owns the answer, and which item of it. */
  component?: string;
  componentId?: string | number;
  /** Asks the site even when a stored answer is still good. That serves meanwhile, and without a connection. */
  getNewest?: boolean;
  /** False asks the site in any case. The answer is stored all the same. */
  getFromCache?: boolean;
  readingStrategy?: CoreSitesReadingStrategy;
  /** For what plug-ins of the site answer: it may take long, so none waits for it, and nobody else knows what null says there. */
  travelsAlone?: boolean;
  /** Parameters that are sent, but stored nowhere, such as the password of an activity. */
  secrets?: Record<string, string>;
  /** The type of an answer that is no record, such as "number". Another one counts as a failure. */
  typeExpected?: 'number' | 'string' | 'boolean';
}
