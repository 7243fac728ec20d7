import type { CoreSite } from '@/services/sites/site';
import { dayjs } from '@/services/time/dayjs';
import type { AddonCalendarEventRecord } from '../calendar.contract';
import { endOf } from '../event';

/** Brings the days, months and lists of the calendar up to date: without some events, and with the one that is there now. */
export async function updateEvents(
  site: CoreSite,
  isGone: (event: AddonCalendarEventRecord) => boolean,
  event?: AddonCalendarEventRecord,
): Promise<void> {
  /** The events of a period, in seconds. */
  const update = <Part extends { events: AddonCalendarEventRecord[] }>(
    part: Part,
    from: number,
    to: number,
  ): Part => {
    // What ends at midnight doesn't reach into the next day.
    const isHere =
      event && event.timestart < to && Math.max(event.timestart, endOf(event) - 1) >= from;
    const others = part.events.filter((one) => !isGone(one));
    const events = [...others, ...(isHere ? [event] : [])];

    return { ...part, events: events.sort((one, other) => one.timestart - other.timestart) };
  };

  await site.updateAnswers('core_calendar_get_events', {}, (list, { timestart, timeend }) =>
    update(list, timestart, timeend),
  );
  await site.updateAnswers(
    'core_calendar_get_calendar_day_view',
    {},
    (list, { year, month, day }) => update(list, ...periodOf(year, month, day)),
  );
  await site.updateAnswers('core_calendar_get_calendar_monthly_view', {}, (answer, params) => ({
    ...answer,
    weeks: answer.weeks.map((week) => ({
      ...week,
      days: week.days.map((day) => update(day, ...periodOf(params.year, params.month, day.mday))),
    })),
  }));
  await site.updateAnswers('core_calendar_get_event', {}, (one) => (isGone(one) ? event : one));
}

/** From the beginning of a day to its end, in seconds. */
const periodOf = (year: number, month: number, day: number): [number, number] => {
  const start = dayjs(new Date(year, month - 1, day));

  return [start.unix(), start.add(1, 'day').unix()];
};
