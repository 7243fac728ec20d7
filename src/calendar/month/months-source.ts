import { Translate } from '@/services/lang/translate';
import {
  type CoreDynamicSlide,
  CoreDynamicSlidesItemsSource,
} from '@/services/lists/slides-items-source';
import { isNotReached } from '@/services/sites/failures';
import { dayjs } from '@/services/time/dayjs';
import { CoreTimeUtils } from '@/services/time/time-utils';
import type { AddonCalendarMonthRecord } from '../calendar.contract';
import { AddonCalendarData } from '../calendar-data';
import { type AddonCalendarEvent, type AddonCalendarFilter, endOf, nameOnOneLine } from '../event';
import { AddonCalendar, readingOptions } from '../services/calendar';
import { AddonCalendarHelper } from '../services/helper';

export interface AddonCalendarMonth extends CoreDynamicSlide {
  /** The first day. */
  date: dayjs.Dayjs;
  weeks?: AddonCalendarMonthWeek[];
  weekDays?: { shortname: string; fullname: string }[];
  /** Only what was written on this device shows, as the site couldn't be asked. */
  isPartial?: boolean;
}

interface AddonCalendarMonthWeek {
  prepadding: number[];
  days: AddonCalendarMonthDay[];
  postpadding: number[];
}

export interface AddonCalendarMonthDay {
  mday: number;
  /** The whole date, for screen readers. */
  periodName: string;
  isToday: boolean;
  isPast: boolean;
  /** Classes for what is special about the day. */
  marks: string;
  events: AddonCalendarEvent[];
  /** As the filter leaves them. */
  types: string[];
  count: number;
  /** The first ones, for which there is room. */
  listed: AddonCalendarListedEvent[];
}

export interface AddonCalendarListedEvent {
  id: number;
  name: string;
  time: string;
  /** What screen readers say before the name. */
  kind: string;
  /** Its type, and whether it is over. */
  marks: string;
  icon?: { name: string; label: string };
}

/** When there are more events than this, a line tells how many. */
const MOST_LISTED = 4;

/** The months of the calendar, without end. */
export class AddonCalendarMonthSlidesItemsManagerSource extends CoreDynamicSlidesItemsSource<AddonCalendarMonth> {
  readonly data: AddonCalendarData;
  /** Whether stored answers of any age will do. */
  usesStored = false;

  constructor(
    private readonly siteId: string,
    private readonly getFilter: () => AddonCalendarFilter,
    date: dayjs.Dayjs,
  ) {
    super({ date });
    this.data = new AddonCalendarData(siteId);
  }

  override fetchData(): Promise<void> {
    return this.data.load();
  }

  getItemId({ date }: AddonCalendarMonth): string {
    return AddonCalendarHelper.getMonthId(date);
  }

  getPreviousItem({ date }: AddonCalendarMonth): AddonCalendarMonth {
    return { date: date.subtract(1, 'month') };
  }

  getNextItem({ date }: AddonCalendarMonth): AddonCalendarMonth {
    return { date: date.add(1, 'month') };
  }

  async loadItemData(
    { date }: AddonCalendarMonth,
    preferOffline = false,
  ): Promise<AddonCalendarMonth> {
    const record = preferOffline ? undefined : await this.readMonth(date);
    const { weeks, daynames } =
      record ?? AddonCalendarHelper.getOfflineMonthWeeks(date.year(), date.month() + 1);
    const month: AddonCalendarMonth = {
      date,
      isPartial: !record && !preferOffline,
      weekDays: AddonCalendar.getWeekDays(daynames[0].dayno),
      weeks: await Promise.all(
        weeks.map(async ({ days, ...padding }) => ({
          ...padding,
          days: await Promise.all(days.map((day) => this.prepareDay(date, day))),
        })),
      ),
    };
    this.filterMonth(month);

    return month;
  }

  /** Has all months show what the filter lets through, and which day it is. */
  filterAll(): void {
    this.getItems()?.forEach((month) => this.filterMonth(month));
  }

  /** Nothing when the site can't be reached. */
  private async readMonth(date: dayjs.Dayjs): Promise<AddonCalendarMonthRecord | undefined> {
    const options = readingOptions(this.siteId, this.usesStored);
    try {
      return await AddonCalendar.getMonthlyEvents(date.year(), date.month() + 1, options);
    } catch (error) {
      return isNotReached(error) ? undefined : Promise.reject(error);
    }
  }

  private async prepareDay(
    month: dayjs.Dayjs,
    { mday, events, isweekend, haslastdayofevent }: AddonCalendarMonthRecord['weeks'][0]['days'][0],
  ): Promise<AddonCalendarMonthDay> {
    const date = month.date(mday);
    const formatted = await Promise.all(
      events.map((event) => AddonCalendarHelper.formatEventData(event)),
    );
    const marks = { weekend: isweekend, 'last-day-of-event': haslastdayofevent };

    return {
      mday,
      periodName: CoreTimeUtils.userDate(date.valueOf(), 'core.strftimedaydate'),
      isToday: false,
      isPast: false,
      marks: Object.entries(marks)
        .filter(([, isSet]) => isSet)
        .map(([name]) => name)
        .join(' '),
      events: this.data.merge(date, formatted).events,
      types: [],
      count: 0,
      listed: [],
    };
  }

  private filterMonth(month: AddonCalendarMonth): void {
    const now = CoreTimeUtils.timestamp();
    const today = CoreTimeUtils.getMidnightForTimestamp(now);
    for (const day of month.weeks?.flatMap(({ days }) => days) ?? []) {
      const events = this.data.filter(day.events, this.getFilter());
      const marks = { hasevents: false, calendareventtypes: [] as string[] };
      AddonCalendarHelper.calculateDayData(marks, events);
      day.types = marks.calendareventtypes;
      day.count = events.length;
      const start = month.date.date(day.mday).startOf('day').unix();
      day.isToday = start === today;
      day.isPast = start < today;
      day.listed = events
        .slice(0, events.length > MOST_LISTED ? MOST_LISTED - 1 : MOST_LISTED)
        .map((event) => this.list(event, start, now));
    }
  }

  /** Ready to be drawn: months hold hundreds of events, and have to follow a finger. */
  private list(event: AddonCalendarEvent, dayStart: number, now: number): AddonCalendarListedEvent {
    const { id, name, timestart, formattedType, iconTitle = '' } = event;
    const state = stateOf(event);

    return {
      id,
      name: nameOnOneLine(name),
      // What takes the whole day, or began before, has no time here.
      time:
        timestart > dayStart || !event.timeduration
          ? CoreTimeUtils.userDate(timestart * 1000, this.data.timeFormat)
          : '',
      kind: `${Translate.instant(`addon.calendar.type-${formattedType}`)} ${iconTitle}`,
      marks: `${formattedType} ${endOf(event) < now ? 'past' : ''}`,
      icon: state ? { ...state, label: Translate.instant(state.label) } : undefined,
    };
  }
}

/** How an event differs from what the site has. */
function stateOf({ deleted, offline, problem }: AddonCalendarEvent) {
  if (deleted) {
    return { name: 'fas-trash', label: 'core.deletedoffline' };
  }
  if (problem) {
    return { name: 'fas-triangle-exclamation', label: 'core.notaccepted' };
  }

  return offline && { name: 'fas-clock', label: 'core.notsent' };
}
