import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  OnDestroy,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreScreen } from '@/platform/screen';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreGradesTableColumn, CoreGradesTableRow } from '@/services/grades/format-table';
import { CoreGrades } from '@/services/grades/grades';
import { CoreGradesHelper } from '@/services/grades/grades-helper';
import { Translate } from '@/services/lang/translate';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreSwipeItemsNavigator } from '@/services/lists/swipe-items-navigator';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreLoadsManager } from '@/services/sites/loads-manager';
import { CoreSites } from '@/services/sites/sites';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSwipeNavigationDirective } from '@/ui/swipe-navigation/swipe-navigation';
import { CoreUserParticipantsSource } from '@/users/participants/participants-source';
import { CoreGradesCoursesSource } from '../courses/courses-source';
import { CoreGradesTableComponent } from './grades-table';
import { logGradesView } from './log-view';
import { outerCategories, visibleRows } from './visible-rows';

/** The least height of a row. */
const ROW_HEIGHT = 44;
const LOG_AFTER = 500;

/** Somebody's grades in a course. */
@Component({
  selector: 'page-core-grades-course',
  templateUrl: './course-page.html',
  imports: [
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreGradesTableComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreSwipeNavigationDirective,
    IonButtons,
    IonContent,
    IonHeader,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  providers: [CoreLoadsManager],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreGradesCoursePage implements AfterViewInit, OnDestroy {
  courseId = 0;
  userId = 0;
  columns: CoreGradesTableColumn[] = [];
  rows: CoreGradesTableRow[] = [];
  /** Those that are drawn: not folded away, and near enough to the top. */
  shownRows: CoreGradesTableRow[] = [];
  canShowMore = false;
  loaded = false;
  title = '';
  /** Why there is nothing to see. */
  errorMessage?: string;
  /** Leads to the next course, or the next person, of the list that this was opened from. */
  swipeManager?: CoreSwipeItemsNavigator;

  /** A tab of a course has the header of that course. */
  protected readonly isTab: boolean;

  private gradeId = CoreNavigator.getRouteNumberParam('gradeId');
  private cmId = CoreNavigator.getRouteNumberParam('cmId');
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly folded = new Set<number>();
  /** How many rows may be drawn. */
  private rowsOnView = 0;
  private readonly loads = inject(CoreLoadsManager);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private withinSplitView = false;
  private isViewLogged = false;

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
    this.loads.onRefreshPage
      .pipe(takeUntilDestroyed())
      .subscribe(() => CoreUtils.ignoreErrors(this.fetchGrades()));
  }

  async ngAfterViewInit(): Promise<void> {
    if (this.courseId) {
      this.withinSplitView = !!this.element.closest('core-split-view');
      void this.swipeManager?.start();
      await this.load();
    }
  }

  ngOnDestroy(): void {
    this.swipeManager?.destroy();
  }

  /** Whether there is room for names and grades only; the rest unfolds. */
  protected get showSummary(): boolean {
    return CoreScreen.isMobile || this.withinSplitView;
  }

  protected isFolded = (row: CoreGradesTableRow): boolean => this.folded.has(row.id);

  async refreshGrades(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(
      CoreGrades.invalidateCourseGradesData(this.courseId, this.userId, this.siteId),
    );
    await CoreUtils.ignoreErrors(this.fetchGrades());
    await refresher?.complete();
  }

  loadMore(done: () => void): void {
    this.rowsOnView += rowsOnScreen();
    this.drawRows();
    done();
  }

  /** Shows the details of a row, or what is in a category; or hides them again. */
  toggleRow(row: CoreGradesTableRow, expand?: boolean): void {
    if (row.itemtype !== 'category') {
      row.expanded = expand ?? !row.expanded;
    } else if (expand ?? this.folded.has(row.id)) {
      this.folded.delete(row.id);
    } else {
      this.folded.add(row.id);
    }
    this.drawRows();
  }

  protected async load(): Promise<void> {
    this.loaded = false;
    try {
      await this.fetchGrades();
      if (this.showSummary && this.rows.length > rowsOnScreen()) {
        outerCategories(this.rows).forEach((id) => this.folded.add(id));
        this.drawRows();
      }
      this.loaded = true;
      await this.showWanted();
    } catch (error) {
      this.columns = this.rows = [];
      this.errorMessage =
        CoreDomUtils.getErrorMessage(error) || Translate.instant('core.grades.errorloadcourse');
    }
    this.loaded = true;
  }

  private async fetchGrades(): Promise<void> {
    const { courseId, userId, siteId } = this;
    const load = this.loads.startPageLoad(this, !this.loaded);
    const table = await load.watchRequest(
      CoreGrades.getCourseGradesTableObservable(courseId, userId, siteId),
    );
    const { columns, rows } = await CoreGradesHelper.formatGradesTable(table);
    const expanded = new Set(this.rows.filter((row) => row.expanded).map(({ id }) => id));
    rows.forEach((row) => (row.expanded = expanded.has(row.id)));
    this.title = await this.nameTable(rows);
    Object.assign(this, { columns, rows, errorMessage: undefined });
    this.rowsOnView = Math.max(this.rowsOnView, rowsOnScreen());
    this.drawRows();
    if (!this.isViewLogged) {
      this.isViewLogged = true;
      const view = { courseId, userId, siteId, title: this.title };
      // The table comes first.
      void CoreWait.wait(LOG_AFTER).then(() => logGradesView(view));
    }
  }

  /** The table draws itself anew only when it gets other rows. */
  private drawRows(): void {
    const rows = visibleRows(this.rows, this.folded);
    this.shownRows = rows.slice(0, this.rowsOnView);
    this.canShowMore = rows.length > this.rowsOnView;
  }

  /** The course, or the person whose grades these are unless one looks at one's own. */
  private async nameTable(rows: CoreGradesTableRow[]): Promise<string> {
    if (this.userId !== CoreSites.getCurrentSiteUserId()) {
      return CoreUser.getUserFullNameWithDefault(this.userId, this.courseId, this.siteId);
    }

    return rows[0]?.ariaLabel || Translate.instant('core.grades.grades');
  }

  /** Opens the row that the page was opened for, and scrolls to it. */
  private async showWanted(): Promise<void> {
    const { gradeId, cmId } = this;
    const row = this.rows.find(({ id, cmid }) =>
      gradeId !== undefined ? id === gradeId : cmId !== undefined && cmid === cmId,
    );
    this.gradeId = this.cmId = undefined;
    if (row) {
      row.parents.forEach((id) => this.folded.delete(id));
      const place = visibleRows(this.rows, this.folded).indexOf(row);
      this.rowsOnView = Math.max(this.rowsOnView, place + rowsOnScreen());
      this.toggleRow(row, true);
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
