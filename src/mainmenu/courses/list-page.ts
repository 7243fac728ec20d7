/*
 * Shows courses in steps of twenty, taken either from a list that is read whole or from a search
 * that is read page by page. Every load fills knownCourses and total, and showCourses then derives
 * from them what the template sees. Changing the search or the filter empties the page and starts
 * again, while a refresh keeps what is shown until the answer comes.
 */
import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreCourseRecord, CoreCourseSearchPage } from '@/services/course/course.contract';
import { CoreCourses } from '@/services/course/courses';
import { CoreSilentError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreLatest } from '@/services/util/latest';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSearchBoxComponent } from '@/ui/search-box/search-box';
import { CoreMainMenuUserButtonComponent } from '../user-menu/user-button';
import { CoreCoursesCourseListItemComponent } from './course-list-item';
import { CoreCoursesPageBase } from './courses-page-base';

/**
 * Both the size of a search page and the number of courses that each step adds to the view.
 */
const PAGE_LENGTH = 20;

/** All courses of the site, those of the person, or what a search has found. */
@Component({
  selector: 'page-core-courses-list',
  templateUrl: './list-page.html',
  styleUrl: './courses-page.scss',
  imports: [
    CoreBackButton,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreCoursesCourseListItemComponent,
    CoreEmptyBoxComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreMainMenuUserButtonComponent,
    CoreSearchBoxComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCoursesListPage extends CoreCoursesPageBase implements OnInit {
  searchMode = false;
  searchTotal = 0;
  loaded = false;
  loadingMessage = '';
  canLoadMore = false;
  loadMoreError = false;

  /** What is searched for. Until there is something, people look through all courses. */
  protected searchText = '';

  /**
   * One runner for load and loadMoreCourses, since both replace or extend knownCourses.
   */
  private readonly latest = new CoreLatest();
  /** What has come from the site. The list shows more and more of it. */
  private knownCourses: CoreCourseRecord[] = [];
  /** How many there are on the site. */
  private total = 0;
  /**
   * Pages count from 0. It moves on only after a page has arrived, so a failed page is asked for
   * again.
   */
  private nextSearchPage = 0;

  /**
   * The search text is still empty here, so even the mode "search" begins with the list.
   */
  async ngOnInit(): Promise<void> {
    const mode = CoreNavigator.getRouteParam<string>('mode');
    this.searchMode = mode === 'search';
    this.showOnlyEnrolled = mode === 'my';
    await this.loadInSteps((readingStrategy) => this.load(readingStrategy));
  }

  protected async search(text: string): Promise<void> {
    this.searchMode = true;
    this.searchText = text.trim();
    await this.loadAnew();
  }

  /**
   * Leaves showOnlyEnrolled as it is, so the filter outlives the search.
   */
  protected async clearSearch(): Promise<void> {
    this.searchMode = false;
    this.searchText = '';
    await this.loadAnew();
  }

  /**
   * Uses showOnlyEnrolled as it stands; the switch must have changed it before this is called.
   */
  protected async toggleEnrolled(): Promise<void> {
    await this.loadAnew();
  }

  protected async showAll(): Promise<void> {
    this.showOnlyEnrolled = false;
    await this.loadAnew();
  }

  protected async refreshCourses(refresher: HTMLIonRefresherElement): Promise<void> {
    // The modes read from different sources, so all three are invalidated. One that fails doesn't
    // keep the others, or the load after them, from running.
    await Promise.allSettled([
      CoreCourses.invalidateUserCourses(this.site.id),
      CoreCourses.invalidateCoursesByField(undefined, undefined, this.site.id),
      CoreCourses.invalidateSearches(this.site.id),
    ]);
    await this.load();
    await refresher.complete();
  }

  /**
   * Uses up what is already known before it asks the site. A list of 45 courses grows from 20 to
   * 40 to 45 without a request.
   */
  protected async loadMoreCourses(done: () => void): Promise<void> {
    try {
      if (this.courses.length === this.knownCourses.length) {
        const { courses } = await this.latest.run(() => this.searchPage(this.nextSearchPage));
        this.nextSearchPage++;
        this.knownCourses.push(...courses);
        // An empty page ends the search even if the site has announced more: with 38 known of 45
        // announced, total becomes 38 and canLoadMore turns false.
        this.total = courses.length ? this.total : this.knownCourses.length;
      }
      this.showCourses(this.courses.length + PAGE_LENGTH);
      this.loadMoreError = false;
    } catch (error) {
      // A CoreSilentError isn't shown as a failure.
      this.loadMoreError = !(error instanceof CoreSilentError);
    }
    // Runs after success and failure alike, so that the caller isn't left waiting.
    done();
  }

  protected async loadAnew(): Promise<void> {
    this.loaded = false;
    // With nothing shown, load starts again at 20 courses, and a failure appears as the page's own
    // message.
    this.courses = [];
    this.canLoadMore = false;
    this.loadingMessage = this.searchText && Translate.instant('core.courses.searching');
    await this.load();
  }

  private async load(readingStrategy?: CoreSitesReadingStrategy): Promise<void> {
    // Chosen before the wait, so the message fits this request even if the search text changes
    // meanwhile.
    const errorKey = this.searchText
      ? 'core.courses.errorsearching'
      : 'core.courses.errorloadcourses';
    try {
      const { courses, total } = await this.latest.run(() =>
        this.searchText ? this.searchPage(0) : this.readList(readingStrategy),
      );
      this.errorMessage = undefined;
      this.knownCourses = courses;
      this.total = total;
      // Page 0 has just been read.
      this.nextSearchPage = 1;
      // Nobody loses their place when newer answers come.
      this.showCourses(Math.max(this.courses.length, PAGE_LENGTH));
    } catch (error) {
      // Leaves the page untouched, including loaded, which this call then doesn't set.
      if (error instanceof CoreSilentError) {
        return;
      }
      this.showFailure(error, errorKey, this.courses.length > 0);
    }
    this.loadMoreError = false;
    this.loaded = true;
  }

  /**
   * Always asks the site through searchCourses; the reading strategy applies to the list only. If
   * the person's own data can't be read, the results come without it.
   */
  private async searchPage(page: number): Promise<CoreCourseSearchPage> {
    const { searchText, showOnlyEnrolled, site } = this;
    const { total, courses } = await CoreCourses.searchCourses(
      searchText,
      { page, perPage: PAGE_LENGTH, onlyEnrolled: showOnlyEnrolled },
      site.id,
    );

    return { total, courses: await this.addOwnData(courses, { siteId: site.id }) };
  }

  /** The list comes as a whole, so that all of it can be seen without a connection. */
  private async readList(
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<CoreCourseSearchPage> {
    const { showOnlyEnrolled, site } = this;
    const options = { siteId: site.id, readingStrategy };
    const listed = showOnlyEnrolled
      ? await CoreCourses.getUserCourses(options)
      : await this.addOwnData(await CoreCourses.getCoursesByField('', '', options), options);
    // The front page counts as a course but isn't listed. Because total is taken after this
    // filter, it equals the length of the list, and scrolling never asks for a search page.
    const courses = listed.filter(({ id }) => id !== site.getSiteHomeId());

    return { total: courses.length, courses };
  }

  /**
   * Must run after knownCourses or total has changed, since the other values follow from them. A
   * count beyond the end does no harm: 60 of 45 known courses gives 45, and canLoadMore is false
   * if total is 45 too.
   */
  private showCourses(count: number): void {
    this.courses = this.knownCourses.slice(0, count);
    this.searchTotal = this.searchText ? this.total : 0;
    this.canLoadMore = this.courses.length < this.total;
  }
}
