import { ChangeDetectionStrategy, Component, OnDestroy, OnInit, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { type CoreCourseChoice, CoreCoursesHelper } from '@/services/course/courses-helper';
import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreSlidesItemsManager } from '@/services/lists/slides-items-manager';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreUrl } from '@/services/text/url';
import { dayjs } from '@/services/time/dayjs';
import { CorePresent } from '@/services/time/present';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFabComponent } from '@/ui/fab/fab';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreRefreshMenuComponent } from '@/ui/not-sent/refresh-menu';
import { CoreSwipeSlidesComponent } from '@/ui/swipe-slides/swipe-slides';
import { AddonCalendarScreen } from '../calendar-screen';
import { AddonCalendarEventsListComponent } from '../components/events-list';
import { AddonCalendarPartialNoticeComponent } from '../components/partial-notice';
import { AddonCalendarUnsentChangesComponent } from '../components/unsent-changes';
import { AddonCalendarEventType, noFilter } from '../event';
import { AddonCalendarFilterButtonComponent } from '../filter/filter-button';
import { openCalendarFilter } from '../filter/open-filter';
import { onCalendarChange, syncFromScreen } from '../screen-sync';
import { AddonCalendar, AddonCalendarProvider } from '../services/calendar';
import { AddonCalendarHelper } from '../services/helper';
import { type AddonCalendarDay, AddonCalendarDaySlidesItemsManagerSource } from './days-source';
import { dayKey } from './events-source';

/** The events of a day; one swipes to the next. */
@Component({
  selector: 'page-addon-calendar-day',
  templateUrl: './day-page.html',
  styleUrl: './day-page.scss',
  imports: [
    AddonCalendarEventsListComponent,
    AddonCalendarFilterButtonComponent,
    AddonCalendarPartialNoticeComponent,
    AddonCalendarUnsentChangesComponent,
    CoreBackButton,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreEmptyBoxComponent,
    CoreFabComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreRefreshMenuComponent,
    CoreSwipeSlidesComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonFabButton,
    IonHeader,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonCalendarDayPage extends AddonCalendarScreen implements OnInit, OnDestroy {
  filter = noFilter();
  loaded = false;
  canCreate = false;

  protected periodName = '';

  private courses: CoreCourseChoice[] = [];
  private isLogged = false;
  private readonly slides =
    viewChild<CoreSwipeSlidesComponent<AddonCalendarDay>>(CoreSwipeSlidesComponent);
  protected readonly manager = new CoreSlidesItemsManager<
    AddonCalendarDay,
    AddonCalendarDaySlidesItemsManagerSource
  >(new AddonCalendarDaySlidesItemsManagerSource(this.siteId, () => this.filter, firstDay()));
  protected readonly failure = new CoreReadFailure('addon.calendar.errorloadevents');

  constructor() {
    super();
    onCalendarChange(this.source, this.siteId, () => void this.refreshData());
    CorePresent.newDay
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.manager.getSource().filterAll());
    listen(AddonCalendarProvider.FILTER_CHANGED_EVENT, (filter) => {
      this.filter = filter;
      this.manager.getSource().filterAll();
      void this.loadCanCreate();
    });
  }

  async ngOnInit(): Promise<void> {
    const types = Object.values(AddonCalendarEventType);
    types.forEach((type) => {
      this.filter[type] = CoreNavigator.getRouteBooleanParam(type) ?? true;
    });
    this.filter.courseId = this.courseId;
    this.filter.categoryId = CoreNavigator.getRouteNumberParam('categoryId');
    this.filter.filtered = !!this.filter.courseId || types.some((type) => !this.filter[type]);

    this.manager.addListener({
      onSelectedItemUpdated: ({ date }) => {
        this.periodName = CoreTimeUtils.userDate(date.valueOf(), 'core.strftimedaydate');
      },
    });
    // What is stored shows at once, then what the site has.
    const source = this.manager.getSource();
    source.usesStored = true;
    await this.fetchData();
    source.usesStored = false;
    await this.doRefresh();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.manager.getSource().forgetRelatedSources();
    this.manager.destroy();
  }

  protected selectedDayIsCurrent(): boolean {
    return !!this.manager.getSelectedItem()?.date.isSame(dayjs(CoreTimeUtils.now()), 'day');
  }

  protected selectedDayHasOffline(): boolean {
    return !!this.manager.getSelectedItem()?.hasOffline;
  }

  protected override async doRefresh(isAsked = false): Promise<void> {
    if (this.loaded) {
      this.isBusy = true;
      await syncFromScreen(this.source, this.siteId, isAsked);
      await this.refreshData();
    }
  }

  protected goToCurrentDay(): void {
    this.slides()?.slideToItem({ date: dayjs(CoreTimeUtils.now()).startOf('day') });
  }

  protected loadNext(): void {
    this.slides()?.slideNext();
  }

  protected loadPrevious(): void {
    this.slides()?.slidePrev();
  }

  protected gotoEvent(eventId: number, { date }: AddonCalendarDay): void {
    void CoreNavigator.navigateToSitePath(`/calendar/event/${eventId}`, {
      params: { date: dayKey(date) },
    });
  }

  /** A new event begins on the day shown, at the time that it is now. */
  protected openEdit(): void {
    const { courseId } = this.filter;
    const now = dayjs(CoreTimeUtils.now());
    const date = this.manager.getSelectedItem()?.date ?? now;
    const timestamp = date.hour(now.hour()).minute(now.minute()).valueOf();
    void CoreNavigator.navigateToSitePath('/calendar/edit/0', {
      params: { timestamp, ...(courseId && { courseId }) },
    });
  }

  protected async openFilter(): Promise<void> {
    await openCalendarFilter(this.courses, this.filter);
  }

  protected override readAgain(): Promise<void> {
    return this.refreshData();
  }

  private async refreshData(): Promise<void> {
    this.isBusy = true;
    const source = this.manager.getSource();
    source.markAllItemsDirty();
    await CoreUtils.ignoreErrors(
      Promise.all([AddonCalendar.invalidateEvents(this.siteId), source.data.invalidate()]),
    );
    await this.fetchData();
  }

  private async fetchData(): Promise<void> {
    this.isBusy = true;
    const source = this.manager.getSource();
    this.failure.clear();
    try {
      await source.fetchData();
      await source.load(this.manager.getSelectedItem());
      this.logView();
    } catch (error) {
      this.failure.tell(error, { hasContent: !!this.manager.getSelectedItem()?.loaded });
    }
    this.loaded = true;
    this.isBusy = false;
    await Promise.all([this.loadCourses(), this.loadCanCreate()]);
  }

  private async loadCourses(): Promise<void> {
    const choices = CoreCoursesHelper.getCoursesForPopover(this.filter.courseId, this.siteId);
    this.courses = (await CoreUtils.ignoreErrors(choices))?.courses ?? this.courses;
  }

  private async loadCanCreate(): Promise<void> {
    const { courseId } = this.filter;
    const canCreate = await CoreUtils.ignoreErrors(
      AddonCalendarHelper.canEditEvents(courseId, this.siteId),
      AddonCalendar.canEditEventsInSite(),
    );
    if (courseId === this.filter.courseId) {
      this.canCreate = canCreate;
    }
  }

  private logView(): void {
    const day = this.manager.getSelectedItem();
    if (!day || this.isLogged) {
      return;
    }
    this.isLogged = true;
    const params = { course: this.filter.courseId, time: day.date.unix() };
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_calendar_get_calendar_day_view',
      name: Translate.instant('addon.calendar.dayviewtitle', { $a: this.periodName }),
      data: { ...params, category: 'calendar' },
      url: CoreUrl.addParamsToUrl('/calendar/view.php?view=day', params),
    });
  }
}

/** The day that the page was opened with. What is missing after a given part is the first of its kind, else today's. */
function firstDay(): dayjs.Dayjs {
  const today = dayjs(CoreTimeUtils.now());
  const [year, month, day] = ['year', 'month', 'day'].map(
    (name) => CoreNavigator.getRouteNumberParam(name) || undefined,
  );

  return dayjs(
    new Date(
      year ?? today.year(),
      (month ?? (year ? 1 : today.month() + 1)) - 1,
      day ?? (year || month ? 1 : today.date()),
    ),
  );
}
