import { Injectable } from '@angular/core';

import type {
  AddonCalendarActionEventRecord,
  AddonCalendarActionEvents,
} from '@/calendar/calendar.contract';
import { CoreNetwork } from '@/platform/network';
import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { isNotReached } from '@/services/sites/failures';
import type { SiteAnswerOf, SiteParams } from '@/services/sites/protocol.contract';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { answerId } from '@/services/sites/site-cache';
import { CoreSites } from '@/services/sites/sites';
import { endsSoon } from '@/services/sync/patience';
import { dayjs } from '@/services/time/dayjs';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';

/** What was due longer ago isn't shown any more. */
export const EARLIEST_DAY = -14;
/** For how many milliseconds people wait for what the site has today, when they have read it on another day. What they have read today comes sooner. */
const PATIENCE = 7000;
/** Nobody misses what was read so many seconds before. */
const KEPT = 4 * CoreConstants.SECONDS_WEEK;

/** Some of the things to do, in the order of their dates. */
export interface AddonBlockTimelinePage {
  events: AddonCalendarActionEventRecord[];
  /** The id after which the next page begins; absent when there is none. */
  canLoadMore?: number;
}

type TasksFunction =
  | 'core_calendar_get_action_events_by_timesort'
  | 'core_calendar_get_action_events_by_course'
  | 'core_calendar_get_action_events_by_courses';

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
    const answer = await this.read(
      'core_calendar_get_action_events_by_timesort',
      { aftereventid: lastEventId, limitnum: AddonBlockTimelineProvider.EVENTS_LIMIT },
      this.timesortKey,
      options,
    );

    return pageOf(answer);
  }

  /** The same in one course. */
  async getActionEventsByCourse(
    courseid: number,
    lastEventId?: number,
    options: Search = {},
  ): Promise<AddonBlockTimelinePage> {
    const answer = await this.read(
      'core_calendar_get_action_events_by_course',
      {
        courseid,
        aftereventid: lastEventId,
        limitnum: AddonBlockTimelineProvider.EVENTS_LIMIT_PER_COURSE,
      },
      this.coursesKey,
      options,
    );

    return pageOf(answer);
  }

  /** The first page of each course, by the id of the course. */
  async getActionEventsByCourses(
    courseids: number[],
    options: Search = {},
  ): Promise<Record<number, AddonBlockTimelinePage>> {
    const { groupedbycourse } = await this.read(
      'core_calendar_get_action_events_by_courses',
      { courseids, limitnum: AddonBlockTimelineProvider.EVENTS_LIMIT_PER_COURSE },
      this.coursesKey,
      options,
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

  /** Reads from the earliest day on. While the site can't be reached, what was read on another day will do. */
  private async read<Name extends TasksFunction>(
    name: Name,
    asked: SiteParams<Name>,
    cacheKey: string,
    { search, siteId, readingStrategy }: Search,
  ): Promise<SiteAnswerOf<Name>> {
    const site = await CoreSites.getSite(siteId);
    const today = this.getDayStart(EARLIEST_DAY);
    const params = {
      ...asked,
      timesortfrom: today,
      ...(search && { searchvalue: search }),
    };
    const isSame = (other: object) =>
      answerId({ function: name, params: { ...other, timesortfrom: today } }) ===
      answerId({ function: name, params });
    const findStored = () =>
      site.findInAnswers([name], cacheKey, (answer, other) => (isSame(other) ? answer : undefined));
    const { CACHE_FIRST } = CoreSitesReadingStrategy;
    const stored = readingStrategy === CACHE_FIRST ? await findStored() : undefined;
    if (stored) {
      return stored;
    }

    const asking = site.read(name, params, { cacheKey, readingStrategy });
    const former = (await endsSoon(asking, PATIENCE)) ? undefined : await findStored();
    if (former) {
      void CoreUtils.ignoreErrors(
        asking.then((late) => {
          if (JSON.stringify(late) !== JSON.stringify(former)) {
            CoreNetwork.noteLateAnswer();
          }
        }),
      );
      return former;
    }
    try {
      const answer = await asking;
      // Each day asks anew, and the answers would pile up.
      await site.forgetAnswers<TasksFunction>(name, (other) => {
        const distance = Math.abs((other.timesortfrom ?? 0) - today);

        return distance > (isSame(other) ? 0 : KEPT);
      });
      return answer;
    } catch (error) {
      const known = isNotReached(error) ? await findStored() : undefined;

      return known ?? Promise.reject(error);
    }
  }
}

export const AddonBlockTimeline = makeSingleton(AddonBlockTimelineProvider);

const pageOf = ({ events, lastid }: AddonCalendarActionEvents): AddonBlockTimelinePage => ({
  events,
  canLoadMore: lastid,
});
