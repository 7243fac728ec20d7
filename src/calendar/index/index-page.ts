import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  OnInit,
  viewChild,
} from '@angular/core';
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

import { CoreMainMenuUserButtonComponent } from '@/mainmenu/user-menu/user-button';
import { type CoreCourseChoice, CoreCoursesHelper } from '@/services/course/courses-helper';
import { tellReaders } from '@/services/dialogs/read-failure';
import { listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { isNotReached } from '@/services/sites/failures';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreFabComponent } from '@/ui/fab/fab';
import { CoreRefreshMenuComponent } from '@/ui/not-sent/refresh-menu';
import { AddonCalendarScreen } from '../calendar-screen';
import { AddonCalendarUnsentChangesComponent } from '../components/unsent-changes';
import { filterParams, noFilter } from '../event';
import { AddonCalendarFilterButtonComponent } from '../filter/filter-button';
import { openCalendarFilter } from '../filter/open-filter';
import { AddonCalendarCalendarComponent } from '../month/month-view';
import { onCalendarChange, syncFromScreen } from '../screen-sync';
import { AddonCalendar, AddonCalendarProvider } from '../services/calendar';
import { AddonCalendarHelper } from '../services/helper';
import { AddonCalendarOffline, type AddonCalendarRefusedChange } from '../services/offline';
import { AddonCalendarUpcomingEventsComponent } from '../upcoming/upcoming-events';

/** The first page of the calendar: a month, or the list of what comes next. */
@Component({
  selector: 'page-addon-calendar-index',
  templateUrl: './index-page.html',
  // The month is as high as the page.
  styles: 'ion-content { container-type: size }',
  imports: [
    AddonCalendarCalendarComponent,
    AddonCalendarFilterButtonComponent,
    AddonCalendarUnsentChangesComponent,
    AddonCalendarUpcomingEventsComponent,
    CoreBackButton,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreFabComponent,
    CoreMainMenuUserButtonComponent,
    CoreRefreshMenuComponent,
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
export class AddonCalendarIndexPage extends AddonCalendarScreen implements OnInit {
  filter = noFilter();
  showCalendar = !CoreNavigator.getRouteBooleanParam('upcoming');
  /** Once made, the list stays. */
  loadUpcoming = !this.showCalendar;
  canCreate = false;
  loaded = false;

  protected year = CoreNavigator.getRouteNumberParam('year');
  protected month = CoreNavigator.getRouteNumberParam('month');
  protected refused: AddonCalendarRefusedChange[] = [];
  protected hasOffline = false;

  private courses: CoreCourseChoice[] = [];
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly monthView = viewChild(AddonCalendarCalendarComponent);
  private readonly upcomingEvents = viewChild(AddonCalendarUpcomingEventsComponent);

  constructor() {
    super();
    onCalendarChange(this.source, this.siteId, () => void this.refreshData(true));
    listen(AddonCalendarProvider.FILTER_CHANGED_EVENT, (filter) => {
      this.filter = filter;
      void this.loadCanCreate();
    });
    this.filter.courseId = this.courseId;
    this.filter.filtered = !!this.filter.courseId;
  }

  async ngOnInit(): Promise<void> {
    // What is stored shows at once, then what the site has.
    await this.fetchData();
    CoreSites.loginNavigationFinished();
    if (this.isOnline) {
      await syncFromScreen(this.source, this.siteId, false);
      await this.refreshData(true);
    }
  }

  protected override async doRefresh(isAsked = false): Promise<void> {
    if (this.loaded) {
      this.isBusy = true;
      await syncFromScreen(this.source, this.siteId, isAsked);
      await this.refreshData();
    }
  }

  protected toggleDisplay(): void {
    this.showCalendar = !this.showCalendar;
    this.loadUpcoming ||= !this.showCalendar;
  }

  protected async openFilter(): Promise<void> {
    await openCalendarFilter(this.courses, this.filter);
  }

  protected gotoEvent(eventId: number): void {
    void CoreNavigator.navigateToSitePath(`/calendar/event/${eventId}`);
  }

  protected gotoDay(day: { day: number; month: number; year: number }): void {
    const params = { ...day, ...filterParams(this.filter) };
    void CoreNavigator.navigateToSitePath('/calendar/day', { params });
  }

  protected openEdit(): void {
    const { courseId } = this.filter;
    void CoreNavigator.navigateToSitePath('/calendar/edit/0', {
      params: courseId ? { courseId } : {},
    });
  }

  protected openSettings(): void {
    void CoreNavigator.navigateToSitePath('/calendar/calendar-settings');
  }

  protected override readAgain(): Promise<void> {
    return this.refreshData(true);
  }

  private async refreshData(afterChange = false): Promise<void> {
    this.isBusy = true;
    await Promise.allSettled([
      this.loadUnsent(),
      this.monthView()?.refreshData(afterChange),
      this.upcomingEvents()?.refreshData(),
    ]);
    await this.fetchData();
  }

  private async fetchData(): Promise<void> {
    this.isBusy = true;
    try {
      const [{ courses }] = await Promise.all([
        CoreCoursesHelper.getCoursesForPopover(this.filter.courseId, this.siteId),
        this.loadUnsent(),
        this.loadCanCreate(),
      ]);
      this.courses = courses;
    } catch (error) {
      // One can still plan, though not filter by course. When the page opens, its views say what fails.
      if (this.loaded && !isNotReached(error)) {
        void tellReaders(this.element, error, 'addon.calendar.errorloadevents');
      }
    }
    this.loaded = true;
    this.isBusy = false;
  }

  private async loadUnsent(): Promise<void> {
    const { waits, refused } = await AddonCalendarOffline.getSummary(this.siteId);
    this.hasOffline = waits;
    this.refused = refused;
  }

  private async loadCanCreate(): Promise<void> {
    const { courseId } = this.filter;
    const canCreate = await CoreUtils.ignoreErrors(
      AddonCalendarHelper.canEditEvents(courseId, this.siteId),
      // Without a connection, events can still be written: the site says later whether it takes them.
      AddonCalendar.canEditEventsInSite(),
    );
    if (courseId === this.filter.courseId) {
      this.canCreate = canCreate;
    }
  }
}
