/*
 * Selects the caller's events by time and lays them out as the grid of a month. monthOf fetches
 * the events of the whole month once through recordsOf, notes the first and last day of each in
 * the wanted time zone, and then sorts them into days and the days into weeks. An event is
 * measured by its last second, not by its end.
 */
import type {
  AddonCalendarDayRecord,
  AddonCalendarEventRecord,
  AddonCalendarMonthRecord,
} from '../../src/calendar/calendar.contract.ts';
import type { Call } from '../feature.ts';
import type { CalendarEvent } from './data.ts';
import { dayIn, dayText } from './dates.ts';
import { eventRecord, sees } from './records.ts';

type CalendarCall = Call<{ events: CalendarEvent[] }>;

const personalTypes = ['site', 'category', 'group', 'user'];

/** The caller's events in order; the condition gets the first and the last second of each. */
export function recordsOf(
  call: CalendarCall,
  isWanted: (start: number, end: number) => boolean,
): AddonCalendarEventRecord[] {
  // filter makes a new array, so sorting leaves the stored events in their order. The id decides
  // between events with the same start.
  return call.data.events
    .filter((event) => isWanted(event.timestart, lastSecond(event)))
    .filter((event) => sees(event, call))
    .sort((a, b) => a.timestart - b.timestart || a.id - b.id)
    .map((event) => eventRecord(event, call));
}

export function monthOf(
  { year, month, timezone }: { year: number; month: number; timezone: string },
  call: CalendarCall,
): AddonCalendarMonthRecord {
  const firstWeekDay = Number(call.site.settings.config['calendar_startwday']);
  // Day 0 of the following month is the last day of this one: Date.UTC counts months from 0, so
  // month 2 of 2026 gives 28.
  const count = new Date(Date.UTC(year, month, 0)).getUTCDate();
  const [first, last] = [dayText(year, month, 1), dayText(year, month, count)];
  const today = dayIn(call.now, timezone);
  const events = recordsOf(call, (start, end) => {
    return dayIn(start, timezone) <= last && dayIn(end, timezone) >= first;
  }).map((event) => ({
    event,
    from: dayIn(event.timestart, timezone),
    to: dayIn(lastSecond(event), timezone),
  }));

  const days = Array.from({ length: count }, (_, index): AddonCalendarDayRecord => {
    const day = dayText(year, month, index + 1);
    const ofDay = events.filter(({ from, to }) => from <= day && to >= day);
    const types = ofDay.map(({ event: { eventtype } }) =>
      personalTypes.includes(eventtype) ? eventtype : 'course',
    );
    return {
      mday: index + 1,
      events: ofDay.map(({ event }) => event),
      hasevents: ofDay.length > 0,
      calendareventtypes: [...new Set(types)],
      haslastdayofevent: ofDay.some(({ from, to }) => from < day && to === day),
      isweekend: [0, 6].includes(new Date(day).getUTCDay()),
      istoday: day === today,
    };
  });
  // The cells before the first day. If the month starts on a Sunday (0) and weeks on Monday (1),
  // (0 - 1 + 7) % 7 is 6, and 31 days then need 6 rows.
  const empty = (new Date(first).getUTCDay() - firstWeekDay + 7) % 7;
  const weeks = Array.from({ length: Math.ceil((empty + count) / 7) }, (_, week) => {
    const before = week ? 0 : empty;
    // With 6 empty cells, the first week is slice(0, 1) and the second slice(1, 8). Without
    // Math.max, the negative start would count from the end of the array.
    const ofWeek = days.slice(Math.max(0, 7 * week - empty), 7 * (week + 1) - empty);
    return {
      prepadding: Array.from({ length: before }, (_, index) => index),
      days: ofWeek,
      postpadding: Array.from({ length: 7 - before - ofWeek.length }, (_, index) => index),
    };
  });

  return {
    weeks,
    daynames: Array.from({ length: 7 }, (_, index) => ({ dayno: (firstWeekDay + index) % 7 })),
  };
}

/** What ends at midnight doesn't reach into the next day. */
const lastSecond = ({ timestart, timeduration }: { timestart: number; timeduration: number }) =>
  timestart + Math.max(0, timeduration - 1);
