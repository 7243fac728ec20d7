import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  OnDestroy,
  OnInit,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import type { Subscription } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { CoreQuestionComponent } from '@/questions/question';
import type { CoreQuestionBehaviourButton, CoreQuestionRecord } from '@/questions/question-record';
import { CoreQuestionDelegate } from '@/services/delegates/questions/question-delegate';
import { findTopDialog } from '@/services/dialogs/dialog-layer';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreSilentError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { CoreSendResult } from '@/services/sync/offline-send';
import { CoreSync } from '@/services/sync/sync';
import { Countdown } from '@/services/time/countdown';
import { SiteClock } from '@/services/time/site-clock';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreElementRegistry } from '@/services/util/element-registry';
import { CoreForms } from '@/services/util/forms';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreTimerComponent } from '@/ui/timer/timer';
import { getUnsentAttempt, type QuizAttemptResult } from '../attempt-work';
import { AddonModQuizQuestionCardComponent } from '../components/question-card';
import { AddonModQuizQuestionListComponent } from '../components/question-list';
import { focusHeading, scrollToQuestion } from '../components/scroll-to-question';
import { ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT } from '../quiz-events';
import { AddonModQuizHelper } from '../quiz-helper';
import { logQuizEvent, logQuizView } from '../quiz-log';
import {
  ADDON_MOD_QUIZ_COMPONENT,
  AddonModQuiz,
  type AddonModQuizAttemptRecord,
  type AddonModQuizRecord,
} from '../quiz-service';
import { AddonModQuizSync } from '../quiz-sync';
import { AttemptAnswers } from './attempt-answers';
import { AttemptPages } from './attempt-pages';
import { AddonModQuizAutoSave } from './auto-save';

/** Page number of the summary, which comes after the last page. */
const SUMMARY = -1;
/** In its place as long as no page was read. */
const UNKNOWN = -2;
/** How long to wait for a site that didn't answer when the time was up. */
const TRY_AGAIN_AFTER = 5000;

/** Where people take a quiz: a page of questions at a time, then the summary, from which they submit it. */
@Component({
  selector: 'page-addon-mod-quiz-player',
  templateUrl: './player-page.html',
  styleUrl: './player-page.scss',
  imports: [
    AddonModQuizQuestionCardComponent,
    AddonModQuizQuestionListComponent,
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CoreLoadingComponent,
    CoreNoticeComponent,
    CoreQuestionComponent,
    CoreTimerComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { 'data-own-input': '' },
})
export class AddonModQuizPlayerPage implements CorePageWithInput, OnInit, OnDestroy {
  readonly component = ADDON_MOD_QUIZ_COMPONENT;
  readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;

  quiz?: AddonModQuizRecord;
  attempt?: AddonModQuizAttemptRecord;
  questions: CoreQuestionRecord[] = [];
  nextPage = UNKNOWN;
  previousPage = SUMMARY;
  showSummary = false;
  summaryQuestions: CoreQuestionRecord[] = [];
  canReturn = false;
  preventSubmitMessages: string[] = [];
  dueDateWarning?: string;
  countdown?: Countdown;
  offline = false;
  isSequential = false;
  quizAborted = false;
  /** The time is up, and the site hasn't answered yet. */
  waitsForSite = false;
  loaded = false;
  autoSaveError = false;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly content = viewChild(IonContent, { read: ElementRef<HTMLIonContentElement> });
  private readonly form = viewChild<ElementRef<HTMLFormElement>>('form');
  private readonly autoSave = new AddonModQuizAutoSave(() =>
    this.element.querySelector('#addon-mod_quiz-connection-error-button'),
  );
  private readonly errors: Subscription = this.autoSave
    .onError()
    .subscribe((hasError) => (this.autoSaveError = hasError));

  /** The number of the attempt that the person has asked for. */
  private readonly wanted = CoreNavigator.getRouteNumberParam('attempt');
  private navigation: CoreQuestionRecord[] = [];
  private reloadNavigation = true;
  private clock!: SiteClock;
  private pages!: AttemptPages;
  private answers?: AttemptAnswers;
  /** What is being sent or read: one thing at a time, however often people tap. */
  private task?: Promise<void>;
  private timeUpCalled = false;
  private forceLeave = false;
  private isShown = true;
  private isDestroyed = false;

  get moduleUrl(): string {
    return `${CoreSites.getCurrentSite()?.getURL() ?? ''}/mod/quiz/view.php?id=${this.cmId}`;
  }

  /** Whether a page or the summary could be read. */
  get isRead(): boolean {
    return this.nextPage !== UNKNOWN || this.showSummary;
  }

  /** Those in the summary: what only informs isn't among them. */
  get numberedQuestions(): CoreQuestionRecord[] {
    return this.summaryQuestions.filter(
      ({ type, questionnumber }) => type !== 'description' && !!questionnumber,
    );
  }

  readonly canChoose = () => this.canReturn && !this.isSequential;

  async ngOnInit(): Promise<void> {
    await this.start();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.countdown?.stop();
    this.stopSaving();
    this.errors.unsubscribe();
    this.unblock();
  }

  ionViewWillEnter(): void {
    // Nobody answers what is about to be read again.
    this.loaded &&= this.isShown || !this.attempt || this.waitsForSite;
  }

  async ionViewDidEnter(): Promise<void> {
    if (this.isShown) {
      return;
    }
    this.isShown = true;
    if (this.forceLeave) {
      await CoreNavigator.back();
    } else if (this.attempt && !this.waitsForSite) {
      await this.comeBack(this.attempt);
    }
  }

  /** Nobody works on the attempt any more, so what waits of it goes out, or shows as waiting. */
  async ionViewWillLeave(): Promise<void> {
    this.isShown = false;
    this.stopSaving();
    this.unblock();
    await CoreWait.nextTick();
    if (!this.quiz) {
      return;
    }
    const { id } = this.quiz;
    const result = CoreNetwork.isOnline()
      ? await CoreUtils.ignoreErrors(AddonModQuizSync.syncActivity(id, this.siteId))
      : undefined;
    if (!result?.updated) {
      AddonModQuizSync.announce(id, this.siteId);
    }
  }

  /** Begins an attempt, or goes on with the one that is open. */
  async start(): Promise<void> {
    this.loaded = false;
    try {
      this.quiz ??= await this.readQuiz();
      await this.continueAttempt(this.quiz);
    } catch (error) {
      void this.showError(error, 'addon.mod_quiz.errorgetquiz');
    } finally {
      this.loaded = !this.forceLeave;
    }
  }

  /** Everything on the page is safe before it is left. */
  async canLeave(): Promise<boolean> {
    if (this.forceLeave || this.quizAborted || !this.questions.length || this.showSummary) {
      return true;
    }
    try {
      await this.sendWith(() => this.answers!.send({ isFinal: true }));
    } catch {
      await CoreDomUtils.showConfirm(Translate.instant('addon.mod_quiz.confirmleavequizonerror'));
      CoreForms.triggerFormCancelledEvent(this.formElement, this.siteId);
    }

    return true;
  }

  /** Opens another page, or the summary, once the site or the device has what is on this one. */
  async changePage(page: number, fromModal = false, slot?: number): Promise<void> {
    await this.doAlone(() => this.goTo(page, fromModal, slot));
  }

  async openNavigation(): Promise<void> {
    if (this.reloadNavigation) {
      await this.answers?.keep();
      const summary = await CoreDomUtils.showOperationModals('core.loading', true, () =>
        this.pages.getSummary(),
      );
      if (!summary) {
        return;
      }
      this.navigation = summary.questions;
      this.reloadNavigation = this.offline;
    }
    const { AddonModQuizNavigationModalComponent: component } =
      await import('../components/navigation-modal');
    const chosen = await CoreModals.openSideModal<{ page: number; slot?: number }>({
      component,
      componentProps: {
        navigation: this.navigation,
        summaryShown: this.showSummary,
        currentPage: this.attempt?.currentpage,
        nextPage: this.nextPage,
        isSequential: this.isSequential,
      },
    });
    if (chosen) {
      await this.changePage(chosen.page, true, chosen.slot);
    }
  }

  /** A button of a question has the site do something at once, such as judging the answer. */
  async behaviourButtonClicked(
    { slot }: CoreQuestionRecord,
    button: CoreQuestionBehaviourButton,
  ): Promise<void> {
    await this.doAlone(() => this.press(slot, button));
  }

  abortQuiz(): void {
    this.quizAborted = true;
    this.stopSaving();
  }

  showConnectionError(event: Event): void {
    void this.autoSave.showAutoSaveError(event);
  }

  noteInput(isDone = false): void {
    this.autoSave.noteInput(isDone);
  }

  /** Submits the attempt. */
  async finishAttempt(): Promise<void> {
    await this.doAlone(() => this.finish());
  }

  /** The time has ended: what is on the page goes to the site, however long that takes. */
  async timeUp(): Promise<void> {
    if (this.timeUpCalled || !this.attempt) {
      return;
    }
    this.timeUpCalled = true;
    this.countdown?.stop();
    if (this.isShown) {
      // Nobody can answer it any more.
      findTopDialog()?.dispatchEvent(new Event('cancel', { cancelable: true }));
    }
    await this.task;
    if (this.forceLeave) {
      // It was submitted at the last moment.
      return;
    }
    try {
      const { state } = await this.sendUntilAnswered();
      this.tellFinished(true);
      if (state === 'overdue') {
        this.attempt = { ...this.attempt, state };
        this.forgetPages();
        await this.open(SUMMARY);
        return;
      }
      void CoreToasts.show({
        message: 'addon.mod_quiz.timeupsubmitted',
        translateMessage: true,
      });
      await this.leave();
    } catch (error) {
      if (!this.isDestroyed) {
        await this.showError(error, 'addon.mod_quiz.errorsaveattempt');
      }
    }
  }

  // Reading.

  private async readQuiz(): Promise<AddonModQuizRecord> {
    const { cmId, siteId } = this;
    const readingStrategy = CoreSitesReadingStrategy.SERVER_FIRST;
    this.clock = await SiteClock.of(siteId);
    let quiz = await AddonModQuiz.getQuiz(cmId, { siteId, readingStrategy });
    // What waits from the last time goes first: the pages then come as the person left them.
    if ((await AddonModQuizSync.getUnsent(quiz.id, siteId)).length && CoreNetwork.isOnline()) {
      await CoreUtils.ignoreErrors(AddonModQuizSync.syncActivity(quiz.id, siteId, true));
      quiz = await AddonModQuiz.getQuiz(cmId, { siteId, readingStrategy });
    }
    await AddonModQuizSync.waitForSync(quiz.id, siteId);
    this.block(quiz);
    this.isSequential = AddonModQuiz.isNavigationSequential(quiz);
    this.offline = AddonModQuiz.isQuizOffline(quiz);

    return quiz;
  }

  private async continueAttempt(quiz: AddonModQuizRecord): Promise<void> {
    const { siteId, clock } = this;
    const isOpen = !!this.attempt || !!AddonModQuiz.getOpenAttempt(quiz);
    if (!isOpen && this.wanted !== AddonModQuiz.getNextNumber(quiz)) {
      // Nobody has asked for a new one: this page was opened again, or the attempt was submitted elsewhere.
      if (this.wanted) {
        void CoreToasts.show({ message: 'addon.mod_quiz.attemptfinished', translateMessage: true });
      }
      await this.leave();
      return;
    }
    const attempt =
      this.attempt ?? (await AddonModQuizHelper.getAndCheckPreflightData(quiz, siteId));
    const unsent = await getUnsentAttempt(siteId, attempt.id);
    this.attempt = { ...attempt, finishedOffline: !!unsent?.data.finish };
    this.forgetPages();
    this.countdown?.stop();
    this.countdown = new Countdown(clock, {
      shownFrom: AddonModQuiz.getCountdownStart(quiz),
      onEnd: () => void this.timeUp(),
    });
    if (this.mayAnswer(this.attempt)) {
      await this.loadPage(unsent?.data.page ?? attempt.currentpage);
    } else {
      await this.loadSummary();
    }
  }

  /** Another device, or the synchronisation, may have gone on with the attempt since the page was left. */
  private async comeBack({ currentpage }: AddonModQuizAttemptRecord): Promise<void> {
    const quiz = this.quiz!;
    this.block(quiz);
    await AddonModQuizSync.waitForSync(quiz.id, this.siteId);
    this.forgetPages();
    if (this.offline || CoreNetwork.isOnline()) {
      await this.open(this.showSummary ? SUMMARY : currentpage);
    } else {
      this.startSaving();
      this.loaded = true;
    }
  }

  private async goTo(page: number, fromModal: boolean, slot?: number): Promise<void> {
    const { attempt, showSummary } = this;
    const isSummary = page === SUMMARY;
    if (!attempt || (!isSummary && !this.mayAnswer(attempt))) {
      return;
    }
    const isSame = isSummary ? showSummary : page === attempt.currentpage && !showSummary;
    if (isSame) {
      void this.scrollToQuestion(slot);
      return;
    }
    if (fromModal && this.isSequential && page !== this.nextPage) {
      return;
    }

    try {
      if (!showSummary) {
        await this.sendPage();
      }
    } catch (error) {
      await this.showError(error, 'addon.mod_quiz.errorsaveattempt');
      return;
    }
    if (!this.timeUpCalled || isSummary) {
      await this.open(page);
      void this.scrollToQuestion(slot);
    }
  }

  /** What was read of the attempt doesn't hold any more. */
  private forgetPages(): void {
    const { siteId, quiz, attempt, clock, offline } = this;
    this.pages = new AttemptPages(siteId, quiz!, attempt!.id, clock, offline);
    this.reloadNavigation = true;
  }

  private async open(page: number): Promise<void> {
    await this.content()?.nativeElement.scrollToTop(0);
    this.loaded = false;
    this.autoSave.stopCheckChangesProcess();
    try {
      await (page === SUMMARY ? this.loadSummary() : this.loadPage(page));
    } catch (error) {
      if (!this.showSummary) {
        this.startSaving();
      }
      void this.showError(error, 'addon.mod_quiz.errorgetquestions');
    } finally {
      this.loaded = true;
    }
  }

  private async loadPage(page: number): Promise<void> {
    const quiz = this.quiz!;
    if (this.isSequential) {
      await logQuizView(
        'mod_quiz_view_attempt',
        { attemptid: this.attempt!.id, page },
        this.siteId,
      );
    }
    const { attempt, questions, nextpage } = await this.pages.getPage(page);
    if (!this.mayAnswer(attempt)) {
      // Its time has ended meanwhile.
      await this.loadSummary();
      return;
    }
    for (const question of questions) {
      // It can't be answered yet, so it only informs.
      question.type = AddonModQuiz.isQuestionBlocked(question) ? 'description' : question.type;
    }
    const shown = { ...attempt, currentpage: page };
    this.answers = this.getAnswersOf(shown);
    await this.answers.showOn(questions);
    this.attempt = shown;
    this.questions = questions;
    this.nextPage = nextpage;
    this.previousPage = this.isSequential ? SUMMARY : page - 1;
    this.showSummary = false;
    this.countdown?.follow(attempt.endtime);
    this.startSaving();

    const params = { attemptid: attempt.id, page };
    if (!this.isSequential) {
      void logQuizView('mod_quiz_view_attempt', params, this.siteId);
    }
    const more = page > 0 ? `&page=${page}` : '';
    logQuizEvent('mod_quiz_view_attempt', quiz, { id: attempt.id, page }, 'attempt.php', more);
  }

  private async loadSummary(): Promise<void> {
    const quiz = this.quiz!;
    const { attempt, questions } = await this.pages.getSummary();
    const { finishedOffline, currentpage } = this.attempt!;
    this.attempt = { ...attempt, finishedOffline, currentpage };
    this.answers = this.getAnswersOf(this.attempt);
    this.summaryQuestions = questions;
    this.navigation = questions;
    this.showSummary = true;
    this.canReturn = this.mayAnswer(this.attempt);
    if (!this.canReturn) {
      this.countdown?.stop();
    }
    this.preventSubmitMessages = this.findReasonsAgainstSubmit(questions);
    this.dueDateWarning = this.getDueDateWarning(this.attempt);

    const params = { attemptid: attempt.id };
    void logQuizView('mod_quiz_view_attempt_summary', params, this.siteId);
    logQuizEvent('mod_quiz_view_attempt_summary', quiz, { id: attempt.id }, 'summary.php');
  }

  private getAnswersOf(attempt: AddonModQuizAttemptRecord): AttemptAnswers {
    const { siteId, quiz, clock, offline } = this;

    return new AttemptAnswers(siteId, quiz!, attempt, clock, offline, () => this.formElement);
  }

  /** Whether the questions can be answered: not once the time is over, or the attempt submitted. */
  private mayAnswer({ state, finishedOffline }: AddonModQuizAttemptRecord): boolean {
    return state === 'inprogress' && !finishedOffline;
  }

  private findReasonsAgainstSubmit(questions: CoreQuestionRecord[]): string[] {
    const types = questions.map(({ type }) => type);
    const unsupported = types.filter((type) => !CoreQuestionDelegate.isQuestionSupported(type));

    return [...new Set(unsupported)].map((type) =>
      Translate.instant('core.question.errorquestionnotsupported', { $a: type }),
    );
  }

  private getDueDateWarning({
    state,
    timecheckstate,
  }: AddonModQuizAttemptRecord): string | undefined {
    if (state !== 'overdue' || !timecheckstate) {
      return undefined;
    }
    const date = CoreTimeUtils.userDate(timecheckstate * 1000);

    return Translate.instant('addon.mod_quiz.overduemustbesubmittedby', { $a: date });
  }

  // Sending.

  private async press(slot: number, button: CoreQuestionBehaviourButton): Promise<void> {
    try {
      await CoreDomUtils.showConfirm(Translate.instant('core.areyousure'));
      const result = await this.sendWith(() => this.answers!.press(slot, button));
      this.requireSent(result);
      this.reloadNavigation = true;
      const scroll = await this.content()?.nativeElement.getScrollElement();
      const top = scroll?.scrollTop ?? 0;
      this.loaded = false;
      await this.loadPage(this.attempt!.currentpage);
      this.loaded = true;
      await CoreWait.nextTick();
      await CoreElementRegistry.waitDirectivesReady(this.element, 'core-question');
      scroll?.scrollTo(0, top);
    } catch (error) {
      this.loaded = true;
      await this.showError(error, 'addon.mod_quiz.errorsaveattempt');
    }
  }

  private async finish(): Promise<void> {
    const { attempt } = this;
    if (!attempt) {
      return;
    }
    try {
      if (attempt.state === 'inprogress') {
        await this.confirmFinish();
      }
      const result = await this.sendWith(() => this.answers!.send({ isFinal: true, finish: true }));
      this.tellFinished(result.state === 'sent');
      if (result.state === 'stored' && !CoreNetwork.isOnline()) {
        void CoreToasts.show({ message: 'core.datastoredoffline', translateMessage: true });
      }
      await this.leave();
    } catch (error) {
      await this.showError(error, 'addon.mod_quiz.errorsaveattempt');
    }
  }

  private async sendPage(): Promise<void> {
    const result = await this.sendWith(() => this.answers!.send({ isFinal: true }));
    if (!this.offline) {
      this.requireSent(result);
    }
    this.reloadNavigation = true;
    CoreForms.triggerFormSubmittedEvent(this.formElement, !this.offline, this.siteId);
  }

  /** People go on only with what the site has. */
  private requireSent({ state }: CoreSendResult<QuizAttemptResult>): void {
    if (state === 'stored' && CoreSites.getCurrentSite()?.isLoggedOut()) {
      throw new CoreSilentError('The person is asked to sign in again');
    }
    if (state === 'stored') {
      throw new Error(Translate.instant('addon.mod_quiz.errornotreached'));
    }
  }

  private async sendWith(
    send: () => Promise<CoreSendResult<QuizAttemptResult>>,
  ): Promise<CoreSendResult<QuizAttemptResult>> {
    // Another page may be in front.
    const loading = this.isShown ? await CoreLoadings.show('core.sending', true) : undefined;
    try {
      const result = await send();
      if (result.state === 'sent' || this.offline) {
        // Else the site still has to be tried.
        this.autoSave.cancelAutoSave();
        this.autoSave.hideAutoSaveError();
      }
      if (result.state === 'sent' && result.answer.remark) {
        void CoreToasts.show({ message: result.answer.remark });
      }
      return result;
    } finally {
      await loading?.dismiss();
    }
  }

  private async sendUntilAnswered(): Promise<QuizAttemptResult> {
    const { answers } = this;
    this.autoSave.stopCheckChangesProcess();
    this.autoSave.cancelAutoSave();
    const flags = { isFinal: true, timeUp: true };
    let result = await this.sendWith(() => answers!.send(flags));
    while (result.state === 'stored') {
      this.waitsForSite = true;
      await CoreWait.wait(TRY_AGAIN_AFTER);
      if (this.isDestroyed) {
        // The synchronisation goes on with it.
        throw new Error('The page was left');
      }
      result = await answers!.send(flags);
    }
    this.waitsForSite = false;

    return result.answer;
  }

  private async confirmFinish(): Promise<void> {
    const unanswered = this.isSequential
      ? 0
      : this.summaryQuestions.filter(
          (question) => question.questionnumber && AddonModQuiz.isQuestionUnanswered(question),
        ).length;
    const warning = Translate.instant('addon.mod_quiz.submission_confirmation_unanswered', {
      $a: unanswered,
    });
    await CoreDomUtils.showConfirm(
      `${Translate.instant('addon.mod_quiz.confirmclose')}${unanswered ? `<br><br><strong>${warning}</strong>` : ''}`,
      Translate.instant('addon.mod_quiz.submitallandfinish'),
      Translate.instant('core.submit'),
    );
  }

  private tellFinished(synced: boolean): void {
    const { siteId } = this;
    const data = { quizId: this.quiz!.id, attemptId: this.attempt!.id, synced };
    CoreEvents.trigger(ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT, data, siteId);
    CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'quiz' }, siteId);
  }

  /** An attempt that was submitted elsewhere has nothing more to do here. */
  private async showError(error: unknown, message: string): Promise<void> {
    const alert = await CoreDomUtils.showErrorModalDefault(error, message, true);
    if ((error as { errorcode?: string }).errorcode === 'attemptalreadyclosed') {
      await alert?.onDidDismiss();
      await this.leave();
    }
  }

  private async leave(): Promise<void> {
    if (this.forceLeave) {
      return;
    }
    this.stopSaving();
    this.unblock();
    this.forceLeave = true;
    // Another page may be in front. It stays there.
    if (this.isShown && !this.isDestroyed) {
      await CoreNavigator.back();
    }
  }

  private startSaving(): void {
    if (!this.isShown || this.isDestroyed) {
      return;
    }
    const { attempt, clock, quiz, offline } = this;
    const end = attempt?.endtime ?? Infinity;
    const period = offline ? 0 : (quiz?.autosaveperiod ?? 0);
    // Right before the end, everything is sent anyway.
    const isWorthIt = () => end - clock.now > period + 5;
    this.autoSave.startCheckChangesProcess(this.answers!, period, isWorthIt);
  }

  private async doAlone(task: () => Promise<void>): Promise<void> {
    if (!this.task) {
      this.task = task().finally(() => (this.task = undefined));
      await this.task;
    }
  }

  private stopSaving(): void {
    this.autoSave.stopCheckChangesProcess();
    this.autoSave.cancelAutoSave();
  }

  /** Keeps the synchronisation away while somebody works on the attempt. */
  private block({ id }: AddonModQuizRecord): void {
    if (this.isShown && !this.isDestroyed) {
      CoreSync.blockOperation(ADDON_MOD_QUIZ_COMPONENT, id, '', this.siteId);
    }
  }

  private unblock(): void {
    if (this.quiz) {
      CoreSync.unblockOperation(ADDON_MOD_QUIZ_COMPONENT, this.quiz.id, '', this.siteId);
    }
  }

  private get formElement(): HTMLFormElement | undefined {
    return this.form()?.nativeElement;
  }

  private async scrollToQuestion(slot: number | undefined): Promise<void> {
    if (slot !== undefined) {
      await scrollToQuestion(this.element, slot);
    } else {
      await CoreWait.nextTick();
      focusHeading(this.element);
    }
  }
}
