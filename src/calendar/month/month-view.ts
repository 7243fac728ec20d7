import {
  ChangeDetectionStrategy,
  Component,
  DoCheck,
  input,
  OnChanges,
  OnDestroy,
  OnInit,
  output,
  type SimpleChanges,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreScreen } from '@/platform/screen';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { Translate } from '@/services/lang/translate';
import { CoreSlidesItemsManager } from '@/services/lists/slides-items-manager';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { dayjs } from '@/services/time/dayjs';
import { CorePresent } from '@/services/time/present';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreSwipeSlidesComponent } from '@/ui/swipe-slides/swipe-slides';
import { AddonCalendarPartialNoticeComponent } from '../components/partial-notice';
import type { AddonCalendarFilter } from '../event';
import { AddonCalendar } from '../services/calendar';
import {
  type AddonCalendarMonth,
  AddonCalendarMonthSlidesItemsManagerSource,
} from './months-source';

/** Long enough for a swipe to end. */
const LOOK_AHEAD_AFTER = 500;

/** The calendar month by month, as one swipes through it. */
@Component({
  selector: 'addon-calendar-calendar',
  templateUrl: './month-view.html',
  styleUrl: './month-view.scss',
  imports: [
    AddonCalendarPartialNoticeComponent,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreLoadingComponent,
    CoreNavBarButtonsComponent,
    CoreNoticeComponent,
    CoreSwipeSlidesComponent,
    IonButton,
    IonIcon,
    IonSpinner,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '[hidden]': 'hidden()' },
})
export class AddonCalendarCalendarComponent implements OnInit, OnChanges, DoCheck, OnDestroy {
  /** The month shown first, from 1; the present one when absent. */
  readonly initialYear = input<number>();
  readonly initialMonth = input<number>();
  /** May also change in place. */
  readonly filter = input.required<AddonCalendarFilter>();
  readonly hidden = input(false);
  readonly canNavigate = input(true);
  readonly displayNavButtons = input(true);

  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onEventClicked = output<number>();
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onDayClicked = output<{ day: number; month: number; year: number }>();

  protected periodName = '';
  protected loaded = false;
  protected manager?: CoreSlidesItemsManager<
    AddonCalendarMonth,
    AddonCalendarMonthSlidesItemsManagerSource
  >;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly slides =
    viewChild<CoreSwipeSlidesComponent<AddonCalendarMonth>>(CoreSwipeSlidesComponent);
  protected readonly failure = new CoreReadFailure('addon.calendar.errorloadevents');
  private usedFilter = '';
  private isLogged = false;
  private lookAhead?: ReturnType<typeof setTimeout>;

  constructor() {
    CorePresent.newDay
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.manager?.getSource().filterAll());
  }

  async ngOnInit(): Promise<void> {
    const today = dayjs(CoreTimeUtils.now());
    const year = this.initialYear() ?? today.year();
    const month = this.initialMonth() ?? (this.initialYear() ? 1 : today.month() + 1);
    const first = dayjs(new Date(year, month - 1, 1));
    this.manager = new CoreSlidesItemsManager(
      new AddonCalendarMonthSlidesItemsManagerSource(this.siteId, () => this.filter(), first),
    );
    this.manager.addListener({
      onSelectedItemUpdated: ({ date }) => {
        this.periodName = CoreTimeUtils.userDate(date.valueOf(), 'core.strftimemonthyear');
        clearTimeout(this.lookAhead);
        this.lookAhead = setTimeout(() => void this.loadNeighbours(), LOOK_AHEAD_AFTER);
      },
    });
    // At first what is stored will do; then the page has it read again.
    const source = this.manager.getSource();
    source.usesStored = true;
    await this.fetch();
    source.usesStored = false;
  }

  ngOnChanges({ hidden }: SimpleChanges): void {
    if (hidden?.previousValue && !hidden.currentValue) {
      setTimeout(() => this.slides()?.updateSlidesComponent());
    }
  }

  ngDoCheck(): void {
    const filter = JSON.stringify(this.filter());
    if (filter !== this.usedFilter) {
      this.usedFilter = filter;
      this.manager?.getSource().filterAll();
    }
  }

  ngOnDestroy(): void {
    clearTimeout(this.lookAhead);
    this.manager?.destroy();
  }

  /** Reads the month shown again; after a change, the others too before they are shown. */
  async refreshData(afterChange = false): Promise<void> {
    const source = this.manager!.getSource();
    const month = this.manager!.getSelectedItem();
    source.usesStored = false;
    if (afterChange) {
      source.markAllItemsDirty();
    }
    await Promise.all([AddonCalendar.invalidateEvents(this.siteId), source.data.invalidate()]);
    if (month) {
      month.dirty = true;
    }
    await this.fetch();
  }

  /** Shows a month, from 1. */
  viewMonth(month: number, year: number): void {
    this.slides()?.slideToItem({ date: dayjs(new Date(year, month - 1, 1)) });
  }

  goToCurrentMonth(): void {
    const today = dayjs(CoreTimeUtils.now());
    this.viewMonth(today.month() + 1, today.year());
  }

  loadNext(): void {
    this.slides()?.slideNext();
  }

  loadPrevious(): void {
    this.slides()?.slidePrev();
  }

  selectedMonthLoaded(): boolean {
    return !!this.manager?.getSelectedItem()?.loaded;
  }

  protected isPartial(): boolean {
    return !!this.manager?.getSelectedItem()?.isPartial;
  }

  selectedMonthIsCurrent(): boolean {
    return !!this.manager?.getSelectedItem()?.date.isSame(dayjs(CoreTimeUtils.now()), 'month');
  }

  /** Where there is room, events have names; else a short bar for each kind. */
  protected get isWide(): boolean {
    return CoreScreen.isTablet;
  }

  protected openDay(day: number, { date }: AddonCalendarMonth): void {
    this.onDayClicked.emit({ day, month: date.month() + 1, year: date.year() });
  }

  /** One sees the next month while one swipes, so it should be there by then. */
  private async loadNeighbours(): Promise<void> {
    const source = this.manager!.getSource();
    const month = this.manager!.getSelectedItem();
    for (const step of [1, -1] as const) {
      const neighbour = month && this.loaded && source.getNeighbour(month, step);
      if (neighbour && this.manager!.getSelectedItem() === month) {
        await CoreUtils.ignoreErrors(source.load(neighbour));
      }
    }
  }

  private async fetch(): Promise<void> {
    const source = this.manager!.getSource();
    this.failure.clear();
    try {
      await source.fetchData();
      await source.load(this.manager!.getSelectedItem());
      this.logView();
    } catch (error) {
      this.failure.tell(error, { hasContent: this.selectedMonthLoaded() });
    }
    if (!this.loaded) {
      this.loaded = true;
      await this.loadNeighbours();
    }
  }

  private logView(): void {
    const month = this.manager?.getSelectedItem();
    if (!month || this.isLogged) {
      return;
    }
    this.isLogged = true;
    const params = { course: this.filter().courseId, time: month.date.unix() };
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_calendar_get_calendar_monthly_view',
      name: Translate.instant('addon.calendar.detailedmonthviewtitle', { $a: this.periodName }),
      data: { ...params, category: 'calendar' },
      url: CoreUrl.addParamsToUrl('/calendar/view.php?view=month', params),
    });
  }
}
