/*
 * Keeps, for each site, the items that people can rate and the ratings they gave. Other features
 * enter their items with `letRate` or `addRatedItem`, and add `ratinginfo` to their own answers
 * through `ratingsOfItems` or `ratingInfo`. The two functions of the web service find an item
 * again by its place, check that the caller can see its course, and then list or change ratings.
 * Items and ratings are tied together by the text that `keyOf` makes, and a person has at most one
 * rating for an item.
 */
import {
  RATING_AGGREGATES,
  type CoreRatingInfo,
  type CoreRatingItemInfo,
  type CoreRatingPlaceParams,
} from '../../src/social/rating/rating.contract.ts';
import { authorOf } from '../core/person-records.ts';
import { refuse } from '../core/refusal.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { requireModule } from '../courses/contents.ts';
import { requireCourse, teaches } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';

/** What can be given, by the id of the scale. Its values count from 1, points from 0. */
export const scales: Record<number, Text[]> = {
  1: [1, 2, 3, 4, 5].map(String),
  2: [
    { en: 'Not yet', id: 'Belum' },
    { en: 'Good', id: 'Baik' },
    { en: 'Excellent', id: 'Sangat baik' },
  ],
  100: Array.from({ length: 101 }, (_, points) => String(points)),
};

/** Something that people can rate. */
interface RatedItem extends CoreRatingPlaceParams {
  /** Who has made it, and so can't rate it. */
  userid: number;
  /**
   * A key of `scales`; the names and the range of values are looked up there.
   */
  scaleid: number;
  /** One of `RATING_AGGREGATES`. */
  aggregation: number;
}

interface Rating {
  /**
   * The item's key from `keyOf`.
   */
  place: string;
  userid: number;
  /** Null once it was taken back. */
  value: number | null;
  /**
   * When it was given, which decides between two that arrive in the wrong order.
   */
  time: number;
}

const ratings = feature({
  name: 'ratings',
  seed: (): { items: RatedItem[]; ratings: Rating[] } => ({ items: [], ratings: [] }),

  functions: {
    core_rating_get_item_ratings: (params, call) => {
      const item = requireItem(params, call);
      // The single ratings with their authors are for teachers; others get just the summary from
      // `itemInfo`.
      if (!teaches(call.site, call.user, courseOf(item, call))) {
        refuse('nopermissions');
      }
      // Newest first. `ratingsOf` makes a new array, so sorting it doesn't disturb the stored
      // order.
      return {
        ratings: ratingsOf(item, call.site)
          .sort((a, b) => b.time - a.time)
          .map(({ userid, value, time }) => ({
            ...authorOf(call.site, userid),
            rating: call.say(nameOf(item, value)),
            timemodified: Math.floor(time),
          })),
      };
    },

    core_rating_add_rating: ({ rating, time, ...place }, call) => {
      const item = requireItem(place, call);
      if (item.userid === call.user.id) {
        refuse('nopermissions', {
          en: 'You can’t rate what you have made yourself.',
          id: 'Anda tidak bisa menilai karya sendiri.',
        });
      }
      // Null takes a rating back and needs no name. Otherwise a value without a name is out of
      // range: on scale 2, 4 would be index 3 of three names, and 0 would be index -1.
      if (rating !== null && nameOf(item, rating) === undefined) {
        refuse('invalidparameter');
      }
      // Devices may be ahead.
      const given = Math.min(time ?? Infinity, call.now);
      // This has to run before `itemInfo`, so that the answer already counts the new rating. If a
      // later one was there, nothing changes and the answer shows that one.
      const overtaken = !rate(call.site, item, call.user.id, rating, given);
      return { ...itemInfo(item, call), overtaken };
    },
  },
});

export default ratings;

/** Lets people rate an item of a feature, some of whom have done so already. */
export function addRatedItem(
  site: DemoSite,
  item: RatedItem,
  given: Record<number, number> = {},
): void {
  ratings.of(site).items.push(item);
  // These values aren't checked against the scale, and they are dated by the site's
  // `timeOfAction`.
  for (const [userid, value] of Object.entries(given)) {
    rate(site, item, Number(userid), value);
  }
}

/** An activity whose items people can rate, as its site's answers tell. */
interface RatingActivity {
  /**
   * Becomes the `instanceid` of the place, with "module" as its level.
   */
  cmid: number;
  component: string;
  ratingarea: string;
  /** One of `RATING_AGGREGATES`; 0 where nobody rates. */
  assessed: number;
  scale: number;
}

/** Lets people rate an item of such an activity. */
export function letRate(
  site: DemoSite,
  { cmid: instanceid, component, ratingarea, assessed, scale }: RatingActivity,
  { id: itemid, userid }: { id: number; userid: number },
  given?: Record<number, number>,
): void {
  if (assessed) {
    // Must match the place in `ratingsOfItems`, or the items entered here won't be found there.
    const place = { contextlevel: 'module', instanceid, component, ratingarea };
    const item = { ...place, itemid, userid, scaleid: scale, aggregation: assessed };
    addRatedItem(site, item, given);
  }
}

/** What such an activity sends with its items. */
export function ratingsOfItems(
  call: Call,
  { cmid: instanceid, component, ratingarea, assessed }: RatingActivity,
  itemids: number[],
): { ratinginfo?: CoreRatingInfo } {
  const place = { contextlevel: 'module', instanceid, component, ratingarea };

  // Without ratings the key is left out altogether, so the result can be spread into an answer.
  return assessed ? { ratinginfo: ratingInfo(call, place, itemids) } : {};
}

/** What a feature sends with its items: `ratinginfo`. */
export function ratingInfo(
  call: Call,
  place: Omit<CoreRatingPlaceParams, 'itemid'>,
  itemids: number[],
): CoreRatingInfo {
  // The place has no `itemid`, so the item's own fills the gap and the other four parts are
  // compared. Ids without an entered item are skipped.
  const items = ratings
    .of(call.site)
    .items.filter((item) => itemids.includes(item.itemid) && isSame(item, { ...item, ...place }));
  // The items share one place and so one course, which is why the first can speak for them; with
  // none, `courseOf` isn't asked. Each scale is sent once, however many items use it.
  return {
    component: place.component,
    ratingarea: place.ratingarea,
    canviewall: !!items.length && teaches(call.site, call.user, courseOf(items[0], call)),
    scales: [...new Set(items.map(({ scaleid }) => scaleid))].map((id) => ({
      id,
      items: scales[id].map((name, index) => ({
        value: index + firstValue(id),
        name: call.say(name),
      })),
    })),
    ratings: items.map((item) => itemInfo(item, call)),
  };
}

function itemInfo(item: RatedItem, { site, user, say }: Call): CoreRatingItemInfo {
  const all = ratingsOf(item, site);
  const values = all.map(({ value }) => value);
  const total = values.reduce((sum, value) => sum + value, 0);
  const { average, count, highest, lowest, sum } = RATING_AGGREGATES;
  // All five are worked out and one is picked. An unknown `aggregation` gives undefined. Without
  // ratings the average is NaN and the extremes are infinite, which is why `aggregatestr` is then
  // empty.
  const aggregate = {
    [average]: total / values.length,
    [count]: values.length,
    [highest]: Math.max(...values),
    [lowest]: Math.min(...values),
    [sum]: total,
  }[item.aggregation];
  // A count or a sum is no value on the scale, so it has no name there. On scale 2, ratings of 2
  // and 3 average 2.5, which rounds to 3, "Excellent". On scale 1, 4, 5 and 4 give "4.3".
  const isValue = item.aggregation !== count && item.aggregation !== sum;
  return {
    itemid: item.itemid,
    scaleid: item.scaleid,
    canrate: item.userid !== user.id,
    rating: all.find(({ userid }) => userid === user.id)?.value,
    canviewaggregate: aggregate !== undefined,
    count: values.length,
    aggregatestr: !values.length
      ? ''
      : isValue && item.scaleid === 2
        ? say(nameOf(item, Math.round(aggregate!)))
        : String(Math.round(aggregate! * 10) / 10),
  };
}

/** Answers false when the person has changed it later than that. */
function rate(
  site: DemoSite,
  item: RatedItem,
  userid: number,
  value: number | null,
  time = site.timeOfAction,
): boolean {
  const data = ratings.of(site);
  const place = keyOf(item);
  const isOwn = (entry: Rating) => entry.place === place && entry.userid === userid;
  // Of two with the same time, the one that arrives last wins.
  if (data.ratings.some((entry) => isOwn(entry) && entry.time > time)) {
    return false;
  }
  data.ratings = data.ratings.filter((entry) => !isOwn(entry));
  // A null is stored too: its time keeps an older rating that arrives late from coming back.
  data.ratings.push({ place, userid, value, time });
  return true;
}

function requireItem(place: CoreRatingPlaceParams, call: Call): RatedItem {
  const items = ratings.of(call.site).items;
  const item = items.find((entry) => isSame(entry, place)) ?? refuse('invalidrecord');
  // Called just for its refusal when the caller can't see the course.
  courseOf(item, call);
  return item;
}

/** The course in which the item is. Fails when the caller can't see it. */
function courseOf({ contextlevel, instanceid }: RatedItem, call: Call): number {
  // For a module, `instanceid` is the module's id; at any other level it is taken as the id of a
  // course.
  return contextlevel === 'module'
    ? requireModule(call, ({ id }) => id === instanceid).course
    : requireCourse(call, instanceid).id;
}

const firstValue = (scaleid: number) => (scaleid === 100 ? 0 : 1);
/**
 * Undefined when the value is outside the scale, which `core_rating_add_rating` relies on.
 */
const nameOf = ({ scaleid }: RatedItem, value: number) =>
  scales[scaleid][value - firstValue(scaleid)];
/**
 * Leaves out ratings that were taken back, so they count in no sum or number.
 */
const ratingsOf = (item: RatedItem, site: DemoSite): (Rating & { value: number })[] =>
  ratings
    .of(site)
    .ratings.flatMap(({ value, ...rating }) =>
      value !== null && rating.place === keyOf(item) ? { ...rating, value } : [],
    );
const isSame = (a: CoreRatingPlaceParams, b: CoreRatingPlaceParams) => keyOf(a) === keyOf(b);

function keyOf(place: CoreRatingPlaceParams): string {
  const { contextlevel, instanceid, component, ratingarea, itemid } = place;
  // The spaces keep neighbouring numbers apart, so 1 and 23 don't look like 12 and 3.
  return [contextlevel, instanceid, component, ratingarea, itemid].join(' ');
}
