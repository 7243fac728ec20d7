import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseCategoryRecord } from '@/services/course/course.contract';
import { CoreCourse } from '@/services/course/course';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreSites } from '@/services/sites/sites';
import { dayjs } from '@/services/time/dayjs';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';
import type {
  AddonCalendarDayRecord,
  AddonCalendarEventRecord,
  AddonCalendarMonthRecord,
} from '../calendar.contract';
import {
  type AddonCalendarEvent,
  AddonCalendarEventIcons,
  AddonCalendarEventType,
  type AddonCalendarFilter,
  type AddonCalendarOfflineEvent,
  durationOf,
  lastSecondOf,
  readName,
  typeOf,
} from '../event';
import { AddonCalendar, type AddonCalendarAllowedTypes } from './calendar';

export type AddonCalendarCategories = Record<number, CoreCourseCategoryRecord>;
/** Events by month (`getMonthId`) and day of the month. */
export type AddonCalendarEventsByDay = Record<string, Record<number, AddonCalendarEvent[]>>;

const TYPES = Object.values(AddonCalendarEventType);
/** After a change, what it touches is read again, so that it is there without a connection. A long series is enough by then. */
const MOST_READ_AGAIN = 12;

/** Prepares events for the screens of the calendar. */
@Injectable({ providedIn: 'root' })
export class AddonCalendarHelperProvider {
  async formatEventData(event: AddonCalendarEventRecord): Promise<AddonCalendarEvent> {
    const { modulename, icon, course } = event;
    const formattedType = typeOf(event);

    return {
      ...event,
      name: readName(event.name),
      formattedType,
      ...(modulename
        ? {
            moduleIcon: await CoreCourseModuleDelegate.getModuleIconSrc(modulename, icon?.iconurl),
            iconTitle: CoreCourse.translateModuleName(modulename),
          }
        : { eventIcon: AddonCalendarEventIcons[formattedType] }),
      ...contextOf(formattedType, course?.id, event.categoryid),
    };
  }

  /** What is known of an event from its unsent changes. */
  formatOfflineEventData(event: AddonCalendarOfflineEvent): AddonCalendarEvent {
    const { id, name, timestart, location, description, names, problem } = event;
    const formattedType = event.eventtype as AddonCalendarEventType;
    const courseid = event.courseid ?? event.groupcourseid;
    const { course = '', group, category } = names;

    return {
      id,
      name,
      timestart,
      location,
      description: description.text,
      eventtype: formattedType,
      formattedType,
      timesort: timestart,
      timeduration: durationOf(event),
      ...(event.repeatid && { repeatid: event.repeatid }),
      courseid,
      course: courseid
        ? { id: courseid, fullname: course, fullnamedisplay: course, viewurl: courseUrl(courseid) }
        : undefined,
      groupid: event.groupid,
      groupname: group,
      iscategoryevent: formattedType === AddonCalendarEventType.CATEGORY,
      categoryid: event.categoryid,
      category: event.categoryid ? { id: event.categoryid, nestedname: category ?? '' } : undefined,
      url: '',
      canedit: true,
      candelete: true,
      eventIcon: AddonCalendarEventIcons[formattedType],
      ...contextOf(formattedType, courseid, event.categoryid),
      offline: true,
      problem,
      isBeingSent: event.isBeingSent,
    };
  }

  /** The events that the filter lets through. */
  getFilteredEvents(
    events: AddonCalendarEvent[],
    filter: AddonCalendarFilter,
    categories: AddonCalendarCategories = {},
  ): AddonCalendarEvent[] {
    if (!filter.filtered) {
      return events;
    }
    const { courseId, categoryId } = filter;
    const aroundCourse = new Set<number>();
    for (let id = categoryId; id && !aroundCourse.has(id); id = categories[id]?.parent) {
      aroundCourse.add(id);
    }

    return events.filter(({ formattedType, course, courseid, categoryid }) => {
      if (!filter[formattedType]) {
        return false;
      }
      if (!courseId || ['site', 'user'].includes(formattedType)) {
        return true;
      }
      return formattedType === AddonCalendarEventType.CATEGORY
        ? aroundCourse.has(categoryid ?? 0)
        : (course?.id ?? courseid) === courseId;
    });
  }

  /** The marks of a day, from the events that it shows. */
  calculateDayData(
    day: Pick<AddonCalendarDayRecord, 'hasevents' | 'calendareventtypes'>,
    events: AddonCalendarEvent[],
  ): void {
    day.hasevents = events.length > 0;
    day.calendareventtypes = TYPES.filter((type) =>
      events.some(({ formattedType }) => formattedType === type),
    );
  }

  sortEvents(events: AddonCalendarEvent[]): AddonCalendarEvent[] {
    return events.toSorted(
      (a, b) =>
        a.timestart - b.timestart ||
        a.timeduration - b.timeduration ||
        a.name.localeCompare(b.name),
    );
  }

  getMonthId(date: dayjs.Dayjs): string {
    return date.format('YYYY-MM');
  }

  getDayId(date: dayjs.Dayjs): string {
    return date.format('YYYY-MM-DD');
  }

  /**
   * Unsent events by the months and days on which they happen. Those made to repeat stand on each of their weeks. Some never
   * end, so only a period is laid out: a year from this month on, unless its first and last moment are given.
   */
  classifyIntoMonths(
    events: AddonCalendarOfflineEvent[],
    from = dayjs(CoreTimeUtils.now()).startOf('month'),
    to = from.add(1, 'year'),
  ): AddonCalendarEventsByDay {
    const months: AddonCalendarEventsByDay = {};
    for (const event of events) {
      const formatted = this.formatOfflineEventData(event);
      const first = dayjs(event.timestart * 1000);
      const last = dayjs(lastSecondOf(formatted) * 1000);
      const times = event.repeat && event.id < 0 ? (event.repeats ?? 1) : 1;
      // Those that are over by then; one less, as the clocks may have changed.
      const past = from.diff(first, 'week') - Math.ceil(last.diff(first, 'week', true)) - 1;
      for (let week = Math.max(0, past); week < times; week++) {
        const start = first.add(week, 'week');
        if (start.isAfter(to)) {
          break;
        }
        const end = last.add(week, 'week');
        const time = {
          timestart: start.unix(),
          timeduration: formatted.timeduration && end.diff(start, 'second') + 1,
        };
        const firstDay = (start.isBefore(from) ? from : start).startOf('day');
        let day = firstDay;
        while (!day.isAfter(end) && !day.isAfter(to)) {
          const ofMonth = (months[this.getMonthId(day)] ??= {});
          (ofMonth[day.date()] ??= []).push({ ...formatted, ...time });
          day = day.add(1, 'day').startOf('day');
        }
      }
    }

    return months;
  }

  /** The month without any events, as it stands on paper. */
  getOfflineMonthWeeks(year: number, month: number): AddonCalendarMonthRecord {
    const firstWeekDay = Number(CoreSites.getCurrentSite()?.getStoredConfig('calendar_startwday'));
    const first = dayjs(new Date(year, month - 1, 1));
    const today = dayjs(CoreTimeUtils.now());
    const before = (first.day() - (firstWeekDay || 0) + 7) % 7;
    const count = first.daysInMonth();
    const places = (length: number) => Array.from({ length }, (_, index) => index);

    return {
      daynames: places(7).map((index) => ({ dayno: ((firstWeekDay || 0) + index) % 7 })),
      weeks: places(Math.ceil((before + count) / 7)).map((week) => {
        const from = Math.max(1, 7 * week - before + 1);
        const to = Math.min(count, 7 * (week + 1) - before);
        const prepadding = places(week ? 0 : before);
        return {
          prepadding,
          days: places(to - from + 1).map((index) => {
            const date = first.date(from + index);
            return {
              mday: from + index,
              events: [],
              hasevents: false,
              calendareventtypes: [],
              haslastdayofevent: false,
              isweekend: [0, 6].includes(date.day()),
              istoday: date.isSame(today, 'day'),
            };
          }),
          postpadding: places(7 - prepadding.length - (to - from + 1)),
        };
      }),
    };
  }

  /** Whether the user may make events in a course, or anywhere. */
  async canEditEvents(courseId?: number, siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    const types =
      AddonCalendar.canEditEventsInSite(site) &&
      (await AddonCalendar.getAllowedEventTypes(courseId, site.id));

    return !!types && Object.values(types).includes(true);
  }

  /** What the form offers as types of an event. */
  getEventTypeOptions(
    types: Partial<AddonCalendarAllowedTypes>,
  ): { name: string; value: AddonCalendarEventType }[] {
    const { USER, COURSE, GROUP, CATEGORY, SITE } = AddonCalendarEventType;
    const allowed = {
      [USER]: types.user,
      [COURSE]: types.course,
      [GROUP]: types.groups,
      [CATEGORY]: types.category,
      [SITE]: types.site,
    };

    return [USER, COURSE, GROUP, CATEGORY, SITE]
      .filter((value) => allowed[value])
      .map((value) => ({ name: `addon.calendar.type-${value}`, value }));
  }

  /** Reads again what a change has touched, so that it is there without a connection, too. */
  async refreshAfterChangeEvent(
    { timestart }: Pick<AddonCalendarEventRecord, 'timestart'>,
    count = 1,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await AddonCalendar.invalidateEvents(siteId);
    const start = dayjs(timestart * 1000);
    const days = Array.from({ length: Math.min(count, MOST_READ_AGAIN) }, (_, week) =>
      start.add(week, 'week'),
    );
    const months = new Map(days.map((day) => [this.getMonthId(day), day]));
    await CoreUtils.allPromises([
      ...[...months.values()].map((month) =>
        AddonCalendar.getMonthlyEvents(month.year(), month.month() + 1, { siteId }),
      ),
      ...days.map((day) =>
        AddonCalendar.getDayEvents(day.year(), day.month() + 1, day.date(), { siteId }),
      ),
    ]);
  }
}

export const AddonCalendarHelper = makeSingleton(AddonCalendarHelperProvider);

function contextOf(
  type: AddonCalendarEventType,
  courseId?: number,
  categoryId?: number,
): Pick<AddonCalendarEvent, 'contextLevel' | 'contextInstanceId'> {
  const { COURSE, GROUP, CATEGORY } = AddonCalendarEventType;
  if (type === CATEGORY) {
    return { contextLevel: 'coursecat', contextInstanceId: categoryId };
  }

  return [COURSE, GROUP].includes(type)
    ? { contextLevel: 'course', contextInstanceId: courseId }
    : { contextLevel: 'system' };
}

const courseUrl = (id: number) => `${CoreSites.getCurrentSite()?.siteUrl}/course/view.php?id=${id}`;
