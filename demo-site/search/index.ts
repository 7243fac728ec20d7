/*
 * Answers the site's search from three sources: courses, modules and what people have written.
 * Each source drops what the filters exclude or the caller may not see, and turns the rest into
 * results in the caller's language; only then are the words of the query matched and a page cut
 * out. Other features take part by putting a function into searchAreas under their area. The field
 * notes and the queries whose results were viewed are kept per site.
 */
import type {
  CoreSearchFiltersParams,
  CoreSearchGlobalSearchResult,
} from '../../src/social/search/search.contract.ts';
import { contextOf } from '../core/contexts.ts';
import { authorOf } from '../core/person-records.ts';
import { need, Refusal } from '../core/refusal.ts';
import { onEarlierDay } from '../core/school-time.ts';
import type { Text } from '../core/text.ts';
import { moduleFile, moduleRecord, requireModule } from '../courses/contents.ts';
import { coursesOf, requireCourse, siteHomeId } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import { fieldNotes } from './seed.ts';

/** Something that people have written, such as a post. */
export interface Searchable {
  /** The kind, such as "mod_forum-post". */
  area: string;
  /**
   * Needs to be unique only within its area, as the result's id joins both: note 3 becomes
   * "local_fieldnotes-note-3".
   */
  id: number;
  course: number;
  /** The module in which it is. */
  cmid?: number;
  title: Text;
  text: Text;
  /** Its page, from the site's address on. */
  path: string;
  userid: number;
  /**
   * May have a fraction; written() rounds it down for the result.
   */
  time: number;
}

/** Features that know best what somebody may read give it here, by the kind. */
export const searchAreas: Record<string, (call: Call) => Searchable[]> = {};

const perPage = 10;

const search = feature({
  name: 'search',
  // The notes lie two days apart, starting one day back: index 0 is 1 day old, index 34 is 69 days
  // old. That keeps them newest first.
  seed: (site): { written: Searchable[]; viewed: string[] } => ({
    written: fieldNotes.map((note, index) => ({
      ...note,
      area: 'local_fieldnotes-note',
      course: 2,
      path: `/course/view.php?id=2#note${note.id}`,
      time: onEarlierDay(site.now, 1 + index * 2),
    })),
    viewed: [],
  }),

  functions: {
    core_search_get_results: (params, call) => {
      need(params, 'query');
      const { query, filters, page } = params;
      // If no words remain, every() below is true for each item, so all that the caller may see is
      // found.
      const words = query.toLowerCase().split(/\s+/).filter(Boolean);
      const found = [
        ...courses(call, filters),
        ...modules(call, filters),
        ...written(call, filters),
      ].filter(({ title, content = '' }) => {
        // Tags give way to a space, so that words of neighbouring paragraphs don't run together
        // and tag names aren't found. Words match inside longer ones: "seed" finds "Seedling".
        const text = `${title} ${content}`.replace(/<[^<>]*>/g, ' ').toLowerCase();
        return words.every((word) => text.includes(word));
      });
      // Pages count from 0. With 25 hits, page 1 gives the items 10 to 19, and page 2 the last
      // five with hasmore false.
      const end = (page + 1) * perPage;
      return {
        totalcount: found.length,
        results: found.slice(page * perPage, end),
        hasmore: found.length > end,
      };
    },

    // These ids have to be the categories that the three sources pass to isWanted, or filtering by
    // them finds nothing.
    core_search_get_search_area_categories: (_, { say }) => ({
      categories: [
        { id: 'courses', name: say({ en: 'Courses', id: 'Mata pelajaran' }) },
        {
          id: 'modules',
          name: say({ en: 'Activities and materials', id: 'Aktivitas dan materi' }),
        },
        { id: 'written', name: say({ en: 'What people have written', id: 'Tulisan orang' }) },
      ],
    }),

    core_search_view_results: ({ query }, { data }) => {
      data.viewed.push(query);
      return { status: true };
    },
  },
});

export default search;

function courses(call: Call, filters: CoreSearchFiltersParams): CoreSearchGlobalSearchResult[] {
  const { site, say } = call;
  return coursesOf(site)
    .courses.filter(
      ({ id }) =>
        id !== siteHomeId &&
        isWanted(filters, { category: 'courses', area: 'core_course-course', course: id }) &&
        canSee(() => requireCourse(call, id)),
    )
    .map((course) => ({
      id: `course-${course.id}`,
      title: say(course.fullname),
      content: say(course.summary ?? ''),
      url: `${site.url}/course/view.php?id=${course.id}`,
    }));
}

function modules(call: Call, filters: CoreSearchFiltersParams): CoreSearchGlobalSearchResult[] {
  return coursesOf(call.site)
    .modules.filter(
      ({ id, course, modname }) =>
        modname !== 'label' &&
        isWanted(filters, {
          category: 'modules',
          area: `mod_${modname}-activity`,
          course,
          cmid: id,
        }) &&
        canSee(() => requireModule(call, (module) => module.id === id)),
    )
    .map((module) => {
      // The text of a module's index.html is joined to its description below, so a search also
      // finds words that stand only in the page itself.
      const { name, url, modicon, description } = moduleRecord(module, call);
      return {
        id: `module-${module.id}`,
        title: name,
        content:
          `${description ?? ''} ${moduleFile(module, 'index.html', call)?.content ?? ''}`.trim(),
        url: url!,
        iconurl: modicon,
        ...courseOf(module.course, call),
      };
    });
}

function written(call: Call, filters: CoreSearchFiltersParams): CoreSearchGlobalSearchResult[] {
  const { site, say } = call;
  // Skips the work of areas that aren't asked for. The key is checked here and each item's own
  // area again in isWanted, so the two should be the same.
  const others = Object.entries(searchAreas).flatMap(([area, find]) =>
    !filters.areaids?.length || filters.areaids.includes(area) ? find(call) : [],
  );
  return [...search.of(site).written, ...others]
    .filter(
      ({ area, course, cmid }) =>
        isWanted(filters, { category: 'written', area, course, cmid }) &&
        canSee(() => requireCourse(call, course)) &&
        (!cmid || canSee(() => requireModule(call, ({ id }) => id === cmid))),
    )
    .map(({ area, id, title, text, path, userid, course, time }) => {
      return {
        id: `${area}-${id}`,
        title: say(title),
        content: say(text),
        url: site.url + path,
        ...authorOf(site, userid),
        timemodified: Math.floor(time),
        ...courseOf(course, call),
      };
    });
}

/**
 * Expects the id of a course that the site has; for any other, reading fullname would throw.
 */
function courseOf(courseid: number, { site, say }: Call) {
  const course = coursesOf(site).courses.find(({ id }) => id === courseid)!;
  return { courseid, coursefullname: say(course.fullname) };
}

/**
 * An empty or missing list sets no limit. Within a list one match is enough, but all lists have to
 * agree. A course's context takes in everything in that course, a module's context only what
 * carries its cmid.
 */
function isWanted(
  { courseids, areaids, categoryids, contextids }: CoreSearchFiltersParams,
  item: { category: string; area: string; course: number; cmid?: number },
): boolean {
  return (
    (!courseids?.length || courseids.includes(item.course)) &&
    (!areaids?.length || areaids.includes(item.area)) &&
    (!categoryids?.length || categoryids.includes(item.category)) &&
    (!contextids?.length ||
      contextids.includes(contextOf('course', item.course)) ||
      (!!item.cmid && contextids.includes(contextOf('module', item.cmid))))
  );
}

/**
 * Turns the checks that throw into a yes or no. Only a Refusal means "not visible"; other errors
 * go on up, so that a bug doesn't look like a missing result.
 */
function canSee(look: () => unknown): boolean {
  try {
    look();
    return true;
  } catch (error) {
    if (error instanceof Refusal) {
      return false;
    }
    throw error;
  }
}
