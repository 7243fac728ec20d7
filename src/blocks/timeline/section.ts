import { BehaviorSubject } from 'rxjs';

import type { AddonCalendarActionEventRecord } from '@/calendar/calendar.contract';
import type { CoreEnrolledCourseRecord } from '@/services/course/course.contract';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreTimeUtils } from '@/services/time/time-utils';
import type { AddonBlockTimelineFilter } from './filters';
import {
  AddonBlockTimeline,
  type AddonBlockTimelinePage,
  AddonBlockTimelineProvider,
} from './timeline';

/** Something to do, as the list shows it. */
export interface AddonBlockTimelineEvent extends AddonCalendarActionEventRecord {
  overdue: boolean;
  iconUrl?: string;
}

export interface AddonBlockTimelineDayEvents {
  /** When the day begins, in seconds. */
  dayTimestamp: number;
  events: AddonBlockTimelineEvent[];
}

export interface AddonBlockTimelineSectionData {
  events: AddonBlockTimelineDayEvents[];
  /** From where to read on; absent at the end. */
  lastEventId?: number;
  canLoadMore: boolean;
  loadingMore: boolean;
}

export interface AddonBlockTimelineSectionOptions extends CoreSitesCommonWSOptions {
  filter: AddonBlockTimelineFilter;
  search?: string;
  /** The course whose events it lists; those of all courses when absent. */
  course?: CoreEnrolledCourseRecord;
  /** The beginning, when it was read together with that of other courses. */
  firstPage?: AddonBlockTimelinePage;
}

/** One list of things to do, day by day, which grows when somebody asks for more. */
export class AddonBlockTimelineSection {
  readonly data$ = new BehaviorSubject<AddonBlockTimelineSectionData>({
    events: [],
    canLoadMore: false,
    loadingMore: false,
  });

  constructor(private readonly options: AddonBlockTimelineSectionOptions) {}

  get course(): CoreEnrolledCourseRecord | undefined {
    return this.options.course;
  }

  /** How many events it shows. */
  get count(): number {
    return this.data$.value.events.reduce((count, { events }) => count + events.length, 0);
  }

  /**
   * Shows the next events: about one page of them, or `wanted`. What was due before the period can fill whole pages, so it
   * reads on until there are enough or the period has ended.
   */
  async loadMore(wanted = 0): Promise<void> {
    const { course } = this.options;
    const { EVENTS_LIMIT, EVENTS_LIMIT_PER_COURSE } = AddonBlockTimelineProvider;
    const enough = Math.max(wanted, course ? EVENTS_LIMIT_PER_COURSE : EVENTS_LIMIT);
    const period = this.getPeriod();
    this.update({ loadingMore: true });
    try {
      const { found, lastEventId } = await this.read(period, enough);
      const events = await Promise.all(found.map((event) => prepare(event, period.now)));
      this.update({
        events: [...this.data$.value.events, ...groupByDay(events)],
        lastEventId,
        canLoadMore: !!lastEventId,
      });
    } finally {
      this.update({ loadingMore: false });
    }
  }

  private async read({ start, end, tomorrow }: Period, enough: number): Promise<Found> {
    // What opens today has nothing to wait for any more.
    const startOf = ({ eventtype }: AddonCalendarActionEventRecord) =>
      ['open', 'opensubmission'].includes(eventtype) ? Math.max(start, tomorrow) : start;
    const isWanted = (event: AddonCalendarActionEventRecord) =>
      event.timesort >= startOf(event) && event.timesort < end;
    const marking = readMarkedModules(this.options.siteId);
    const found: AddonCalendarActionEventRecord[] = [];
    let { lastEventId } = this.data$.value;
    try {
      do {
        const { events, canLoadMore } = await this.readPage(lastEventId);
        const marked = await marking;
        found.push(...events.filter((event) => isWanted(event) && !marked.has(moduleIdOf(event))));
        const isOver = (events.at(-1)?.timesort ?? 0) >= end;
        lastEventId = isOver ? undefined : canLoadMore;
      } while (lastEventId && found.length < enough);
    } catch (error) {
      // What was found is shown, and the rest can be asked for.
      if (!found.length) {
        throw error;
      }
    }

    return { found, lastEventId };
  }

  private async readPage(lastEventId?: number): Promise<AddonBlockTimelinePage> {
    const { course, firstPage, ...options } = this.options;
    if (firstPage && !lastEventId) {
      return firstPage;
    }

    return course
      ? AddonBlockTimeline.getActionEventsByCourse(course.id, lastEventId, options)
      : AddonBlockTimeline.getActionEventsByTimesort(lastEventId, options);
  }

  private getPeriod(): Period {
    const { from, to, isOverdue } = this.options.filter;
    const now = CoreTimeUtils.timestamp();

    return {
      now,
      start: AddonBlockTimeline.getDayStart(from),
      end: isOverdue ? now : to === undefined ? Infinity : AddonBlockTimeline.getDayStart(to),
      tomorrow: AddonBlockTimeline.getDayStart(1),
    };
  }

  private update(changes: Partial<AddonBlockTimelineSectionData>): void {
    this.data$.next({ ...this.data$.value, ...changes });
  }
}

/** In seconds; the end is excluded. */
interface Period {
  now: number;
  start: number;
  end: number;
  tomorrow: number;
}

interface Found {
  found: AddonCalendarActionEventRecord[];
  /** From where to read on. */
  lastEventId?: number;
}

/** What people have marked as done without a connection is nothing to do any more. */
async function readMarkedModules(siteId = CoreSites.getCurrentSiteId()): Promise<Set<number>> {
  const { CoreCourseOffline } = await import('@/services/course/course-offline');

  return CoreCourseOffline.getModulesMarkedDone(siteId);
}

/** The address of a date of an activity is that of the activity. */
const moduleIdOf = ({ modulename, url }: AddonCalendarActionEventRecord) =>
  modulename ? Number(CoreUrl.extractUrlParams(url)['id']) : NaN;

async function prepare(
  event: AddonCalendarActionEventRecord,
  now: number,
): Promise<AddonBlockTimelineEvent> {
  const { icon } = event;

  return {
    ...event,
    modulename: event.modulename || icon?.component,
    overdue: event.timesort < now,
    iconUrl:
      icon && (await CoreCourseModuleDelegate.getModuleIconSrc(icon.component, icon.iconurl)),
  };
}

function groupByDay(events: AddonBlockTimelineEvent[]): AddonBlockTimelineDayEvents[] {
  const days = Map.groupBy(events, ({ timesort }) =>
    CoreTimeUtils.getMidnightForTimestamp(timesort),
  );

  return [...days]
    .map(([dayTimestamp, ofDay]) => ({ dayTimestamp, events: ofDay }))
    .sort((a, b) => a.dayTimestamp - b.dayTimestamp);
}
