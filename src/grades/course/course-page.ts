import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  OnDestroy,
  signal,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { fromEvent, map, startWith } from 'rxjs';

import { CoreScreen, CoreScreenLayout } from '@/platform/screen';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreGradesFormattedTable, CoreGradesTableRow } from '@/services/grades/format-table';
import { CoreGrades } from '@/services/grades/grades';
import { CoreGradesHelper } from '@/services/grades/grades-helper';
import { Translate } from '@/services/lang/translate';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreSwipeItemsNavigator } from '@/services/lists/swipe-items-navigator';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUser } from '@/services/user/user';
import { CoreObject } from '@/services/util/object';
import { CoreWait } from '@/services/util/wait';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreSwipeNavigationDirective } from '@/ui/swipe-navigation/swipe-navigation';
import { CoreUserParticipantsSource } from '@/users/participants/participants-source';
import { CoreGradesCoursesSource } from '../courses/courses-source';
import { CoreGradesTableComponent } from './grades-table';
import { logGradesView } from './log-view';
import { outerCategories, visibleRows } from './visible-rows';

/** The least height of a row. */
const ROW_HEIGHT = 44;
const LOG_AFTER = 500;
/** What fits on so many screens is there to be read at once. */
const FOLD_AFTER_SCREENS = 2;
/** All columns need it. */
const TABLE_WINDOW_WIDTH = 1100;

interface CourseGrades extends CoreGradesFormattedTable {
  title: string;
}

/** Somebody's grades in a course. */
@Component({
  selector: 'page-core-grades-course',
  templateUrl: './course-page.html',
  imports: [
    CoreEmptyBoxComponent,
    CoreGradesTableComponent,
    CoreInfiniteLoadingComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    CoreSwipeNavigationDirective,
    IonContent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreGradesCoursePage implements AfterViewInit, OnDestroy {
  courseId = 0;
  userId = 0;
  /** Leads to the next course, or the next person, of the list that this was opened from. */
  swipeManager?: CoreSwipeItemsNavigator;

  protected readonly grades = pageContent({
    read: (options) => this.readGrades(options),
    expire: (siteId) => CoreGrades.invalidateCourseGradesData(this.courseId, this.userId, siteId),
    isLive: () => true,
    seen: (grades, siteId) => this.begin(grades, siteId),
    failureText: 'core.grades.errorloadcourse',
  });
  /** What is read again is drawn again only when it has changed. */
  protected readonly table = computed(() => this.grades.value(), {
    equal: (before, after) => CoreObject.deepEquals(before, after),
  });
  /** A tab of a course has the header of that course. */
  protected readonly isTab: boolean;

  /** Rows that somebody has unfolded, and categories that are folded. */
  private readonly toggled = signal<ReadonlySet<number>>(new Set());
  /** How many rows may be drawn. */
  private readonly rowsOnView = signal(rowsOnScreen());
  private readonly layout = toSignal(CoreScreen.layoutObservable, {
    initialValue: CoreScreen.layout,
  });
  private readonly withinSplitView = signal(false);
  private readonly fitsTable = toSignal(
    fromEvent(window, 'resize').pipe(
      startWith(undefined),
      map(() => window.innerWidth >= TABLE_WINDOW_WIDTH),
    ),
    { requireSync: true },
  );
  private readonly gradeId = CoreNavigator.getRouteNumberParam('gradeId');
  private readonly cmId = CoreNavigator.getRouteNumberParam('cmId');
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Whether there is room for names and grades only; the rest unfolds. */
  protected readonly showSummary = computed(
    () => this.layout() === CoreScreenLayout.MOBILE || this.withinSplitView() || !this.fitsTable(),
  );
  private readonly openRows = computed(() => {
    const { rows = [], title } = this.table() ?? {};
    // The first row is the course, which the header may name already.
    const repeatsTitle = rows[0]?.itemtype === 'category' && rows[0].ariaLabel === title;

    return visibleRows(rows.slice(repeatsTitle ? 1 : 0), this.toggled());
  });
  protected readonly shownRows = computed(() => this.openRows().slice(0, this.rowsOnView()));
  protected readonly canShowMore = computed(() => this.openRows().length > this.rowsOnView());

  constructor() {
    const route = CoreNavigator.getCurrentRoute()!;
    const { swipeManagerSource, isCourseTab } = CoreNavigator.getRouteData(route);
    this.isTab = !!isCourseTab;
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId');
      this.userId = CoreNavigator.getRouteNumberParam('userId') || CoreSites.getCurrentSiteUserId();
      this.swipeManager = this.findNeighbours(swipeManagerSource);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
    }
  }

  ngAfterViewInit(): void {
    this.withinSplitView.set(!!this.element.closest('core-split-view'));
    void this.swipeManager?.start();
  }

  ngOnDestroy(): void {
    this.swipeManager?.destroy();
  }

  protected readonly isOpen = ({ id, itemtype }: CoreGradesTableRow): boolean =>
    this.toggled().has(id) === (itemtype !== 'category');

  loadMore(done: () => void): void {
    this.rowsOnView.update((count) => count + rowsOnScreen());
    done();
  }

  /** Shows the details of a row, or what is in a category; or hides them again. */
  toggleRow(row: CoreGradesTableRow, expand = !this.isOpen(row)): void {
    if (expand !== this.isOpen(row)) {
      const others = [...this.toggled()].filter((id) => id !== row.id);
      this.toggled.set(new Set(this.toggled().has(row.id) ? others : [...others, row.id]));
    }
  }

  private async readGrades(options: CorePageReadOptions): Promise<CourseGrades> {
    const { courseId, userId } = this;
    const table = await CoreGrades.getCourseGradesTable(courseId, userId, options);
    const { columns, rows } = await CoreGradesHelper.formatGradesTable(table);

    return { columns, rows, title: await this.nameTable(rows, options.siteId) };
  }

  /** The course, or the person whose grades these are unless one looks at one's own. */
  private async nameTable(rows: CoreGradesTableRow[], siteId: string): Promise<string> {
    if (this.userId !== CoreSites.getCurrentSiteUserId()) {
      return CoreUser.getUserFullNameWithDefault(this.userId, this.courseId, siteId);
    }

    return rows[0]?.ariaLabel || Translate.instant('core.grades.grades');
  }

  private async begin({ rows, title }: CourseGrades, siteId: string): Promise<void> {
    if (this.showSummary() && rows.length > FOLD_AFTER_SCREENS * rowsOnScreen()) {
      this.toggled.set(new Set(outerCategories(rows)));
    }
    void this.showWanted(rows);
    // The table comes first.
    await CoreWait.wait(LOG_AFTER);
    await logGradesView({ courseId: this.courseId, userId: this.userId, siteId, title });
  }

  /** Opens the row that the page was opened for, and scrolls to it. */
  private async showWanted(rows: CoreGradesTableRow[]): Promise<void> {
    const { gradeId, cmId } = this;
    const row = rows.find(({ id, cmid }) =>
      gradeId !== undefined ? id === gradeId : cmId !== undefined && cmid === cmId,
    );
    if (row) {
      rows
        .filter(({ id }) => row.parents.includes(id))
        .forEach((each) => this.toggleRow(each, true));
      this.toggleRow(row, true);
      this.rowsOnView.set(this.openRows().indexOf(row) + rowsOnScreen());
      await CoreWait.nextTick();
      await CoreWait.waitFor(() => !!this.element.querySelector(`#grade-${row.id}`), {
        timeout: 1000,
      });
      this.element.querySelector(`#grade-${row.id}`)?.scrollIntoView({ block: 'center' });
    }
  }

  private findNeighbours(source: unknown): CoreSwipeItemsNavigator | undefined {
    if (source === 'courses') {
      return new CoreSwipeItemsNavigator(
        CoreItemsSourcesTracker.getOrCreateSource(CoreGradesCoursesSource, []),
      );
    }
    if (source === 'participants') {
      const search = CoreNavigator.getRouteParam<string>('search');

      return new CoreSwipeItemsNavigator(
        CoreItemsSourcesTracker.getOrCreateSource(CoreUserParticipantsSource, [
          this.courseId,
          search,
          this.cmId,
        ]),
      );
    }

    return undefined;
  }
}

const rowsOnScreen = () => Math.floor(window.innerHeight / ROW_HEIGHT);
