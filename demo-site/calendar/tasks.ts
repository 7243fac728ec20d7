/*
 * Picks, sorts and pages what the caller still has to do. Filters on time, position and course
 * come first; isToDo then judges by the caller's role, and the search runs on the finished
 * records, since it needs the names in the caller's words. Teachers get a grading task only where
 * the type of the activity has a counter in worksToGrade.
 */
import type {
  AddonCalendarActionEventRecord,
  AddonCalendarActionEvents,
} from '../../src/calendar/calendar.contract.ts';
import type { SiteParams } from '../../src/services/sites/protocol.contract.ts';
import { completionRecord } from '../courses/contents.ts';
import { coursesOf, enrolmentOf } from '../courses/data.ts';
import type { Module } from '../courses/seed.ts';
import type { Call } from '../feature.ts';
import type { CalendarEvent } from './data.ts';
import { eventRecord, moduleOf, sees } from './records.ts';

type Wanted = SiteParams<'core_calendar_get_action_events_by_timesort'>;

/** One page of what the caller still has to do, in all courses or in one. */
export function tasksOf(
  call: Call<{ events: CalendarEvent[] }>,
  {
    timesortfrom = 0,
    timesortto = Infinity,
    aftereventid,
    limitnum = 20,
    searchvalue = '',
  }: Wanted,
  courseid?: number,
): AddonCalendarActionEvents {
  const { events } = call.data;
  // Without aftereventid, or when that event no longer exists, the list starts from the beginning.
  const last = events.find(({ id }) => id === aftereventid);
  const wanted = events
    .filter(({ timestart }) => timestart >= timesortfrom && timestart < timesortto)
    .filter((event) => !last || inOrder(last, event) < 0)
    .filter((event) => !courseid || moduleOf(event, call)?.course === courseid)
    .filter((event) => isToDo(event, call))
    .sort(inOrder)
    .map((event) => taskRecord(event, call))
    .filter((record) => mentions(record, searchvalue));
  // With 23 tasks and a limit of 20, the first page gives the id of its last task, to ask on with;
  // the second has 3 and gives none.
  const page = wanted.slice(0, limitnum);

  return { events: page, lastid: wanted.length > page.length ? page.at(-1)?.id : undefined };
}

/**
 * The id settles equal times, so a page that ends between two events of the same second neither
 * repeats nor skips one.
 */
const inOrder = (a: CalendarEvent, b: CalendarEvent) => a.timestart - b.timestart || a.id - b.id;

/** How many works wait for a grade, by the types of their activities: those that are graded by hand add themselves. */
export const worksToGrade: Partial<Record<string, (module: Module, call: Call) => number>> = {};

const countToGrade = (module: Module, call: Call) =>
  worksToGrade[module.modname]?.(module, call) ?? 0;

/** Somebody like the caller has to do it, and hasn't. What has closed can't be done any more. */
function isToDo(event: CalendarEvent, call: Call): boolean {
  const { site, user, now } = call;
  const module = moduleOf(event, call);
  const role = module && enrolmentOf(site, user, module.course)?.role;
  if (!role || !sees(event, call)) {
    return false;
  }
  // For a teacher no other kind of date counts, and this one only while something waits for a
  // grade.
  if (role === 'teacher') {
    return event.type === 'gradingdue' && countToGrade(module, call) > 0;
  }
  // Without a task, only an opening still to come is listed, as a notice. A closing date with a
  // task drops out here once its time has come, while a due date stays when it is overdue.
  if (!event.task || (event.type === 'close' && event.timestart <= now)) {
    return event.type === 'open' && event.timestart > now;
  }
  const { doneBy = 'submit' } = event.task;
  const isDone = coursesOf(site).met.some(
    ({ cmid, userid, rule }) => cmid === module.id && userid === user.id && rule === doneBy,
  );
  // Either is enough: the rule of the task was met, or the activity has a completion state other
  // than 0.
  return !isDone && !completionRecord(module, call).state;
}

function taskRecord(event: CalendarEvent, call: Call): AddonCalendarActionEventRecord {
  const record = eventRecord(event, call);
  const { task, type } = event;
  // An absent count is sent as 1, with showitemcount off.
  const count = type === 'gradingdue' ? countToGrade(moduleOf(event, call)!, call) : task?.count;
  return {
    ...record,
    action: task && {
      name: call.say(task.name),
      url: record.url,
      itemcount: count ?? 1,
      showitemcount: count !== undefined,
      actionable: type !== 'open' || event.timestart <= call.now,
    },
  };
}

/**
 * Name, activity and course are searched as one text, without regard to case; a blank search fits
 * every record.
 */
function mentions(record: AddonCalendarActionEventRecord, search: string): boolean {
  const text = [record.name, record.activityname, record.course?.fullname].join(' ').toLowerCase();
  return text.includes(search.trim().toLowerCase());
}
