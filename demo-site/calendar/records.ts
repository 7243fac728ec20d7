/*
 * Decides which events concern the caller, who may change them, and what a client gets to know of
 * each. An event with a cmid is the date of an activity: moduleOf finds its module, from which the
 * course, the name and the link are taken. eventRecord doesn't check whether the caller may see
 * the event, so sees has to be asked before.
 */
import type { AddonCalendarEventRecord } from '../../src/calendar/calendar.contract.ts';
import type { Text } from '../core/text.ts';
import { iconOf, isUsable } from '../courses/contents.ts';
import { coursesOf, enrolmentOf, siteHomeId, teaches } from '../courses/data.ts';
import type { Call } from '../feature.ts';
import { categories, type Module } from '../courses/seed.ts';
import { moduleTypes } from '../courses/module-types.ts';
import type { ActivityDateKind, CalendarEvent } from './data.ts';

const happenings: Record<ActivityDateKind, { name: (activity: string) => Text; word: Text }> = {
  open: {
    name: (activity) => ({ en: `${activity} opens`, id: `${activity} dibuka` }),
    word: { en: 'Opens', id: 'Dibuka' },
  },
  due: {
    name: (activity) => ({ en: `${activity} is due`, id: `Tenggat ${activity}` }),
    word: { en: 'Due', id: 'Tenggat' },
  },
  close: {
    name: (activity) => ({ en: `${activity} closes`, id: `${activity} ditutup` }),
    word: { en: 'Closes', id: 'Ditutup' },
  },
  gradingdue: {
    name: (activity) => ({ en: `Grades for ${activity} are due`, id: `Tenggat nilai ${activity}` }),
    word: { en: 'Grades due', id: 'Tenggat nilai' },
  },
};

/**
 * A cmid of 0 counts as none.
 */
export function moduleOf({ cmid }: CalendarEvent, { site }: Call): Module | undefined {
  return cmid ? coursesOf(site).modules.find(({ id }) => id === cmid) : undefined;
}

/** Whether an event concerns the caller. */
export function sees(event: CalendarEvent, call: Call): boolean {
  const { site, user } = call;
  const { courses, groups, enrolments } = coursesOf(site);
  const module = moduleOf(event, call);
  // The module's course wins over that of the event. An event with neither is judged as one of the
  // site home.
  const courseid = module?.course ?? event.courseid ?? siteHomeId;
  const course = courses.find(({ id }) => id === courseid);
  const takesPart = !!user.admin || !!enrolmentOf(site, user, courseid);
  // Taking part is not enough for a hidden course: there, teaches has to be true as well.
  const isOpen = takesPart && (!course?.hidden || teaches(site, user, courseid));

  switch (event.type) {
    case 'site':
      return true;
    case 'user':
      return event.userid === user.id;
    case 'category':
      // Being enrolled in one course of the category is enough, also in one further down.
      // categoryPath climbs from the course's category outwards, so an event of an outer category
      // reaches those in the inner ones, but not the reverse.
      return (
        !!user.admin ||
        enrolments.some(
          (entry) =>
            entry.userid === user.id &&
            categoryPath(courses.find(({ id }) => id === entry.courseid)?.categoryid).some(
              ({ id }) => id === event.categoryid,
            ),
        )
      );
    case 'course':
      return isOpen;
    case 'group':
      // Those who teach the course see the events of all its groups, others only those of groups
      // they are members of.
      return (
        isOpen &&
        (teaches(site, user, courseid) ||
          groups.some(({ id, members }) => id === event.groupid && members.includes(user.id)))
      );
    case 'gradingdue':
      return isOpen && teaches(site, user, courseid);
    default:
      // This is for the remaining dates of activities: open, due and close. If the module can't be
      // found, nobody sees them.
      return !!module && isOpen && isUsable(module, call);
  }
}

export function eventRecord(event: CalendarEvent, call: Call): AddonCalendarEventRecord {
  const { site, say, data } = call as Call<{ events: CalendarEvent[] }>;
  const module = moduleOf(event, call);
  const { courses, groups } = coursesOf(site);
  // Unlike in sees, there is no fallback to the site home: an event without a course gets no
  // course in its record.
  const courseid = module?.course ?? event.courseid;
  const course = courses.find(({ id }) => id === courseid);
  const category = categoryPath(event.categoryid);
  const canChange = mayChange(event, call);
  const url = `${site.url}/calendar/view.php?view=day&time=${event.timestart}`;

  // The part of an activity is spread in last, so its name, description and link replace those of
  // the event. eventcount covers the whole series as stored, whoever asks.
  return {
    id: event.id,
    name: say(event.name),
    description: event.description && say(event.description),
    location: event.location,
    eventtype: event.type,
    timestart: event.timestart,
    timeduration: event.timeduration,
    timesort: event.timestart,
    timemodified: event.modified,
    repeatid: event.repeatid,
    eventcount: event.repeatid
      ? data.events.filter(({ repeatid }) => repeatid === event.repeatid).length
      : undefined,
    courseid,
    course: course && {
      id: course.id,
      fullname: say(course.fullname),
      fullnamedisplay: say(course.fullname),
      viewurl: `${site.url}/course/view.php?id=${course.id}`,
    },
    groupid: event.groupid,
    groupname: groups.find(({ id }) => id === event.groupid)?.name,
    iscategoryevent: event.type === 'category',
    categoryid: event.categoryid,
    category: category.length
      ? { id: category[0].id, nestedname: nestedName(category, say) }
      : undefined,
    url,
    canedit: canChange,
    candelete: canChange,
    ...(module && activityPart(event.type as ActivityDateKind, module, call)),
  };
}

/**
 * The kind must be a key of happenings. eventRecord casts the type, so an event of another type
 * that had the cmid of a module would fail at the lookup.
 */
function activityPart(kind: ActivityDateKind, module: Module, { site, say }: Call) {
  const activityname = say(module.name);
  return {
    name: say(happenings[kind].name(activityname)),
    description: module.description && say(module.description),
    url: `${site.url}/mod/${module.modname}/view.php?id=${module.id}`,
    modulename: module.modname,
    instance: module.instance,
    activityname,
    activitystr: say(happenings[kind].word),
    purpose: moduleTypes[module.modname].purpose,
    branded: false,
    icon: { component: module.modname, iconurl: iconOf(site, module) },
  };
}

/** Whether the caller may change or delete an event. Dates of activities change in their activity. */
export function mayChange(event: CalendarEvent, { site, user }: Call): boolean {
  // Having made an event counts only for the type user: whoever made one for a course but doesn't
  // teach there can't change it. Events of courses and groups need their courseid here, though the
  // type leaves it optional.
  switch (event.type) {
    case 'user':
      return event.userid === user.id;
    case 'site':
    case 'category':
      return !!user.admin;
    case 'course':
    case 'group':
      return teaches(site, user, event.courseid!);
    default:
      return false;
  }
}

/** A category and those around it, from the inside out. */
function categoryPath(categoryid: number | undefined): typeof categories {
  // Climbs until no category has the wanted id, so an unknown or absent id gives an empty path.
  // The parents mustn't form a circle, or this would never end.
  const category = categories.find(({ id }) => id === categoryid);
  return category ? [category, ...categoryPath(category.parent)] : [];
}

/**
 * The path runs from the inside out, but the name reads from the outside in. map has made a new
 * array, so reverse leaves the given path as it is.
 */
const nestedName = (path: typeof categories, say: Call['say']) =>
  path
    .map(({ name }) => say(name))
    .reverse()
    .join(' / ');
