import { Injectable } from '@angular/core';

import type {
  AddonCalendarActionEventRecord,
  AddonCalendarActionEvents,
} from '@/calendar/calendar.contract';
import { makeSingleton } from '@/platform/singleton';
import { isNotReached } from '@/services/sites/failures';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { dayjs } from '@/services/time/dayjs';
import { CoreTimeUtils } from '@/services/time/time-utils';

/** What was due longer ago isn't shown any more. */
export const EARLIEST_DAY = -14;
/** From when on the stored answers tell, kept for each account: they serve without a connection, also on a later day. */
const READ_FROM = 'AddonBlockTimelineReadFrom';

/** Some of the things to do, in the order of their dates. */
export interface AddonBlockTimelinePage {
  events: AddonCalendarActionEventRecord[];
  /** The id after which the next page begins; absent when there is none. */
  canLoadMore?: number;
}

interface Wanted {
  timesortfrom: number;
  searchvalue?: string;
}

interface Search extends CoreSitesCommonWSOptions {
  /** Words that the events have; all events without any. */
  search?: string;
}

/** Reads what the person has to do in their courses. */
@Injectable({ providedIn: 'root' })
export class AddonBlockTimelineProvider {
  static readonly ROOT_CACHE_KEY = 'myoverview:';
  static readonly EVENTS_LIMIT = 20;
  static readonly EVENTS_LIMIT_PER_COURSE = 10;

  private readonly timesortKey = `${AddonBlockTimelineProvider.ROOT_CACHE_KEY}timesort`;
  private readonly coursesKey = `${AddonBlockTimelineProvider.ROOT_CACHE_KEY}courses`;

  /** In all courses, from the event after `lastEventId` on. */
  async getActionEventsByTimesort(
    lastEventId?: number,
    options: Search = {},
  ): Promise<AddonBlockTimelinePage> {
    const answer = await this.read(options, (site, wanted, readingStrategy) =>
      site.read(
        'core_calendar_get_action_events_by_timesort',
        {
          ...wanted,
          aftereventid: lastEventId,
          limitnum: AddonBlockTimelineProvider.EVENTS_LIMIT,
        },
        { cacheKey: this.timesortKey, readingStrategy },
      ),
    );

    return pageOf(answer);
  }

  /** The same in one course. */
  async getActionEventsByCourse(
    courseid: number,
    lastEventId?: number,
    options: Search = {},
  ): Promise<AddonBlockTimelinePage> {
    const answer = await this.read(options, (site, wanted, readingStrategy) =>
      site.read(
        'core_calendar_get_action_events_by_course',
        {
          ...wanted,
          courseid,
          aftereventid: lastEventId,
          limitnum: AddonBlockTimelineProvider.EVENTS_LIMIT_PER_COURSE,
        },
        { cacheKey: this.coursesKey, readingStrategy },
      ),
    );

    return pageOf(answer);
  }

  /** The first page of each course, by the id of the course. */
  async getActionEventsByCourses(
    courseids: number[],
    options: Search = {},
  ): Promise<Record<number, AddonBlockTimelinePage>> {
    const { groupedbycourse } = await this.read(options, (site, wanted, readingStrategy) =>
      site.read(
        'core_calendar_get_action_events_by_courses',
        { ...wanted, courseids, limitnum: AddonBlockTimelineProvider.EVENTS_LIMIT_PER_COURSE },
        { cacheKey: this.coursesKey, readingStrategy },
      ),
    );
    const answers = new Map(groupedbycourse.map((answer) => [answer.courseid, answer]));

    return Object.fromEntries(
      courseids.map((id) => [id, pageOf(answers.get(id) ?? { events: [] })]),
    );
  }

  /** What is known without asking the site. */
  async getStoredEvents(site: CoreSite): Promise<AddonCalendarActionEventRecord[]> {
    const [pages, answers] = await Promise.all([
      site.getStoredAnswers('core_calendar_get_action_events_by_timesort', this.timesortKey),
      site.getStoredAnswers('core_calendar_get_action_events_by_courses', this.coursesKey),
    ]);
    const ofCourses = answers.flatMap(({ groupedbycourse }) => groupedbycourse);

    return [...pages, ...ofCourses].flatMap(({ events }) => events);
  }

  /** The start of the day that many days from today, in seconds. */
  getDayStart(days = 0): number {
    return dayjs(CoreTimeUtils.now()).add(days, 'day').startOf('day').unix();
  }

  async invalidateActionEventsByTimesort(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(this.timesortKey);
  }

  async invalidateActionEventsByCourses(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(this.coursesKey);
  }

  /** Reads from the earliest day on. Without a connection, what was read on another day will do. */
  private async read<Answer>(
    { search, siteId, readingStrategy }: Search,
    ask: (site: CoreSite, wanted: Wanted, strategy?: CoreSitesReadingStrategy) => Promise<Answer>,
  ): Promise<Answer> {
    const site = await CoreSites.getSite(siteId);
    const former = await site.getLocalSiteConfig(READ_FROM, 0);
    const wanted = {
      timesortfrom: this.getDayStart(EARLIEST_DAY),
      ...(search && { searchvalue: search }),
    };
    try {
      const answer = await ask(site, wanted, readingStrategy);
      if (former !== wanted.timesortfrom) {
        await site.setLocalSiteConfig(READ_FROM, wanted.timesortfrom);
        await forgetFormerDays(site, wanted.timesortfrom);
      }
      return answer;
    } catch (error) {
      if (!former || former === wanted.timesortfrom || !isNotReached(error)) {
        throw error;
      }
      const { CACHE_FIRST } = CoreSitesReadingStrategy;
      return ask(site, { ...wanted, timesortfrom: former }, CACHE_FIRST);
    }
  }
}

export const AddonBlockTimeline = makeSingleton(AddonBlockTimelineProvider);

/** From now on, nobody asks for what was read then. */
async function forgetFormerDays(site: CoreSite, today: number): Promise<void> {
  for (const name of [
    'core_calendar_get_action_events_by_timesort',
    'core_calendar_get_action_events_by_course',
    'core_calendar_get_action_events_by_courses',
  ] as const) {
    await site.forgetAnswers(name, ({ timesortfrom = 0 }) => timesortfrom < today);
  }
}

const pageOf = ({ events, lastid }: AddonCalendarActionEvents): AddonBlockTimelinePage => ({
  events,
  canLoadMore: lastid,
});
