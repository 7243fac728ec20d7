import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import {
  type CoreDynamicSlide,
  CoreDynamicSlidesItemsSource,
} from '@/services/lists/slides-items-source';
import { isNotReached } from '@/services/sites/failures';
import { dayjs } from '@/services/time/dayjs';
import { CoreTimeUtils } from '@/services/time/time-utils';
import type { AddonCalendarEventRecord } from '../calendar.contract';
import { AddonCalendarData } from '../calendar-data';
import type { AddonCalendarEventRow } from '../components/events-list';
import { type AddonCalendarEvent, type AddonCalendarFilter, endOf } from '../event';
import { AddonCalendar, readingOptions } from '../services/calendar';
import { AddonCalendarHelper } from '../services/helper';
import type { AddonCalendarSummary } from '../services/offline';
import { AddonCalendarEventsSource, dayKey } from './events-source';

export interface AddonCalendarDay extends CoreDynamicSlide, Partial<AddonCalendarSummary> {
  /** Its start. */
  date: dayjs.Dayjs;
  events?: AddonCalendarEvent[];
  /** As the filter leaves them. */
  rows?: AddonCalendarEventRow[];
  hasOffline?: boolean;
  /** Only what was written on this device shows, as the site couldn't be asked. */
  isPartial?: boolean;
}

/** The days of the calendar, without end. */
export class AddonCalendarDaySlidesItemsManagerSource extends CoreDynamicSlidesItemsSource<AddonCalendarDay> {
  readonly data: AddonCalendarData;
  /** Whether stored answers of any age will do. */
  usesStored = false;

  private readonly lists = new Set<AddonCalendarEventsSource>();
  private isLeft = false;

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

  getItemId({ date }: AddonCalendarDay): string {
    return AddonCalendarHelper.getDayId(date);
  }

  getPreviousItem({ date }: AddonCalendarDay): AddonCalendarDay {
    return { date: date.subtract(1, 'day').startOf('day') };
  }

  getNextItem({ date }: AddonCalendarDay): AddonCalendarDay {
    return { date: date.add(1, 'day').startOf('day') };
  }

  async loadItemData({ date }: AddonCalendarDay, preferOffline = false): Promise<AddonCalendarDay> {
    if (preferOffline) {
      return { date };
    }
    const records = await this.readEvents(date);
    const onlineEvents = await Promise.all(
      (records ?? []).map((event) => AddonCalendarHelper.formatEventData(event)),
    );
    const day: AddonCalendarDay = {
      date,
      ...this.data.merge(date, onlineEvents),
      ...this.data.summarise(date, onlineEvents),
      isPartial: !records,
    };
    this.filterDay(day);

    return day;
  }

  /** Has all days show what the filter lets through. */
  filterAll(): void {
    this.getItems()?.forEach((day) => day.events && this.filterDay(day));
  }

  /** Nobody swipes through the events of these days any more, unless their pages are open. Some may still be on their way. */
  forgetRelatedSources(): void {
    this.isLeft = true;
    this.lists.forEach((list) => CoreItemsSourcesTracker.removeReference(list, this));
    this.lists.clear();
  }

  /** Nothing when the site can't be reached. */
  private async readEvents(date: dayjs.Dayjs): Promise<AddonCalendarEventRecord[] | undefined> {
    const [year, month, day] = [date.year(), date.month() + 1, date.date()];
    const options = readingOptions(this.siteId, this.usesStored);
    try {
      return (await AddonCalendar.getDayEvents(year, month, day, options)).events;
    } catch (error) {
      return isNotReached(error) ? undefined : Promise.reject(error);
    }
  }

  private filterDay(day: AddonCalendarDay): void {
    const now = CoreTimeUtils.timestamp();
    const events = this.data.filter(day.events ?? [], this.getFilter());
    day.rows = events.map((event) => ({
      event,
      time: AddonCalendar.formatEventTime(event, this.data.timeFormat, day.date.valueOf()),
      isPast: endOf(event) < now,
    }));

    if (this.isLeft) {
      return;
    }
    const list = CoreItemsSourcesTracker.getOrCreateSource(AddonCalendarEventsSource, [
      dayKey(day.date),
    ]);
    if (!this.lists.has(list)) {
      this.lists.add(list);
      CoreItemsSourcesTracker.addReference(list, this);
    }
    list.setEvents(events);
    void list.reload();
  }
}
