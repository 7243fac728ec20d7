import { CoreConstants } from '@/services/constants';
import { CoreCourses } from '@/services/course/courses';
import { dayjs } from '@/services/time/dayjs';
import { CoreUtils } from '@/services/util/utils';
import type { AddonCalendarEventRecord } from './calendar.contract';
import type { AddonCalendarEvent, AddonCalendarFilter, AddonCalendarOfflineEvent } from './event';
import { AddonCalendar } from './services/calendar';
import {
  type AddonCalendarCategories,
  type AddonCalendarEventsByDay,
  AddonCalendarHelper,
} from './services/helper';
import {
  type AddonCalendarDeletion,
  AddonCalendarOffline,
  type AddonCalendarSummary,
  summaryOf,
} from './services/offline';

type OnItsWay = NonNullable<AddonCalendarOfflineEvent['onItsWay']>;

const { SECONDS_WEEK } = CoreConstants;

/** What the days and months of a screen have in common: the unsent changes, and how events are shown and filtered. */
export class AddonCalendarData {
  timeFormat = 'core.strftimetime';

  private categories?: AddonCalendarCategories;
  private edited: AddonCalendarOfflineEvent[] = [];
  private givenUp: AddonCalendarOfflineEvent[] = [];
  /** The unsent events of the months that were asked for. */
  private unsent = new Map<string, AddonCalendarEventsByDay[string]>();
  private findDeletion: (event: AddonCalendarEventRecord) => AddonCalendarDeletion | undefined =
    () => undefined;

  constructor(private readonly siteId: string) {}

  async load(): Promise<void> {
    const { siteId } = this;
    const [timeFormat, edited, givenUp, findDeletion] = await Promise.all([
      AddonCalendar.getCalendarTimeFormat(siteId),
      AddonCalendar.getUnsentEvents(siteId),
      AddonCalendarOffline.getGivenUpEvents(siteId),
      AddonCalendarOffline.getDeletions(siteId),
      this.loadCategories(),
    ]);
    this.timeFormat = timeFormat;
    this.edited = edited;
    this.givenUp = givenUp;
    this.unsent.clear();
    this.findDeletion = findDeletion;
  }

  /** The events of a day with what was changed on this device; `hasOffline` tells whether anything was. */
  merge(
    day: dayjs.Dayjs,
    onlineEvents: AddonCalendarEvent[],
  ): { events: AddonCalendarEvent[]; hasOffline: boolean } {
    const mark = (event: AddonCalendarEvent) =>
      this.findDeletion(event) ? { ...event, deleted: true } : event;
    const unsent = this.getUnsent(day).map(mark);
    const kept = onlineEvents.filter((event) => !this.findEdit(event)).map(mark);

    return {
      events: unsent.length ? AddonCalendarHelper.sortEvents([...kept, ...unsent]) : kept,
      hasOffline:
        unsent.length > 0 ||
        kept.length < onlineEvents.length ||
        kept.some(({ deleted }) => deleted),
    };
  }

  /** What becomes of the changes of a day. */
  summarise(day: dayjs.Dayjs, onlineEvents: AddonCalendarEvent[]): AddonCalendarSummary {
    const changes = [...onlineEvents, ...this.getUnsent(day)].flatMap(
      (event) => this.findDeletion(event) ?? this.findEdit(event) ?? [],
    );

    return summaryOf([...new Set(changes)]);
  }

  filter(events: AddonCalendarEvent[], filter: AddonCalendarFilter): AddonCalendarEvent[] {
    return AddonCalendarHelper.getFilteredEvents(events, filter, this.categories);
  }

  /** The change of an event, where somebody has changed it. */
  private findEdit(event: AddonCalendarEvent): AddonCalendarOfflineEvent | undefined {
    return [...this.edited, ...this.givenUp].find(
      ({ id, createdId, onItsWay }) =>
        id === event.id ||
        (id < 0 && createdId === (event.repeatid || event.id)) ||
        // A new one may be on the site already. Until that is known, it is the same.
        (id < 0 && !!onItsWay && isMadeOf(onItsWay, event)),
    );
  }

  private getUnsent(day: dayjs.Dayjs): AddonCalendarEvent[] {
    const id = AddonCalendarHelper.getMonthId(day);
    const known = this.unsent.get(id);
    const period = [day.startOf('month'), day.endOf('month')] as const;
    const found = known ?? AddonCalendarHelper.classifyIntoMonths(this.edited, ...period)[id] ?? {};
    this.unsent.set(id, found);

    return found[day.date()] ?? [];
  }

  /** Has the site be asked again for what isn't about events. */
  async invalidate(): Promise<void> {
    this.categories = undefined;
    await Promise.all([
      CoreCourses.invalidateCategories(0, true, this.siteId),
      AddonCalendar.invalidateRights(this.siteId),
    ]);
  }

  /** Without them, one can still filter by everything else. */
  private async loadCategories(): Promise<void> {
    const options = { siteId: this.siteId };
    this.categories ??= await CoreUtils.ignoreErrors(
      CoreCourses.getCategories(0, true, options).then((categories) =>
        CoreUtils.arrayToObject(categories, 'id'),
      ),
    );
  }
}

/** Whether the site may have made an event of a new one, or of a new series. */
function isMadeOf(
  { name, timestart: first, repeat, repeats = 1 }: OnItsWay,
  event: Pick<AddonCalendarEvent, 'name' | 'timestart'>,
): boolean {
  const week = Math.round((event.timestart - first) / SECONDS_WEEK);
  // When the clocks change, some sites keep the hour of the day, and others the hours between.
  const times = [
    dayjs(first * 1000)
      .add(week, 'week')
      .unix(),
    first + week * SECONDS_WEEK,
  ];

  return (
    event.name === name &&
    times.includes(event.timestart) &&
    week >= 0 &&
    week < (repeat ? repeats : 1)
  );
}
