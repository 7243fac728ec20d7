/*
 * Shows the category whose id is in the address, or the top of the tree. First loading, refreshing
 * and trying again all go through load, which deals with failures and leaves the fetching to
 * fetchCategory. The full list of courses is kept in allCourses, while courses holds what the
 * switch for own courses lets through. Moving the switch therefore chooses again without fetching
 * the category.
 */
import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreCourseCategoryRecord, CoreCourseRecord } from '@/services/course/course.contract';
import { CoreCourses } from '@/services/course/courses';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreCollapsibleItemDirective } from '@/ui/collapsible-item/collapsible-item';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreCoursesCourseListItemComponent } from './course-list-item';
import { CoreCoursesPageBase } from './courses-page-base';

/** The id that stands for the top of the tree, in addresses and on the site. */
const ROOT = 'root';
const ROOT_ID = 0;

const PAGE_LENGTH = 20;

/** One category of courses: what it is about, the categories inside it, and its courses. */
@Component({
  selector: 'page-core-courses-categories',
  templateUrl: './categories-page.html',
  styleUrls: ['./courses-page.scss', './categories-page.scss'],
  imports: [
    CoreBackButton,
    CoreCollapsibleItemDirective,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreCoursesCourseListItemComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    IonButton,
    IonButtons,
    IonContent,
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
export class CoreCoursesCategoriesPage extends CoreCoursesPageBase implements OnInit {
  title = Translate.instant('core.courses.browse');
  /** Nothing at the top of the tree. */
  currentCategory?: CoreCourseCategoryRecord;
  categories: CoreCourseCategoryRecord[] = [];
  /**
   * Also true after a failed load, so that the message can take the place of the loading sign.
   */
  categoriesLoaded = false;

  /** How many of the courses are drawn. */
  protected shownCount = PAGE_LENGTH;

  /**
   * The word for the top is compared first, as it is no number. For example, "root" gives 0 and
   * "4" gives 4; where no number can be read, the top is shown as well.
   */
  private readonly categoryId =
    CoreNavigator.getRouteParam('id') === ROOT
      ? ROOT_ID
      : (CoreNavigator.getRouteNumberParam('id') ?? ROOT_ID);
  /** All courses of the category. */
  private allCourses: CoreCourseRecord[] = [];

  async ngOnInit(): Promise<void> {
    await this.loadInSteps((readingStrategy) => this.load(readingStrategy));
  }

  protected async openCategory(categoryId: number): Promise<void> {
    await CoreNavigator.navigateToSitePath(`courses/categories/${categoryId}`);
  }

  protected showMore(done: () => void): void {
    // The courses are already in memory, so more of them can be drawn at once and nothing has to
    // be awaited. With 45 courses, the count goes from 20 to 40 and then to 60, which is past the
    // end and shows them all.
    this.shownCount += PAGE_LENGTH;
    done();
  }

  /**
   * Expects the switch to have its new value already, since chooseCourses reads it. If the own
   * courses can't be fetched, the list stays as it was and the switch is turned off.
   */
  protected async filterEnrolled(): Promise<void> {
    try {
      this.courses = await this.chooseCourses();
    } catch (error) {
      this.showFailure(error, 'core.courses.errorloadcourses', true);
      this.showOnlyEnrolled = false;
    }
  }

  /** Whether there are courses here in which the person doesn't take part. */
  protected get hasOtherCourses(): boolean {
    return this.showOnlyEnrolled && this.allCourses.length > 0;
  }

  protected async showAll(): Promise<void> {
    // This must come first, because the switch decides what is chosen next. With it off, no
    // request for the own courses is made.
    this.showOnlyEnrolled = false;
    await this.filterEnrolled();
  }

  protected async refreshCategories(refresher: HTMLIonRefresherElement): Promise<void> {
    const { categoryId, site } = this;
    // The stored answers are given up before loading, or the same data could come back. With
    // allSettled, one failure here doesn't keep the page from loading again.
    await Promise.allSettled([
      CoreCourses.invalidateUserCourses(site.id),
      CoreCourses.invalidateCategories(categoryId, false, site.id),
      CoreCourses.invalidateCoursesByField('category', categoryId, site.id),
    ]);
    await this.load();
    // Reached after a failed load too, as load catches the errors of fetching.
    await refresher.complete();
  }

  protected async tryAgain(): Promise<void> {
    this.categoriesLoaded = false;
    await this.load();
  }

  private async load(readingStrategy?: CoreSitesReadingStrategy): Promise<void> {
    try {
      await this.fetchCategory(readingStrategy);
      this.errorMessage = undefined;
    } catch (error) {
      // Counts what an earlier load has left on the page, so that showFailure knows whether there
      // is content to keep.
      const hasContent = this.categories.length + this.courses.length > 0;
      this.showFailure(error, 'core.courses.errorloadcategories', hasContent);
    }
    this.categoriesLoaded = true;
  }

  /**
   * Fills the page's fields from two requests that run side by side. If either fails, the error
   * goes to load before any field has changed, and the earlier content stays.
   */
  private async fetchCategory(readingStrategy?: CoreSitesReadingStrategy): Promise<void> {
    const { categoryId, site } = this;
    const options = { siteId: site.id, readingStrategy };
    const [categories, courses] = await Promise.all([
      CoreCourses.getCategories(categoryId, false, options),
      // The only course at the top is the site's front page.
      categoryId === ROOT_ID ? [] : CoreCourses.getCoursesByField('category', categoryId, options),
    ]);
    // Has to be done before choosing, because chooseCourses hands out this very list when the
    // switch is off.
    this.allCourses = await this.addOwnData(courses, options);
    this.courses = await this.chooseCourses();
    // The answer can hold the category itself and deeper ones. For category 4, a record with id 7
    // and parent 4 is kept, one with id 9 and parent 7 is not, and the one with id 4 becomes the
    // current category below.
    this.categories = categories.filter(({ parent }) => parent === categoryId);
    this.currentCategory = categories.find(({ id }) => id === categoryId);
    // Without a record, as at the top, the title stays what it was.
    this.title = this.currentCategory?.name ?? this.title;
  }

  /**
   * Own courses are fetched for the whole account and then narrowed to this category. Errors are
   * left to the callers, which treat them differently.
   */
  private async chooseCourses(): Promise<CoreCourseRecord[]> {
    const { categoryId, site } = this;
    const ownCourses = this.showOnlyEnrolled
      ? await CoreCourses.getUserCourses({ siteId: site.id })
      : [];

    // The switch may have been moved back meanwhile.
    return this.showOnlyEnrolled
      ? ownCourses.filter(({ categoryid }) => categoryid === categoryId)
      : this.allCourses;
  }
}
