import { TestBed } from '@angular/core/testing';

import type { AddonCalendarActionEventRecord } from '@/calendar/calendar.contract';
import { CoreCourse } from '@/services/course/course';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { provideTaskList } from '@/services/course/task-lists';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { makeModule } from '@/testing/courses';
import { findFilter } from './filters';
import { followWork } from './follow-work';
import { AddonBlockTimelineSection } from './section';
import { AddonBlockTimeline } from './timeline';

const HOUR = 3600;
const DAY = 24 * HOUR;
/** Nowhere are clocks changed in the weeks around it. */
const NOON = new Date(2026, 5, 11, 12).getTime() / 1000;

const FUNCTION = 'core_calendar_get_action_events_by_timesort';

describe('A list of things to do', () => {
  let accounts: TestAccounts;
  /** What the site has, by the time from now on in seconds. */
  let events: Partial<AddonCalendarActionEventRecord>[];
  let pageLength: number;

  beforeEach(async () => {
    vi.useFakeTimers({ now: NOON * 1000, toFake: ['Date'] });
    events = [];
    pageLength = 20;
    TestBed.configureTestingModule({ providers: [provideTaskList(async () => followWork)] });
    accounts = new TestAccounts();
    accounts.sites.answers[FUNCTION] = ({ aftereventid }) => {
      const start = events.findIndex(({ id }) => id === aftereventid) + 1;
      const page = events.slice(start, start + pageLength) as AddonCalendarActionEventRecord[];
      return {
        events: page,
        lastid: start + pageLength < events.length ? page.at(-1)?.id : undefined,
      };
    };
    await accounts.signIn('https://school.example');
  });
  afterEach(() => vi.useRealTimers());

  const add = (...seconds: number[]) =>
    seconds.forEach((time) =>
      events.push({ id: events.length + 1, timesort: NOON + time, eventtype: 'due' }),
    );
  const makeList = (filter: string) =>
    new AddonBlockTimelineSection({ filter: findFilter(filter), search: '' });
  const shownBy = ({ data$ }: AddonBlockTimelineSection) =>
    data$.value.events.map((day) => day.events.map(({ id }) => id));

  it.each([
    ['all', [1, 2, 3, 4, 5, 6]],
    ['overdue', [1, 2]],
    ['next7days', [2, 3, 4]],
    ['next30days', [2, 3, 4, 5]],
  ])('with the filter %s has %j', async (filter, ids) => {
    // Yesterday, this morning, tonight, the last moment of the seventh day, the first of the eighth, and later.
    add(-DAY, -HOUR, HOUR, 6 * DAY + 12 * HOUR - 1, 6 * DAY + 12 * HOUR, 40 * DAY);
    const list = makeList(filter);
    await list.loadMore();
    expect(shownBy(list).flat()).toEqual(ids);
    const late = list.data$.value.events.flatMap((day) => day.events).filter((e) => e.overdue);
    expect(late.map(({ id }) => id)).toEqual(ids.filter((id) => id <= 2));
  });

  it('leaves out what opens today, and names the day of the rest once', async () => {
    add(HOUR, 2 * HOUR, DAY, DAY + HOUR);
    events[0].eventtype = 'open';
    events[2].eventtype = 'opensubmission';
    const list = makeList('next7days');
    await list.loadMore();
    expect(shownBy(list)).toEqual([[2], [3, 4]]);
  });

  it('reads past whole pages of overdue things, and ends with its period', async () => {
    pageLength = 5;
    add(...Array.from({ length: 12 }, () => -2 * DAY), HOUR, DAY, ...Array(9).fill(20 * DAY));
    const list = makeList('next7days');
    await list.loadMore();
    expect(shownBy(list)).toEqual([[13], [14]]);
    expect(list.data$.value).toMatchObject({ canLoadMore: false, loadingMore: false });
  });

  it('can be asked again for a page that didn’t come', async () => {
    add(...Array.from({ length: 25 }, (_, index) => HOUR + index));
    const list = makeList('next7days');
    await list.loadMore();
    const answer = accounts.sites.answers[FUNCTION];
    accounts.sites.answers[FUNCTION] = () => {
      throw new Error('No connection');
    };
    await expect(list.loadMore()).rejects.toThrow();
    expect(list.data$.value).toMatchObject({ canLoadMore: true, loadingMore: false });
    expect(list.count).toBe(20);

    accounts.sites.answers[FUNCTION] = answer;
    await list.loadMore();
    expect(list.count).toBe(25);
  });

  it('follows what was done in an activity, and what was marked without a connection', async () => {
    const activity = { modulename: 'page', instance: 5 };
    pageLength = 2;
    add(HOUR, 2 * HOUR, 3 * HOUR);
    events.forEach((event, index) => {
      const url = `https://school.example/mod/page/view.php?id=${index}`;
      Object.assign(event, { ...activity, instance: 4 + index, url, action: { itemcount: 1 } });
    });
    const list = async () => {
      const shown = makeList('next7days');
      await shown.loadMore();
      return shownBy(shown).flat();
    };
    expect(await list()).toEqual([1, 2, 3]);
    const site = await CoreSites.getSite();
    await followWork(site, activity, true);
    expect(await list()).toEqual([1, 3]);
    accounts.sites.isOffline = true;
    await followWork(site, activity, false);
    expect(await list()).toEqual([1, 2, 3]);
    accounts.sites.isOffline = false;

    // What the site has as done comes back when somebody takes that back offline, and goes when they mark it again.
    const module = makeModule(1, activity);
    accounts.sites.answers.core_course_get_module = () => module;
    await CoreCourse.getModule(module.id);
    await followWork(site, activity, true);
    const done = events.splice(1, 1);
    await AddonBlockTimeline.invalidateActionEventsByTimesort();
    expect(await list()).toEqual([1, 3]);
    accounts.sites.isOffline = true;
    const mark = { cmid: 1, courseId: 2, state: 1, istrackeduser: true, details: [] };
    const completion = { ...mark, isautomatic: false };
    await CoreCourseHelper.changeManualCompletion(completion);
    await vi.waitFor(async () => expect(await list()).toEqual([1, done[0].id, 3]));
    await CoreCourseHelper.changeManualCompletion(completion);
    expect(await list()).toEqual([1, 3]);
  });

  it('shows on a later day what was read before, when there is no connection', async () => {
    add(2 * DAY);
    await makeList('next7days').loadMore();
    accounts.sites.answers[FUNCTION] = () => {
      throw new Error('No connection');
    };
    vi.setSystemTime((NOON + DAY) * 1000);
    const list = makeList('next7days');
    await list.loadMore();
    expect(list.count).toBe(1);
  });

  it('keeps of former days only what nobody has read anew', async () => {
    const byCourses = 'core_calendar_get_action_events_by_courses';
    accounts.sites.answers[byCourses] = () => ({ groupedbycourse: [{ courseid: 2, events: [] }] });
    const stored = async (name: typeof FUNCTION | typeof byCourses, key: string) =>
      (await (await CoreSites.getSite()).getStoredAnswers(name, `myoverview:${key}`)).length;
    add(9 * DAY);
    await AddonBlockTimeline.getActionEventsByCourses([2]);
    for (const day of [0, 1, 2]) {
      vi.setSystemTime((NOON + day * DAY) * 1000);
      await makeList('all').loadMore();
    }
    expect(await stored(FUNCTION, 'timesort')).toBe(1);

    accounts.sites.isOffline = true;
    expect(await AddonBlockTimeline.getActionEventsByCourses([2])).toEqual({ 2: { events: [] } });
  });
});
