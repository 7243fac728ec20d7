import { ChangeDetectionStrategy, Component, DoCheck, input, OnInit, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreConstants } from '@/services/constants';
import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { isNotReached } from '@/services/sites/failures';
import { CoreSites } from '@/services/sites/sites';
import { dayjs } from '@/services/time/dayjs';
import { CorePresent } from '@/services/time/present';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreButtonWithSpinnerComponent } from '@/ui/form-controls/button-with-spinner';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { AddonCalendarData } from '../calendar-data';
import {
  type AddonCalendarEventRow,
  AddonCalendarEventsListComponent,
} from '../components/events-list';
import { AddonCalendarPartialNoticeComponent } from '../components/partial-notice';
import { type AddonCalendarEvent, type AddonCalendarFilter, endOf } from '../event';
import { AddonCalendar, nameDay, readingOptions } from '../services/calendar';
import { AddonCalendarHelper } from '../services/helper';

/** How many days are read at a time. */
const PERIOD = 28;
/** So long after its time, something without a length is still of interest. */
const HOUR = CoreConstants.SECONDS_HOUR;

interface Day {
  date: dayjs.Dayjs;
  events: AddonCalendarEvent[];
  /** Only what was written on this device is known of it, as the site couldn't be asked. */
  isPartial: boolean;
}

/** What comes next, day by day. Each event stands on its first day, or on today when it is under way. */
@Component({
  selector: 'addon-calendar-upcoming-events',
  template: `
    <core-loading shape="list" [hideUntil]="loaded">
      @if (failure.reason(); as reason) {
        <core-load-error [message]="reason" (tryAgain)="refreshData()" />
      } @else {
        @if (isPartial) {
          <addon-calendar-partial-notice (tryAgain)="refreshData()" />
        }
        @for (day of days; track day.name) {
          <section>
            <h2>{{ day.name }}</h2>
            <addon-calendar-events-list [rows]="day.rows" (opened)="onEventClicked.emit($event)" />
          </section>
        } @empty {
          @if (!isPartial) {
            <core-empty-box
              icon="fas-calendar"
              [message]="'addon.calendar.noeventsuntil' | translate: { $a: lastDay }"
            />
          }
        }
        <core-button-with-spinner [loading]="isReading">
          <ion-button expand="block" fill="outline" (click)="loadMore()">
            {{ 'addon.calendar.showlater' | translate }}
          </ion-button>
        </core-button-with-spinner>
      }
    </core-loading>
  `,
  styleUrl: './upcoming-events.scss',
  imports: [
    AddonCalendarEventsListComponent,
    AddonCalendarPartialNoticeComponent,
    CoreButtonWithSpinnerComponent,
    CoreEmptyBoxComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: 'reading-width', '[hidden]': 'hidden()' },
})
export class AddonCalendarUpcomingEventsComponent implements OnInit, DoCheck {
  readonly hidden = input(false);
  /** May also change in place. */
  readonly filter = input.required<AddonCalendarFilter>();
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onEventClicked = output<number>();

  protected loaded = false;
  protected isReading = false;
  protected readonly failure = new CoreReadFailure('addon.calendar.errorloadevents');
  protected days: { name: string; rows: AddonCalendarEventRow[] }[] = [];

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly data = new AddonCalendarData(this.siteId);
  private readDays: Day[] = [];
  private periods = 1;
  private usedFilter = '';

  constructor() {
    CorePresent.newDay.pipe(takeUntilDestroyed()).subscribe(() => this.read());
  }

  async ngOnInit(): Promise<void> {
    await this.read();
  }

  ngDoCheck(): void {
    const filter = JSON.stringify(this.filter());
    if (filter !== this.usedFilter) {
      this.usedFilter = filter;
      this.show();
    }
  }

  async refreshData(): Promise<void> {
    await CoreUtils.ignoreErrors(
      Promise.all([AddonCalendar.invalidateEvents(this.siteId), this.data.invalidate()]),
    );
    await this.fetch();
  }

  protected get isPartial(): boolean {
    return this.readDays.some((day) => day.isPartial);
  }

  protected get lastDay(): string {
    return CoreTimeUtils.userDate(
      this.dayAfter(this.periods * PERIOD - 1).valueOf(),
      'core.strftimedatefullshort',
    );
  }

  protected async loadMore(): Promise<void> {
    this.periods++;
    if (!(await this.fetch())) {
      this.periods--;
    }
  }

  /** What is stored shows at once, then what the site has. */
  private async read(): Promise<void> {
    await this.fetch(true);
    await this.refreshData();
  }

  private async fetch(usesStored = false): Promise<boolean> {
    this.isReading = true;
    try {
      const periods = Array.from({ length: this.periods }, (_, index) =>
        this.readPeriod(index * PERIOD, usesStored),
      );
      await this.data.load();
      this.readDays = (await Promise.all(periods)).flat();
      this.failure.clear();
      this.show();
      return true;
    } catch (error) {
      this.failure.tell(error, { hasContent: this.readDays.length > 0 });
      return false;
    } finally {
      this.isReading = false;
      this.loaded = true;
    }
  }

  private async readPeriod(firstDay: number, usesStored: boolean): Promise<Day[]> {
    const days = Array.from({ length: PERIOD }, (_, index) => this.dayAfter(firstDay + index));
    const [start, end] = [days[0].unix(), this.dayAfter(firstDay + PERIOD).unix()];
    const options = readingOptions(this.siteId, usesStored);
    const records = await AddonCalendar.getEvents(start, end, options).catch((error) =>
      isNotReached(error) ? undefined : Promise.reject(error),
    );
    const events = await Promise.all(
      (records ?? []).map((event) => AddonCalendarHelper.formatEventData(event)),
    );

    return days.map((date, index) => ({
      date,
      isPartial: !records,
      events: events.filter(({ timestart }) => {
        const isFirst = firstDay === 0 && index === 0;
        return dayjs(timestart * 1000).isSame(date, 'day') || (isFirst && timestart < start);
      }),
    }));
  }

  private show(): void {
    const now = CoreTimeUtils.timestamp();
    const seen = new Set<string>();
    this.days = this.readDays
      .map(({ date, events }) => {
        const upcoming = this.data
          .merge(date, events)
          .events.filter(
            (event) => (event.timeduration ? endOf(event) : event.timestart + HOUR) > now,
          )
          .filter(({ id, timestart }) => {
            const isNew = !seen.has(`${id} ${timestart}`);
            seen.add(`${id} ${timestart}`);
            return isNew;
          });
        const rows = this.data.filter(upcoming, this.filter()).map((event) => ({
          event,
          time: AddonCalendar.formatEventTime(event, this.data.timeFormat, date.valueOf()),
        }));
        return { name: nameDay(date.valueOf()), rows };
      })
      .filter(({ rows }) => rows.length);
  }

  private dayAfter(days: number): dayjs.Dayjs {
    return dayjs(CoreTimeUtils.now()).add(days, 'day').startOf('day');
  }
}
