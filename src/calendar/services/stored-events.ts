import type { SiteParams } from '@/services/sites/protocol.contract';
import type { CoreSite } from '@/services/sites/site';
import { dayjs } from '@/services/time/dayjs';
import { CoreTimeUtils } from '@/services/time/time-utils';
import type { AddonCalendarEventRecord, AddonCalendarMonthRecord } from '../calendar.contract';
import { lastSecondOf, typeOf } from '../event';

type Period = SiteParams<'core_calendar_get_events'>;

/** Answers about events expire together: a change may touch any of them. */
export const EVENTS_KEY = 'AddonCalendar:events';

/** The functions that tell of several events. */
const LISTS: (
  | 'core_calendar_get_events'
  | 'core_calendar_get_calendar_monthly_view'
  | 'core_calendar_get_calendar_day_view'
)[] = [
  'core_calendar_get_events',
  'core_calendar_get_calendar_monthly_view',
  'core_calendar_get_calendar_day_view',
];

interface Day {
  year: number;
  month: number;
  day: number;
  timezone: string;
}

/** The first and the last day of an event where somebody is, such as "2027-03-29". */
interface Days {
  first: string;
  last: string;
}

/** Brings what the site has told of its calendar up to date: without some events, and with those that it has now. */
export async function updateEvents(
  site: CoreSite,
  isGone: (event: AddonCalendarEventRecord) => boolean,
  saved: AddonCalendarEventRecord[] = [],
): Promise<void> {
  const findSaved = byDay(saved);
  const update = <List extends { events: AddonCalendarEventRecord[] }>(
    list: List,
    added: AddonCalendarEventRecord[],
  ): List => {
    const kept = list.events.filter((event) => !isGone(event));
    const events = [...kept, ...added].sort(inOrder);

    return added.length || kept.length < list.events.length ? { ...list, events } : list;
  };

  await site.updateAnswers('core_calendar_get_events', {}, (list, { timestart, timeend }) =>
    update(
      list,
      saved.filter((event) => event.timestart < timeend && lastSecondOf(event) >= timestart),
    ),
  );
  await site.updateAnswers('core_calendar_get_calendar_day_view', {}, (list, day) =>
    update(list, findSaved(day)),
  );
  await site.updateAnswers('core_calendar_get_calendar_monthly_view', {}, (month, params) => ({
    ...month,
    weeks: month.weeks.map((week) => ({
      ...week,
      days: week.days.map((day) => {
        const date = { ...params, day: day.mday };
        const { events } = update(day, findSaved(date));

        return events === day.events ? day : { ...day, events, ...marksOf(date, events) };
      }),
    })),
  }));
  await site.updateAnswers('core_calendar_get_event', {}, (event) =>
    isGone(event) ? saved.find(({ id }) => id === event.id) : event,
  );
  // Reminders also lead to events whose month nobody has opened.
  for (const event of saved) {
    const params = { eventid: event.id };
    await site.foretellAnswer('core_calendar_get_event', params, event, { cacheKey: EVENTS_KEY });
  }
}

/** The newest that stored answers tell of an event. */
export const findStoredEvent = (
  site: CoreSite,
  eventId: number,
): Promise<AddonCalendarEventRecord | undefined> =>
  site.findInAnswers(
    ['core_calendar_get_event', ...LISTS],
    EVENTS_KEY,
    (answer) => {
      if ('id' in answer) {
        return answer.id === eventId ? answer : undefined;
      }
      const lists = 'weeks' in answer ? answer.weeks.flatMap(({ days }) => days) : [answer];

      return lists.flatMap(({ events }) => events).find(({ id }) => id === eventId);
    },
    `"id":${eventId}`,
  );

/** The same of a day. */
export const findStoredDay = (
  site: CoreSite,
  day: Day,
): Promise<{ events: AddonCalendarEventRecord[] } | undefined> =>
  site.findInAnswers(LISTS, EVENTS_KEY, (answer, params) => {
    const events = eventsOn(day, answer, params);

    return events && { events };
  });

/**
 * The same of a period, in seconds: one answer may know some of its days, and another one the rest. Where `mustKnowAll`, that is
 * nothing while some days aren't known.
 */
export async function findStoredEvents(
  site: CoreSite,
  { timestart, timeend }: Period,
  timezone: string,
  mustKnowAll = false,
): Promise<AddonCalendarEventRecord[] | undefined> {
  const days: Day[] = [];
  for (
    let day = dayjs(timestart * 1000);
    day.unix() < timeend;
    day = day.add(1, 'day').startOf('day')
  ) {
    days.push({ year: day.year(), month: day.month() + 1, day: day.date(), timezone });
  }
  const found = new Map<number, AddonCalendarEventRecord>();
  let unknown = days;
  await site.findInAnswers(LISTS, EVENTS_KEY, (answer, params) => {
    unknown = unknown.filter((day) => {
      const events = eventsOn(day, answer, params);
      events?.forEach((event) => found.set(event.id, found.get(event.id) ?? event));

      return !events;
    });

    return unknown.length ? undefined : true;
  });
  const events = [...found.values()].filter(
    (event) => event.timestart < timeend && lastSecondOf(event) >= timestart,
  );

  const isKnown = mustKnowAll ? !unknown.length : unknown.length < days.length;

  return isKnown ? events.sort(inOrder) : undefined;
}

/**
 * Deletes what was read on former days when a new answer tells of the same time to come. Whoever asks about "from today on" asks
 * something new each day, and the answers would pile up.
 */
export async function forgetFormerDays(
  site: CoreSite,
  { timestart, timeend }: Period,
): Promise<void> {
  const today = CoreTimeUtils.getMidnightForTimestamp();
  if (timestart <= today) {
    await site.forgetAnswers(
      'core_calendar_get_events',
      (former) => former.timestart < today && former.timeend < timeend,
    );
  }
}

/** What an answer tells of a day; nothing when it doesn't know the day. */
function eventsOn(
  { year, month, day, timezone }: Day,
  answer: AddonCalendarMonthRecord | { events: AddonCalendarEventRecord[] },
  params: SiteParams<(typeof LISTS)[number]>,
): AddonCalendarEventRecord[] | undefined {
  if ('timestart' in params) {
    const start = dayjs(new Date(year, month - 1, day));
    const [from, to] = [start.unix(), start.add(1, 'day').startOf('day').unix()];
    const isKnown = 'events' in answer && params.timestart <= from && params.timeend >= to;

    return isKnown
      ? answer.events.filter((event) => event.timestart < to && lastSecondOf(event) >= from)
      : undefined;
  }
  if (params.year !== year || params.month !== month || params.timezone !== timezone) {
    return undefined;
  }
  if ('weeks' in answer) {
    return answer.weeks.flatMap(({ days }) => days).find(({ mday }) => mday === day)?.events;
  }

  return 'day' in params && params.day === day ? answer.events : undefined;
}

const inOrder = (one: AddonCalendarEventRecord, other: AddonCalendarEventRecord) =>
  one.timestart - other.timestart || one.id - other.id;

/** What a month shows of a day beside its events. */
function marksOf(day: Day, events: AddonCalendarEventRecord[]) {
  const endsHere = ({ first, last }: Days) => first < last && last === textOf(day);

  return {
    hasevents: events.length > 0,
    calendareventtypes: [...new Set(events.map(typeOf))],
    haslastdayofevent: events.some((event) => endsHere(daysOf(event, day.timezone))),
  };
}

/** Finds events by the days on which they begin, go on or end. */
function byDay(events: AddonCalendarEventRecord[]) {
  const days = new Map<string, Days[]>();

  return (day: Day): AddonCalendarEventRecord[] => {
    const { timezone } = day;
    const known = days.get(timezone) ?? events.map((event) => daysOf(event, timezone));
    days.set(timezone, known);
    const text = textOf(day);

    return events.filter((_, index) => known[index].first <= text && known[index].last >= text);
  };
}

const textOf = ({ year, month, day }: Day) =>
  [year, month, day].map((part) => String(part).padStart(2, '0')).join('-');

function daysOf(event: AddonCalendarEventRecord, timeZone: string): Days {
  const format = new Intl.DateTimeFormat('sv', { timeZone });

  return {
    first: format.format(event.timestart * 1000),
    last: format.format(lastSecondOf(event) * 1000),
  };
}
