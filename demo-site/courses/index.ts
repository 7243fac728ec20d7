/*
 * Answers the site's calls about courses, categories, modules and manual completion, and serves
 * the files of courses. Calls about one course or module first pass `requireCourse` or
 * `requireModule`, which refuse by themselves; lists are filtered with `isListed` or `isOffered`
 * instead and silently leave courses out. Most calls only read. Favourites, the last access and
 * manual marks are written into the site's course data, from which later answers are built.
 */
import type {
  CoreCourseRecord,
  CoreEnrolledCourseRecord,
} from '../../src/services/course/course.contract.ts';
import { badges } from '../badges/seed.ts';
import { idOfContext } from '../core/contexts.ts';
import { refuse } from '../core/refusal.ts';
import { dueIn, opensIn } from '../core/school-time.ts';
import {
  completionRecord,
  markup,
  moduleFile,
  moduleRecord,
  pictureOf,
  requireModule,
  sectionRecords,
} from './contents.ts';
import {
  courseData,
  coursesOf,
  enrolmentOf,
  requireCourse,
  siteHomeId,
  teachersOf,
  teaches,
  type Enrolment,
} from './data.ts';
import { feature, type Call } from '../feature.ts';
import { categories, type Course } from './seed.ts';
import { SPECIAL_CASES } from './special-cases.ts';
import { taught } from '../competencies/seed.ts';
import { completionRules } from '../course-completion/seed.ts';
import { pictures } from '../media/pictures.ts';

export default feature({
  ...courseData,

  functions: {
    core_course_get_user_courses: (_, call) =>
      coursesOf(call.site).courses.flatMap((course) => {
        // Goes by enrolment alone, so an administrator without one gets no courses here. Hidden
        // courses stay out for students even when they are enrolled.
        const enrolment = enrolmentOf(call.site, call.user, course.id);
        return enrolment && isListed(course, call) ? [enrolledRecord(course, enrolment, call)] : [];
      }),

    core_course_get_courses_by_field: ({ field, value = '' }, call) => {
      // `value` arrives as text, so numbers are converted before they are compared: "2,5" for
      // `ids` becomes 2 and 5.
      const tests: Record<string, (course: Course) => boolean> = {
        id: ({ id }) => id === Number(value),
        ids: ({ id }) => value.split(',').map(Number).includes(id),
        shortname: ({ shortname }) => shortname === value,
        category: ({ categoryid }) => categoryid === Number(value),
      };
      // Whoever asks by id or short name already knows the course, so even the special cases are
      // found. Without a field, or by category, the caller is only browsing, and `isOffered`
      // applies.
      const isNamed = !!field && field !== 'category';
      const test = field ? (tests[field] ?? refuse('invalidparameter')) : () => true;
      return call.data.courses
        .filter((course) => test(course) && (isNamed ? isListed : isOffered)(course, call))
        .map((course) => courseRecord(course, call));
    },

    core_course_search_courses: ({ text, page, perpage, onlyenrolled }, call) => {
      // Each word has to occur somewhere in the full or short name, in any order and also as part
      // of a longer word. An empty text leaves no words, and `every` then lets all courses through
      // that may be found.
      const words = text.toLowerCase().split(/\s+/).filter(Boolean);
      const found = call.data.courses.filter((course) => {
        const names = `${call.say(course.fullname)} ${course.shortname}`.toLowerCase();
        const mayBeFound = course.id !== siteHomeId && isOffered(course, call);
        const isWanted = !onlyenrolled || enrolmentOf(call.site, call.user, course.id);
        return mayBeFound && isWanted && words.every((word) => names.includes(word));
      });
      // The total counts all matches, not just those on the page. Pages start at 0: page 1 with 10
      // per page holds the matches at indexes 10 to 19.
      return {
        total: found.length,
        courses: found
          .slice(page * perpage, (page + 1) * perpage)
          .map((course) => courseRecord(course, call)),
      };
    },

    core_course_get_categories: ({ categoryid, addsubcategories }, call) => {
      // Counts the steps up through the parents. A parent that isn't in the list itself still
      // counts as one step: with parent 0 and no category 0, a category has depth 1 and its child
      // depth 2. The parents must not form a circle, or this would never end.
      const depthOf = (id: number): number => {
        const parent = categories.find((category) => category.id === id)?.parent;
        return parent === undefined ? 0 : 1 + depthOf(parent);
      };
      // Direct children belong to the answer in any case; `addsubcategories` adds the deeper
      // levels by climbing from each category towards `categoryid`. The climb ends at a parent
      // that is 0 or undefined.
      const isInside = (id: number): boolean => {
        const parent = categories.find((category) => category.id === id)?.parent;
        return parent === categoryid || (!!addsubcategories && !!parent && isInside(parent));
      };
      // The count covers only courses directly in the category, by the same rule as a request for
      // courses by category, so the number and that list agree.
      return categories
        .filter(({ id }) => id === categoryid || isInside(id))
        .map(({ id, parent, name, description = '' }) => ({
          id,
          parent,
          name: call.say(name),
          description: call.say(description),
          depth: depthOf(id),
          coursecount: call.data.courses.filter(
            (course) => course.categoryid === id && isOffered(course, call),
          ).length,
        }));
    },

    core_course_get_contents: ({ courseid }, call) =>
      sectionRecords(requireCourse(call, courseid), call),

    core_course_get_module: ({ cmid }, call) => {
      const module = requireModule(call, ({ id }) => id === cmid);
      // For everybody but teachers this is undefined, and it is set after the spread, so no
      // grading settings reach students through this answer.
      const gradeinfo = teaches(call.site, call.user, module.course) ? module.grading : undefined;
      return { ...moduleRecord(module, call), gradeinfo };
    },

    // An instance number is unique only within its type of module, which is what `addModule`
    // enforces, so both have to match.
    core_course_get_module_by_instance: ({ instance, modname }, call) =>
      moduleRecord(
        requireModule(call, (module) => module.instance === instance && module.modname === modname),
        call,
      ),

    // Block ids follow the pattern of section ids: the third block of course 2 gets 202. They
    // depend on the position, so moving a block changes its id.
    core_block_get_course_blocks: ({ courseid }, call) => ({
      blocks: (requireCourse(call, courseid).blocks ?? []).map(
        ({ name, title, content }, index) => ({
          instanceid: courseid * 100 + index,
          name,
          region: 'side-pre',
          visible: true,
          contents: { title: call.say(title), content: call.say(content), footer: '' },
        }),
      ),
    }),

    core_course_get_user_navigation_options: ({ courseids }, call) =>
      courseids.map((courseid) => {
        // One course that the caller may not enter makes the whole call fail, not just its own
        // entry.
        requireCourse(call, courseid);
        // Guests get past `requireCourse` without taking part, so most options are off for them.
        // Administrators count as taking part without an enrolment.
        const takesPart = !!call.user.admin || !!enrolmentOf(call.site, call.user, courseid);
        return {
          courseid,
          options: {
            participants: takesPart,
            grades: takesPart,
            completion: takesPart && courseid in completionRules,
            competencies: takesPart && courseid in taught,
            notes: teaches(call.site, call.user, courseid),
            blogs: takesPart,
            badges: badges.some(({ course }) => course === courseid),
          },
        };
      }),

    core_course_get_user_administration_options: ({ courseids }, call) =>
      courseids.map((courseid) => {
        requireCourse(call, courseid);
        const isTeacher = teaches(call.site, call.user, courseid);
        return { courseid, options: { update: isTeacher, gradeothers: isTeacher } };
      }),

    core_course_set_favourite: ({ courseid, favourite }, { site, user }) => {
      // This is the stored enrolment, not a copy, so setting the field is all it takes for
      // `enrolledRecord` to report it. Without an enrolment there is nowhere to keep a favourite.
      const enrolment = enrolmentOf(site, user, courseid) ?? refuse('notenrolled');
      enrolment.favourite = favourite;
      return { status: true };
    },

    core_course_view_course: ({ courseid }, call) => {
      requireCourse(call, courseid);
      const enrolment = enrolmentOf(call.site, call.user, courseid);
      // Guests, and administrators who aren't enrolled, have no enrolment to note the visit in.
      // Their call still succeeds.
      if (enrolment) {
        enrolment.lastaccess = call.now;
      }
      return { status: true };
    },

    core_my_view_page: ({ page }) =>
      page === 'dashboard' || page === 'my' ? { status: true } : refuse('invalidparameter'),

    core_completion_update_manual: ({ cmid, completed }, call) => {
      const { site, user, now, data } = call;
      const module = requireModule(call, ({ id }) => id === cmid);
      // `requireModule` lets teachers and administrators through, but only students tick off
      // modules for themselves. Modules with conditions are refused too, since their state follows
      // from what has been met.
      if (
        module.completion !== 'manual' ||
        enrolmentOf(site, user, module.course)?.role !== 'student'
      ) {
        refuse('nopermissions');
      }
      // Drops the caller's earlier mark first, because `completionRecord` reads the first one it
      // finds. The list is replaced, not changed in place, so it must be assigned on `data`; an
      // array taken from there before would be out of date.
      data.completed = data.completed.filter(
        (entry) => entry.cmid !== cmid || entry.userid !== user.id,
      );
      // Unticking stores a mark with state 0 instead of leaving none.
      data.completed.push({ cmid, userid: user.id, time: now, state: completed ? 1 : 0 });
      return { status: true };
    },
  },

  files: {
    course: ({ contextid, area, path, user }, openCall) => {
      // `Call` needs a user, so a request without one is refused here, pictures included.
      const call = { ...openCall, user: user ?? refuse('nopermissions') };
      if (area === 'pictures') {
        // Courses that people may join show their picture to everybody.
        const course = openCall.data.courses.find(
          ({ id }) => id === idOfContext('course', contextid),
        );
        // `hasOwn` keeps a path such as "constructor" from reaching what every object inherits. An
        // unknown name leaves `content` false, and the answer is then undefined, not a refusal.
        const content = Object.hasOwn(pictures, path) && pictures[path];
        return course && isListed(course, call) && content
          ? { filename: path, content }
          : undefined;
      }
      // Any other area is taken to mean the files of a module, so the context must be that of a
      // module. The same checks apply as when the module itself is asked for.
      const module = requireModule(call, ({ id }) => id === idOfContext('module', contextid));
      return moduleFile(module, path, call);
    },
  },
});

/** Whether the caller finds the course in lists, whoever takes part in it. */
function isListed(course: Course, { site, user }: Call): boolean {
  return !course.hidden || teaches(site, user, course.id);
}

/** Whoever browses or searches comes across the special cases only when they have a part in them. */
function isOffered(course: Course, call: Call): boolean {
  const { site, user } = call;

  // In the special cases, any enrolment counts as a part, whatever its role, and so does being an
  // administrator, through `teaches`.
  return course.id === SPECIAL_CASES
    ? !!enrolmentOf(site, user, course.id) || teaches(site, user, course.id)
    : isListed(course, call);
}

function courseRecord(course: Course, call: Call): CoreCourseRecord {
  const { site, say } = call;
  const { began } = coursesOf(site);
  const category = categories.find(({ id }) => id === course.categoryid);
  // Both are days counted from when the site began, not dates, so courses move along with the
  // start of the site.
  const [start, end] = course.days;
  return {
    id: course.id,
    fullname: say(course.fullname),
    displayname: say(course.fullname),
    shortname: course.shortname,
    summary: markup(course.summary, course.id, call),
    categoryid: course.categoryid,
    categoryname: category && say(category.name),
    courseimage: pictureOf(course, site),
    visible: course.hidden ? 0 : 1,
    startdate: opensIn(began, start),
    enddate: dueIn(began, end),
    maxbytes: 10 * 1024 * 1024,
    format: course.id === siteHomeId ? 'site' : course.format,
    indentation: course.format === 'topics',
    enrollmentmethods: ['manual', ...(course.joining ?? []).map(({ type }) => type)],
    customfields: course.customfields?.map(({ type, shortname, name, value }) => ({
      type,
      shortname,
      name: say(name),
      value: say(value),
    })),
    contacts: teachersOf(site, course.id),
  };
}

function enrolledRecord(
  course: Course,
  enrolment: Enrolment,
  call: Call,
): CoreEnrolledCourseRecord {
  const { modules } = coursesOf(call.site);
  // Progress is based on the modules that have any kind of completion, manual or with conditions.
  // `completionRecord` looks at the caller, so the enrolment passed in has to be the caller's own.
  const tracked = modules.filter((module) => module.course === course.id && module.completion);
  const done = tracked.filter((module) => completionRecord(module, call).state);
  const isTracked = tracked.length > 0 && enrolment.role === 'student';
  // With 2 of 3 tracked modules done, the progress is 67. Teachers, and courses without tracked
  // modules, get null, which also avoids dividing by zero. `hidden` is the caller's own preference
  // for their overview and has nothing to do with `visible`, which comes from the course.
  return {
    ...courseRecord(course, call),
    progress: isTracked ? Math.round((100 * done.length) / tracked.length) : null,
    completionusertracked: isTracked,
    isfavourite: enrolment.favourite,
    hidden: call.user.preferences[`block_myoverview_hidden_course_${course.id}`] === '1',
    lastaccess: enrolment.lastaccess,
  };
}
