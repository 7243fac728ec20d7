/*
 * Keeps the tags of a site and the items that carry them, and answers the app's calls for
 * collections, the cloud and the items under a tag. Other features write through `tagItem` and
 * read through `tagsOf`; the seed and `tagItem` share `tag`, which makes missing tags and replaces
 * an item's earlier ones. An item is known by `area` and `itemid` together. The items under a tag
 * go through `canSee` first, so people get just those whose course and module they may open.
 */
import type { CoreTagAreaResult, CoreTagItem } from '../../src/social/tag/tag.contract.ts';
import { contextOf } from '../core/contexts.ts';
import { Html, html } from '../core/html.ts';
import { fullName } from '../core/people.ts';
import { pictureUrl } from '../core/pictures.ts';
import { refuse, Refusal } from '../core/refusal.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { requireModule } from '../courses/contents.ts';
import { coursesOf, requireCourse } from '../courses/data.ts';
import { SPECIAL_CASES } from '../courses/special-cases.ts';
import { feature, type Call } from '../feature.ts';
import { oddTagNames, tagNames } from './seed.ts';
import courseSamples from '../course-samples/index.ts';

/** Something that carries tags. */
interface TaggedItem {
  /** Component and kind, as in "mod_forum/forum_posts". */
  area: string;
  itemid: number;
  course: number;
  /** The module in which it is, unless it belongs to the whole course. */
  cmid?: number;
  heading: Text;
  /** Its page, from the site's address on. */
  path: string;
  details?: Text[];
  /** Who has made it. */
  userid?: number;
}

interface Data {
  /**
   * A tag's id is its place counted from 1, so new ones go to the end and none may be removed.
   */
  tags: CoreTagItem[];
  tagged: (TaggedItem & { tagids: number[] })[];
}

/** The areas in the site's order; an area's id is its place. */
const areas = [
  'core/course',
  'core/course_modules',
  'mod_book/book_chapters',
  'mod_forum/forum_posts',
  'mod_glossary/glossary_entries',
  'mod_data/data_records',
  'mod_wiki/wiki_pages',
  'core/post',
  'local_herbarium/leaves',
];
const itemsPerPage = 10;
const mostTags = 50;
/** The first stands on every activity of its course, the second on every second, and so on. */
const tagsOfCourses: Record<number, string[]> = {
  2: ['mangrove', 'ekosistem', 'laut', 'hutan', 'praktikum'],
  [SPECIAL_CASES]: oddTagNames,
};

const tags = feature({
  name: 'tags',
  seed: (site): Data => {
    const names = Object.entries(tagNames).flatMap(([collectionid, all]) =>
      all.map((name) => ({ name, collectionid: Number(collectionid) })),
    );
    const data: Data = { tags: names.map((tag, index) => ({ id: index + 1, ...tag })), tagged: [] };
    // Comes before the modules are read, so that those of the sample courses are there to be
    // tagged.
    courseSamples.of(site);
    const { courses, modules } = coursesOf(site);
    const biology = courses.find(({ id }) => id === 2)!;
    tag(data, ['mangrove', 'ekosistem', 'laut'], {
      area: 'core/course',
      itemid: 2,
      course: 2,
      heading: biology.fullname,
      path: '/course/view.php?id=2',
    });
    for (const [index, module] of modules.entries()) {
      // `index` runs over the modules of the whole site. With five names, index 6 gets the first
      // three, since 6 divides by 1, 2 and 3 but not by 4 or 5; index 0 gets all.
      const ofCourse = tagsOfCourses[module.course] ?? [];
      const names = [
        ...ofCourse.filter((_, place) => index % (place + 1) === 0),
        ...(module.course === 31 && module.modname === 'page' ? ['ten minutes'] : []),
      ];
      // Labels stand in the course page itself and have no page for `path` to lead to.
      if (names.length && module.modname !== 'label') {
        tag(data, names, {
          area: 'core/course_modules',
          itemid: module.id,
          course: module.course,
          cmid: module.id,
          heading: module.name,
          path: `/mod/${module.modname}/view.php?id=${module.id}`,
        });
      }
    }
    // An area that no app knows.
    tag(data, ['mangrove'], {
      area: 'local_herbarium/leaves',
      itemid: 1,
      course: 2,
      heading: 'Rhizophora apiculata',
      path: '/local/herbarium/leaf.php?id=1',
    });
    return data;
  },

  functions: {
    core_tag_get_tag_collections: (_, { say }) => ({
      collections: [
        { id: 1, name: '', isdefault: true },
        { id: 2, name: say({ en: 'Interests', id: 'Minat' }), isdefault: false },
      ],
    }),

    core_tag_get_tag_cloud: ({ collectionid, search, limit = mostTags }, { site, data }) => {
      const wanted = search.trim().toLowerCase();
      // Collection 0 means all of them, and a blank search matches each name.
      const found = data.tags.filter(
        (entry) =>
          (!collectionid || entry.collectionid === collectionid) &&
          entry.name.toLowerCase().includes(wanted),
      );
      // `limit` cuts the list, while `totalcount` tells how many were found before the cut.
      return {
        tags: found.slice(0, limit).map(({ id, name, collectionid: tc }) => {
          const uses = data.tagged.filter(({ tagids }) => tagids.includes(id)).length;
          return {
            name,
            size: Math.min(20, uses),
            viewurl: `${site.url}/tag/index.php?tc=${tc}&tag=${encodeURIComponent(name)}`,
          };
        }),
        totalcount: found.length,
      };
    },

    core_tag_get_tagindex_per_area: (params, call) => {
      const { site, data } = call;
      const { tagid, tagname, collectionid, areaid, contextid, page } = params;
      // A `tagid` wins over a name; without one the name is compared without regard to case.
      const wanted = data.tags.find(
        ({ id, name, collectionid: tc }) =>
          (tagid ? id === tagid : name.toLowerCase() === tagname.toLowerCase()) &&
          (!collectionid || tc === collectionid),
      );
      // An unknown id is refused, but an unknown name goes on and ends in an empty list.
      if (!wanted && tagid) {
        refuse('invalidrecord');
      }
      // Context 0 takes all. A course's context takes everything in that course, a module's just
      // the items in that module.
      const items = data.tagged.filter(
        (item) =>
          wanted &&
          item.tagids.includes(wanted.id) &&
          canSee(item, call) &&
          (!contextid ||
            contextid === contextOf('course', item.course) ||
            (!!item.cmid && contextid === contextOf('module', item.cmid))),
      );
      return areas.flatMap((area, index): CoreTagAreaResult[] => {
        const ofArea = items.filter((item) => item.area === area);
        // `page` counts from 0. With 23 items, page 1 shows the 11th to the 20th and has more,
        // while page 2 shows the last three.
        const shown = ofArea.slice(page * itemsPerPage, (page + 1) * itemsPerPage);
        // Areas with nothing on this page are left out. Below here `wanted` is set, because
        // without it no item gets past the filter above.
        if (!shown.length || (areaid && areaid !== index + 1)) {
          return [];
        }
        const [component, itemtype] = area.split('/');
        const hasMore = ofArea.length > (page + 1) * itemsPerPage;
        return [
          {
            ta: index + 1,
            component,
            itemtype,
            content: html`<ul>
              ${shown.map((item) => showItem(item, call))}
            </ul>`.text,
            nextpageurl: hasMore
              ? `${site.url}/tag/index.php?tag=${wanted!.id}&ta=${index + 1}&page=${page + 1}`
              : '',
          },
        ];
      });
    },
  },
});

export default tags;

/** Tags an item of a feature. Tags that don't exist yet are made. */
export function tagItem(site: DemoSite, names: string[], item: TaggedItem): void {
  tag(tags.of(site), names, item);
}

/** The tags of an item, as features send them with it. */
export function tagsOf(site: DemoSite, area: string, itemid: number): CoreTagItem[] {
  const data = tags.of(site);
  const item = data.tagged.find((entry) => entry.area === area && entry.itemid === itemid);
  // An item without an entry gives an empty list. The order is that of the site's tags, not that
  // in which the item got them.
  return data.tags.filter(({ id }) => item?.tagids.includes(id));
}

function tag(data: Data, names: string[], item: TaggedItem): void {
  const tagids = names.map((name) => {
    // Names are compared exactly here, case included.
    const known = data.tags.find((entry) => entry.name === name);
    if (known) {
      return known.id;
    }
    // With 12 tags the new one gets id 13, which is also the length after the push.
    data.tags.push({ id: data.tags.length + 1, name, collectionid: 1 });
    return data.tags.length;
  });
  // Tagging an item again replaces its tags, so a call has to pass all that it should keep.
  data.tagged = data.tagged.filter(
    ({ area, itemid }) => area !== item.area || itemid !== item.itemid,
  );
  data.tagged.push({ ...item, tagids });
}

function showItem({ heading, path, details = [], userid }: TaggedItem, call: Call): Html {
  const { site, say } = call;
  const person = userid && site.person(userid);
  return html`<li>
    ${
      person &&
      html`<img class="userpicture" src="${pictureUrl(site, person)}" alt="${fullName(person)}" />`
    }
    <a href="${site.url}${path}">${say(heading)}</a>
    ${details.map((detail) => html`<div>${say(detail)}</div>`)}
  </li>`;
}

function canSee({ course, cmid }: TaggedItem, call: Call): boolean {
  try {
    requireCourse(call, course);
    if (cmid) {
      requireModule(call, ({ id }) => id === cmid);
    }
    return true;
  } catch (error) {
    // A refusal just means that the item stays hidden; other errors are real failures and go on to
    // the caller.
    if (error instanceof Refusal) {
      return false;
    }
    throw error;
  }
}
