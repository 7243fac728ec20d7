/*
 * Creates, changes and deletes calendar events, one at a time or as a weekly series. What is
 * submitted goes through readEvent, which refuses or returns clean fields, before any event is
 * touched. The events of a series share a repeatid, the id of the first, and are otherwise
 * separate records. Times of repeats are worked out by calendar days in the submitted time zone,
 * so they keep their hour when the clocks change.
 */
import type {
  AddonCalendarSavedEvent,
  AddonCalendarSubmittedEvent,
} from '../../src/calendar/calendar.contract.ts';
import type { SiteParams } from '../../src/services/sites/protocol.contract.ts';
import { need, refuse, requireById } from '../core/refusal.ts';
import { requireNewest, versionTime } from '../core/versions.ts';
import { coursesOf, teaches } from '../courses/data.ts';
import type { Call } from '../feature.ts';
import { categories } from '../courses/seed.ts';
import { addEvent, type CalendarEvent } from './data.ts';
import { addDays } from './dates.ts';
import { eventRecord, mayChange, sees } from './records.ts';

type CalendarCall = Call<{ events: CalendarEvent[]; lastId: number }>;

/** Nobody plans this in the school's calendar. */
const refusedName = /^(skip school|bolos)/i;

/** What the caller may make in a course; in any when there is none. */
export function allowedTypes(courseid: number, { site, user }: Call): string[] {
  const { courses, groups } = coursesOf(site);
  const taught = courses
    .map(({ id }) => id)
    .filter((id) => (!courseid || id === courseid) && teaches(site, user, id));
  // Groups count only in courses that the caller teaches, so a teacher whose courses have no
  // groups can't make a group event.
  return [
    'user',
    ...(taught.length ? ['course'] : []),
    ...(groups.some((group) => taught.includes(group.courseid)) ? ['group'] : []),
    ...(user.admin ? ['category', 'site'] : []),
  ];
}

export function requireEvent(eventid: number, call: CalendarCall): CalendarEvent {
  const event = requireById(call.data.events, eventid);
  return sees(event, call) ? event : refuse('nopermissions');
}

export function createEvent(
  submitted: AddonCalendarSubmittedEvent,
  call: CalendarCall,
): AddonCalendarSavedEvent {
  const event = { ...readEvent(submitted, call), userid: call.user.id, modified: call.now };
  // A repeat without a number becomes 0 and is refused below, rather than passing as a single
  // event.
  const repeats = submitted.repeat ? (submitted.repeats ?? 0) : 1;
  if (!Number.isInteger(repeats) || repeats < 1 || repeats > 200) {
    refuse('invalidparameter');
  }
  const first = addEvent(call.data, event);
  if (repeats > 1) {
    // The id is known only once the event is added, so the first is marked afterwards. Single
    // events get no repeatid.
    first.repeatid = first.id;
    for (let week = 1; week < repeats; week++) {
      // Counted from the first event and not from the one before: the third lies 14 days after it.
      const time = timeAfter(event, 7 * week, submitted.timezone);
      addEvent(call.data, { ...event, repeatid: first.id, ...time });
    }
  }
  return savedRecord(first, seriesOf(first, call), call);
}

export function updateEvent(
  { eventid, ...submitted }: SiteParams<'core_calendar_update_event'>,
  call: CalendarCall,
): AddonCalendarSavedEvent {
  const event = requireChangeable(eventid, call);
  requireNewest({ modified: 0, ...event }, submitted);
  const changed = readEvent(submitted, call);
  // Kept aside because the loop also overwrites the event itself, and the later ones still need
  // their distance from its old time.
  const former = event.timestart;
  const series = submitted.repeateditall ? seriesOf(event, call) : [event];
  for (const each of series) {
    // Rounded, as a week with a change of clocks isn't a whole number of 24 hours: 167 hours are
    // 6.96 days and count as 7. Events before the edited one get a negative number.
    const days = Math.round((each.timestart - former) / 86_400);
    const time = timeAfter(changed, days, submitted.timezone);
    const modified = versionTime(call.now, { modified: 0, ...each });
    // The new time has to come after the changed fields, which hold that of the edited event. Id,
    // owner and repeatid aren't among them and stay.
    Object.assign(each, changed, time, { modified, editid: submitted.editid });
  }
  return savedRecord(event, series, call);
}

export function deleteEvent(
  { eventid, repeat }: { eventid: number; repeat: boolean },
  call: CalendarCall,
): { status: boolean } {
  const event = requireChangeable(eventid, call);
  const deleted = repeat ? seriesOf(event, call) : [event];
  // Puts a new array in place of the old one, so the events must be read from the data again after
  // this.
  call.data.events = call.data.events.filter((each) => !deleted.includes(each));
  return { status: true };
}

/** The time of an event some days later. One of a whole day stays so when the clocks change. */
function timeAfter(
  { timestart, timeduration }: Pick<CalendarEvent, 'timestart' | 'timeduration'>,
  days: number,
  timezone: string,
) {
  // Start and end are moved separately. A whole day of 86,400 seconds that lands on the day when
  // clocks go forward lasts 82,800.
  const start = addDays(timestart, days, timezone);
  return {
    timestart: start,
    timeduration: addDays(timestart + timeduration, days, timezone) - start,
  };
}

const savedRecord = (event: CalendarEvent, series: CalendarEvent[], call: CalendarCall) => ({
  ...eventRecord(event, call),
  others: series.filter((other) => other !== event).map(({ id, timestart }) => ({ id, timestart })),
});

function requireChangeable(eventid: number, call: CalendarCall): CalendarEvent {
  const event = requireEvent(eventid, call);
  return mayChange(event, call) ? event : refuse('nopermissions');
}

/**
 * An event without a repeatid is a series of one.
 */
const seriesOf = (event: CalendarEvent, { data }: CalendarCall) =>
  event.repeatid ? data.events.filter(({ repeatid }) => repeatid === event.repeatid) : [event];

/** The event that somebody has written, when all in it is right and they may make it. */
function readEvent(submitted: AddonCalendarSubmittedEvent, call: CalendarCall) {
  need(submitted, 'name', 'eventtype', 'timestart');
  const { name, eventtype, timestart, duration, description, location } = submitted;
  if (refusedName.test(name.trim())) {
    refuse('namerefused', {
      en: 'The school’s calendar doesn’t take that name.',
      id: 'Nama itu tidak diterima di kalender sekolah.',
    });
  }
  const { courses, groups } = coursesOf(call.site);
  // A group event names its course in a field of its own.
  const courseid = eventtype === 'group' ? submitted.groupcourseid : submitted.courseid;
  // Without a course this asks about any course. A teacher who forgot to choose one passes here
  // and is refused below as incomplete.
  if (!allowedTypes(courseid ?? 0, call).includes(eventtype)) {
    refuse('nopermissions');
  }
  const isComplete = {
    user: true,
    site: true,
    category: categories.some(({ id }) => id === submitted.categoryid),
    course: courses.some(({ id }) => id === courseid),
    group: groups.some((group) => group.id === submitted.groupid && group.courseid === courseid),
  }[eventtype];
  const timeduration = {
    0: 0,
    1: (submitted.timedurationuntil ?? 0) - timestart,
    2: 60 * (submitted.timedurationminutes ?? -1),
  }[duration];
  // Written as a negation so that it also catches undefined, which an unknown kind of duration
  // gives. Missing minutes count as -1 and end up here too, as -60 seconds.
  if (!isComplete || !(timeduration >= 0)) {
    refuse('invalidparameter');
  }
  const isOfCourse = eventtype === 'course' || eventtype === 'group';
  // Ids that don't fit the type are set to undefined and not left out, so that updateEvent clears
  // the old ones when an event changes its type.
  return {
    type: eventtype as CalendarEvent['type'],
    name: name.trim(),
    description: description.text,
    location,
    timestart,
    timeduration,
    courseid: isOfCourse ? courseid : undefined,
    groupid: eventtype === 'group' ? submitted.groupid : undefined,
    categoryid: eventtype === 'category' ? submitted.categoryid : undefined,
  };
}
