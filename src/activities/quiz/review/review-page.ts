/*
 * Loads the quiz and the whole review of an attempt together, then does the paging on the device
 * without asking the site again. `fetchContent` keeps all questions in `navigation`, and `show`
 * copies those of the current page into `questions`. The mode switch and the navigation modal both
 * go through `changePage`, which also takes care of scrolling, focus and the analytics event. The
 * site itself is told of the view once, after the first load.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  OnInit,
  viewChild,
} from '@angular/core';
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

import { CoreCoursePageLoad } from '@/ui/page-content/page-load';
import { CoreQuestionComponent } from '@/questions/question';
import { CoreQuestionHelper } from '@/questions/question-helper';
import type { CoreQuestionRecord } from '@/questions/question-record';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreWait } from '@/services/util/wait';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { AddonModQuizAttemptInfoComponent } from '../components/attempt-info';
import { AddonModQuizQuestionCardComponent } from '../components/question-card';
import { focusHeading, scrollToQuestion } from '../components/scroll-to-question';
import { logQuizEvent, logQuizView } from '../quiz-log';
import {
  ADDON_MOD_QUIZ_COMPONENT,
  AddonModQuiz,
  type AddonModQuizAttemptRecord,
  type AddonModQuizRecord,
  ALL_PAGES,
} from '../quiz-service';

/** A finished attempt with all that was answered and what came of it: page by page, or on one long page. */
@Component({
  selector: 'page-addon-mod-quiz-review',
  templateUrl: './review-page.html',
  styleUrls: ['./review-page.scss', '../components/coming-questions.scss'],
  imports: [
    AddonModQuizAttemptInfoComponent,
    AddonModQuizQuestionCardComponent,
    CoreBackButton,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreQuestionComponent,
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
export class AddonModQuizReviewPage extends CoreCoursePageLoad implements OnInit {
  readonly component = ADDON_MOD_QUIZ_COMPONENT;
  readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  readonly attemptId = CoreNavigator.getRouteNumberParam('attemptId') ?? 0;

  /** The page that is shown, or all of them. */
  currentPage = CoreNavigator.getRouteNumberParam('page') || ALL_PAGES;
  /**
   * Follows from the questions at each load; pages count from 0, so the last one is `numPages -
   * 1`.
   */
  numPages = 1;
  quiz?: AddonModQuizRecord;
  attempt?: AddonModQuizAttemptRecord;
  additionalData: { id: string; title: string; content: string }[] = [];
  questions: CoreQuestionRecord[] = [];
  /**
   * The records of the whole attempt, whichever page is shown; `questions` holds copies of some or
   * all of them.
   */
  navigation: CoreQuestionRecord[] = [];

  private isLogged = false;
  /**
   * Fixed when the page is created, so that reads, invalidation and logs keep to one site even if
   * the current site changes.
   */
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly scrollArea = viewChild(IonContent, { read: ElementRef<HTMLIonContentElement> });

  get showAll(): boolean {
    return this.currentPage === ALL_PAGES;
  }

  async refreshData(refresher: HTMLIonRefresherElement): Promise<void> {
    await this.refresh(refresher);
  }

  async changePage(page: number, slot?: number): Promise<void> {
    // With all questions on screen a chosen one is already there, so the mode stays and only the
    // scrolling below happens: `changePage(2, 5)` then goes to slot 5 without leaving the long
    // page. Without a slot, the same page number switches to that single page.
    if (page !== this.currentPage && !(slot !== undefined && this.showAll)) {
      this.show(page);
      this.scrollArea()?.nativeElement.scrollToTop(0);
      this.logEvent();
    }
    if (slot !== undefined) {
      await scrollToQuestion(this.element, slot);
    } else {
      // The new questions have to be rendered before the heading can take the focus.
      await CoreWait.nextTick();
      focusHeading(this.element);
    }
  }

  async switchMode(): Promise<void> {
    // Leaving the long page leads to the first page; the one shown before it isn't remembered.
    await this.changePage(this.showAll ? 0 : ALL_PAGES);
  }

  async openNavigation(): Promise<void> {
    const { AddonModQuizNavigationModalComponent: component } =
      await import('../components/navigation-modal');
    const chosen = await CoreModals.openSideModal<{ page: number; slot: number }>({
      component,
      componentProps: {
        navigation: this.navigation,
        currentPage: this.currentPage,
        isReview: true,
      },
    });
    // Nothing is chosen when the modal is just closed, and the page stays as it is.
    if (chosen) {
      await this.changePage(chosen.page, chosen.slot);
    }
  }

  protected async fetchContent(): Promise<void> {
    const { cmId, attemptId, siteId } = this;
    // The fields below are set only after both reads have succeeded, so a failed refresh leaves
    // the former content untouched.
    const [quiz, review] = await Promise.all([
      AddonModQuiz.getQuiz(cmId, { siteId }),
      AddonModQuiz.getAttemptReview(cmId, attemptId, { siteId }),
    ]);
    this.quiz = quiz;
    this.attempt = review.attempt;
    this.additionalData = review.additionaldata;
    this.navigation = review.questions;
    // Has to come before `show`, whose copies would otherwise lack what this adds to the records.
    this.navigation.forEach((question) => CoreQuestionHelper.populateQuestionStateClass(question));
    // Relies on the last question being on the last page: page 3 there gives 4 pages, and a review
    // without questions gives 0.
    this.numPages = (this.navigation.at(-1)?.page ?? -1) + 1;
    // A page that doesn't exist falls back to all questions: with 3 pages, 2 stays and 3 becomes
    // `ALL_PAGES`. `ALL_PAGES` itself is -1 and so passes the comparison unchanged.
    this.show(this.currentPage < this.numPages ? this.currentPage : ALL_PAGES);
  }

  protected async invalidateContent(): Promise<void> {
    await AddonModQuiz.invalidateContent(this.cmId, this.courseId, this.siteId);
  }

  protected override async afterLoad(): Promise<void> {
    if (!this.isLogged) {
      // Set before the waiting starts, so that another load in the meantime doesn't log the view
      // twice.
      this.isLogged = true;
      this.logEvent();
      const params = { attemptid: this.attemptId };
      await logQuizView('mod_quiz_view_attempt_review', params, this.siteId);
    }
  }

  /**
   * Makes new copies at each call, so returning to a page starts from the records in `navigation`.
   * The copies are shallow: anything nested in a record would still be shared.
   */
  private show(page: number): void {
    this.currentPage = page;
    // Those who show a question change its record.
    this.questions = this.navigation
      .filter((question) => page === ALL_PAGES || question.page === page)
      .map((question) => ({ ...question }));
  }

  /**
   * Needs a loaded quiz, so it may run only after `fetchContent` has succeeded once.
   */
  private logEvent(): void {
    const { currentPage: page, attemptId: id, showAll } = this;
    // Page 2 adds `&page=2` and the long page adds nothing; page 0 needs `&showall=0`, or its
    // address would equal that of the long page.
    const more = showAll ? '' : page > 0 ? `&page=${page}` : '&showall=0';
    logQuizEvent('mod_quiz_view_attempt_review', this.quiz!, { id, page }, 'review.php', more);
  }
}
