import { RATING_AGGREGATES } from '../../src/social/rating/rating.contract.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { feature } from '../feature.ts';
import { addRatedItem, ratingInfo } from '../ratings/index.ts';
import { tagItem, tagsOf } from '../tags/index.ts';

const { average, highest, sum } = RATING_AGGREGATES;

/** Pictures of a class. The comments on the first two are those of the feature "comments". */
const items: {
  id: number;
  name: Text;
  userid: number;
  scale: number;
  assessed: number;
  given: Record<number, number>;
  tags: string[];
}[] = [
  {
    id: 1,
    name: { en: 'Mangroves at low tide', id: 'Mangrove saat air surut' },
    userid: 3,
    scale: 1,
    assessed: average,
    given: { 5: 4, 6: 5 },
    tags: ['mangrove', 'R&D', '100 %', 'C#'],
  },
  {
    id: 2,
    name: { en: 'Our model of a cell', id: 'Model sel buatan kami' },
    userid: 5,
    scale: 2,
    assessed: average,
    given: { 3: 3 },
    tags: ['sel'],
  },
  {
    id: 3,
    name: { en: 'Poster on volcanoes', id: 'Poster tentang gunung api' },
    userid: 6,
    scale: 100,
    assessed: highest,
    given: {},
    tags: [],
  },
  {
    id: 4,
    name: { en: 'Siti’s herbarium', id: 'Herbarium Siti' },
    userid: 4,
    scale: 1,
    assessed: sum,
    given: { 3: 5, 5: 3 },
    tags: ['hutan', 'praktikum'],
  },
];
const place = {
  contextlevel: 'course',
  instanceid: 2,
  component: 'local_tryout',
  ratingarea: 'picture',
};

/** Things on which the app's developers try out ratings, tags and comments. */
export default feature({
  name: 'tryout-items',
  seed: (site: DemoSite) => {
    for (const {
      id: itemid,
      userid,
      scale: scaleid,
      assessed: aggregation,
      given,
      ...item
    } of items) {
      addRatedItem(site, { ...place, itemid, userid, scaleid, aggregation }, given);
      tagItem(site, item.tags, {
        area: 'local_tryout/pictures',
        itemid,
        course: 2,
        heading: item.name,
        path: '/course/view.php?id=2',
        userid,
      });
    }
    return {};
  },

  functions: {
    local_tryout_get_items: (_, call) => ({
      items: items.map(({ given, name, ...item }) => ({
        ...item,
        name: call.say(name),
        tags: tagsOf(call.site, 'local_tryout/pictures', item.id),
      })),
      ratinginfo: ratingInfo(
        call,
        place,
        items.map(({ id }) => id),
      ),
    }),
  },
});
