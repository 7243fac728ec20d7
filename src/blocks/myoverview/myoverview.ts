/*
 * Shows the courses of a person and lets them filter, search, sort and download the list. A load
 * reads the courses together with the stored choices, builds the filter tests for the current
 * time, decides which controls to offer and then works out filteredCourses. Later changes of
 * filter, text or order only repeat that last step on the courses in memory. The order within a
 * load matters: the choices and the tests must be there before the controls, and the controls
 * before the list, because offering them can change the chosen filter.
 */
import { ChangeDetectionStrategy, Component, inject, OnDestroy } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';
import { lastValueFrom } from 'rxjs';

import { CoreCoursesCourseListItemComponent } from '@/mainmenu/courses/course-list-item';
import type { CourseOverview } from '@/mainmenu/courses/course-overview';
import { AddonBlockMyOverviewDownloadComponent } from '@/mainmenu/courses/download-button';
import { CoreScreen } from '@/platform/screen';
import type { CoreEnrolledCourseRecord } from '@/services/course/course.contract';
import { CoreCourses, CoreCoursesProvider } from '@/services/course/courses';
import { CoreBlockComponentBase } from '@/services/delegates/blocks/block-component-base';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { coursesDownload } from '@/services/downloads/buttons';
import { lookForChanges } from '@/services/downloads/courses';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreLang } from '@/services/lang/lang';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreLoadsManager } from '@/services/sites/loads-manager';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';
import { CoreSearchbarNamesDirective } from '@/ui/directives/searchbar-names';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreComboboxComponent } from '@/ui/form-controls/combobox';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreSkeletonComponent } from '@/ui/loading/skeleton';
import {
  type CourseCustomFilter,
  type CourseFilterName,
  courseFilters,
  type CourseSort,
  matchesText,
  sortCourses,
} from './course-filters';

/** What somebody has chosen, kept on this device for each account. */
const FILTER = 'AddonBlockMyOverviewFilter';
const SORT = 'AddonBlockMyOverviewSort';
const LAYOUT = 'AddonBlockMyOverviewLayout';

/**
 * The rest of such a name is an index into customFilters: "custom-1" means the second one.
 */
const CUSTOM = 'custom-';
/** Where the key of a filter's name is another one than its own. */
const FILTER_TEXTS: Record<string, string> = { favourite: 'favourites', hidden: 'hiddencourses' };
/** So many courses are drawn at first, and again whenever somebody gets near the end. */
const PAGE_LENGTH = 24;

/** The person's courses: filtered, searched and sorted as they like. */
@Component({
  selector: 'addon-block-myoverview',
  templateUrl: './myoverview.html',
  styleUrl: './myoverview.scss',
  imports: [
    AddonBlockMyOverviewDownloadComponent,
    CoreComboboxComponent,
    CoreCoursesCourseListItemComponent,
    CoreEmptyBoxComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreSkeletonComponent,
    CoreSearchbarNamesDirective,
    IonButton,
    IonIcon,
    IonSearchbar,
    IonSelectOption,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlockMyOverviewComponent
  extends CoreBlockComponentBase
  implements CourseOverview, OnDestroy
{
  /** The courses that are listed now, in their order. */
  filteredCourses: CoreEnrolledCourseRecord[] = [];
  /**
   * Tells whether the person has courses at all, whatever the filter and the search leave of them.
   */
  hasCourses = false;
  textFilter = '';
  readonly filters = {
    enabled: false,
    show: {} as Record<CourseFilterName | 'custom', boolean>,
    timeFilterSelected: 'all',
    customFilters: [] as CourseCustomFilter[],
  };
  readonly sort = { enabled: false, selected: 'lastaccess' as CourseSort, shortnameEnabled: false };
  layout: 'card' | 'list' = 'card';
  isLayoutSwitcherAvailable = false;
  /**
   * These three switches are read again in readSwitches when the site is updated, so a new one
   * belongs in both places.
   */
  searchEnabled = !CoreCourses.isSearchCoursesDisabledInSite();
  downloadCourseEnabled = !CoreCourses.isDownloadCourseDisabledInSite();
  downloadCoursesEnabled = !CoreCourses.isDownloadCoursesDisabledInSite();

  /**
   * It gets a function instead of the list, because showCourses replaces the array each time.
   */
  readonly prefetchCoursesData = coursesDownload(() => this.filteredCourses);

  /** Why there are no courses to show. */
  protected errorMessage?: string;
  /** How many of the courses are drawn. */
  protected shownCount = PAGE_LENGTH;

  protected override fetchContentDefaultError = Translate.instant(
    'addon.block_myoverview.errorloadingcourses',
  );

  private readonly site: CoreSite = CoreSites.getRequiredCurrentSite();
  /**
   * Null where no parent provides a manager; readCourses then waits for the request by itself.
   */
  private readonly loadsManager = inject(CoreLoadsManager, { optional: true });
  private courses: CoreEnrolledCourseRecord[] = [];
  /**
   * A placeholder until the first load, when there are no courses to test yet.
   */
  private tests = courseFilters({ now: 0, daysBefore: 0, daysAfter: 0 });
  /**
   * Empty until readChoices has run, which uses it as the sign that the choices are still to be
   * read.
   */
  private language = '';

  constructor() {
    super('AddonBlockMyOverviewComponent');
    listen(
      CoreCoursesProvider.EVENT_MY_COURSES_UPDATED,
      ({ courseId, course }) => this.updateCourse(courseId, course),
      this.site.id,
    );
    listen(CoreEvents.SITE_UPDATED, () => this.readSwitches(), this.site.id);
  }

  ngOnDestroy(): void {
    this.prefetchCoursesData.stop();
  }

  /** Phones have room for search and filters in one row only. */
  protected get isNarrow(): boolean {
    return CoreScreen.isMobile;
  }

  /** What the list is limited to, where the filter itself doesn't say it. */
  protected get chosenFilter(): string | undefined {
    const { timeFilterSelected: chosen, customFilters, enabled } = this.filters;
    // Only narrow screens need the name, and "all" limits nothing.
    if (!this.isNarrow || !enabled || chosen === 'all') {
      return undefined;
    }

    // "custom-1" gives the name of the second custom filter, or undefined if the site has no such
    // entry; "favourite" is looked up under "favourites".
    return chosen.startsWith(CUSTOM)
      ? customFilters[Number(chosen.slice(CUSTOM.length))]?.name
      : Translate.instant(`addon.block_myoverview.${FILTER_TEXTS[chosen] ?? chosen}`);
  }

  override async invalidateContent(): Promise<void> {
    // Not awaited and with its errors ignored, so looking for changed downloads neither delays nor
    // breaks the refresh.
    void CoreUtils.ignoreErrors(lookForChanges(this.site.id));
    await CoreCourses.invalidateUserCourses(this.site.id);
  }

  protected override async fetchContent(): Promise<void> {
    // With courses on show, an error goes on to the caller. Without any, it ends here as
    // errorMessage and the method resolves normally.
    try {
      await this.readCourses();
      this.errorMessage = undefined;
    } catch (error) {
      // What is there stays. Without anything, "no courses" would be wrong.
      if (this.hasCourses) {
        throw error;
      }
      this.errorMessage = CoreDomUtils.getErrorMessage(error) || this.fetchContentDefaultError;
    }
  }

  protected async tryAgain(): Promise<void> {
    // offerControls reads this flag too: while it is false, a choice that lists nothing may give
    // way to "all".
    this.loaded = false;
    await this.ngOnInit();
  }

  private async readCourses(): Promise<void> {
    const load = this.loadsManager?.currentLoad;
    const request = CoreCourses.getUserCoursesObservable({
      siteId: this.site.id,
      readingStrategy: load?.getReadingStrategy(),
    });
    // Without a load, lastValueFrom waits until the request completes and takes its final answer.
    // The choices are read alongside, but both must be there before the steps below.
    const [courses] = await Promise.all([
      load ? load.watchRequest(request) : lastValueFrom(request),
      this.readChoices(),
    ]);

    // Built anew at each load, because the time is fixed inside the tests. A setting that is
    // missing or not a number counts as 0 days.
    this.tests = courseFilters({
      now: CoreTimeUtils.timestamp(),
      daysBefore: Number(this.site.getStoredConfig('coursegraceperiodbefore')) || 0,
      daysAfter: Number(this.site.getStoredConfig('coursegraceperiodafter')) || 0,
    });
    this.courses = courses;
    // Set before offerControls, which needs it to resolve a chosen "custom-" filter.
    this.filters.customFilters = this.block.customfilters ?? [];
    this.offerControls();
    this.showCourses();
  }

  /** Downloads the courses that are listed. */
  async prefetchCourses(): Promise<void> {
    await this.prefetchCoursesData.start();
  }

  protected filterTextChanged(target: { value?: string | null } | null): void {
    // A cleared search field may give null, which becomes an empty text that matches every course.
    this.textFilter = target?.value ?? '';
    this.showCourses();
  }

  protected async filterOptionsChanged(value: unknown): Promise<void> {
    this.filters.timeFilterSelected = String(value);
    // The list changes before the choice is stored, so people don't wait for the writing.
    this.showCourses();
    await this.site.setLocalSiteConfig(FILTER, value);
  }

  protected async sortCourses(value: unknown): Promise<void> {
    this.sort.selected = value as CourseSort;
    this.showCourses();
    await this.site.setLocalSiteConfig(SORT, value);
  }

  /**
   * Takes the layout to show; it doesn't switch from the current one by itself.
   */
  protected async toggleLayout(layout: 'card' | 'list'): Promise<void> {
    this.layout = layout;
    await this.site.setLocalSiteConfig(LAYOUT, layout);
  }

  protected async openSearch(): Promise<void> {
    await CoreNavigator.navigateToSitePath('courses/list', { params: { mode: 'search' } });
  }

  /**
   * The courses are already in memory, so this only raises the limit, from 24 to 48 the first
   * time, and reports at once that it is done.
   */
  protected showMore(done: () => void): void {
    this.shownCount += PAGE_LENGTH;
    done();
  }

  /** Once: later loads keep what somebody has chosen meanwhile. */
  private async readChoices(): Promise<void> {
    if (this.language) {
      return;
    }
    this.language = await CoreLang.getCurrentLanguage();
    // These are the component's own objects, so the assignment below writes straight into its
    // fields. The values they start with, such as "all" and "lastaccess", go along as defaults.
    const { filters, sort, site } = this;
    [filters.timeFilterSelected, sort.selected, this.layout] = await Promise.all([
      site.getLocalSiteConfig(FILTER, filters.timeFilterSelected),
      site.getLocalSiteConfig(SORT, sort.selected),
      site.getLocalSiteConfig(LAYOUT, this.layout),
    ]);
  }

  /** Offers what makes a difference: no choice that would list nothing, unless it is the one made. */
  private offerControls(): void {
    const { courses, filters, sort } = this;
    // Tells whether a filter would let at least one course through.
    const lists = (name: string) => courses.some(this.testOf(name));
    this.hasCourses = courses.length > 0;
    const chosen = filters.timeFilterSelected;
    // With the last hidden course, the choices that are about them go.
    const isGone = ['hidden', 'allincludinghidden'].includes(chosen) && !lists('hidden');
    // On a first load, a stored "past" without past courses becomes "all". Later it stays, even if
    // its last course goes, so the list doesn't jump to another filter under somebody's hands.
    // Nothing is written here, so the stored choice remains.
    if (isGone || (!lists(chosen) && !this.loaded)) {
      filters.timeFilterSelected = 'all';
    }

    const names = Object.keys(this.tests) as CourseFilterName[];
    filters.show = {
      ...(Object.fromEntries(
        names.map((name) => [name, name === filters.timeFilterSelected || lists(name)]),
      ) as Record<CourseFilterName, boolean>),
      all: true,
      custom: filters.customFilters.length > 0,
    };
    // Its test accepts every course, so without this line it would be offered even when nothing is
    // hidden and it equals "all".
    filters.show.allincludinghidden &&= lists('hidden');
    // A single course leaves nothing to filter, sort or lay out differently.
    filters.enabled = sort.enabled = this.isLayoutSwitcherAvailable = courses.length > 1;
    // A shown name that differs from the full name in at least one course is the condition for
    // offering the order by short name.
    sort.shortnameEnabled = courses.some(({ displayname, fullname }) => displayname !== fullname);
  }

  private showCourses(): void {
    const { filters, sort, textFilter } = this;
    const isChosen = this.testOf(filters.timeFilterSelected);
    const isFound = matchesText(textFilter);
    // This is the imported function, not the method of the same name, which handles a new choice
    // of order.
    this.filteredCourses = sortCourses(
      this.courses.filter((course) => isChosen(course) && isFound(course)),
      sort.selected,
      this.language,
    );
    // Comes after the new list is set, since the download reads filteredCourses.
    this.prefetchCoursesData.follow();
  }

  private testOf(filter: string): (course: CoreEnrolledCourseRecord) => boolean {
    if (filter.startsWith(CUSTOM)) {
      // An index without an entry gives an empty list of IDs, so such a filter matches no course.
      const { courseids = [] } =
        this.filters.customFilters[Number(filter.slice(CUSTOM.length))] ?? {};
      return ({ id }) => courseids.includes(id);
    }

    // An unknown name, for instance from an older stored choice, behaves like "all".
    return this.tests[filter as CourseFilterName] ?? this.tests.all;
  }

  /** Somebody has hidden a course or made it a favourite, here or on another screen. */
  private updateCourse(courseId: number, changes: Partial<CoreEnrolledCourseRecord>): void {
    // The changes go into the object that the lists already hold. Hiding a course can alter which
    // filters make sense, so the controls are worked out again before the list. An unknown ID
    // leads to a whole new load, whose errors are ignored.
    const course = this.courses.find(({ id }) => id === courseId);
    if (course) {
      Object.assign(course, changes);
      this.offerControls();
      this.showCourses();
    } else {
      // They have joined it.
      void CoreUtils.ignoreErrors(this.fetchContent());
    }
  }

  private readSwitches(): void {
    this.searchEnabled = !CoreCourses.isSearchCoursesDisabledInSite();
    this.downloadCourseEnabled = !CoreCourses.isDownloadCourseDisabledInSite();
    this.downloadCoursesEnabled = !CoreCourses.isDownloadCoursesDisabledInSite();
  }
}
