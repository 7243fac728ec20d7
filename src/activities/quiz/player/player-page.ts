import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  OnDestroy,
  OnInit,
  signal,
  untracked,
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

import { CoreQuestionComponent } from '@/questions/question';
import { CoreQuestionHelper } from '@/questions/question-helper';
import type { CoreQuestionBehaviourButton, CoreQuestionRecord } from '@/questions/question-record';
import { findTopDialog } from '@/services/dialogs/dialog-layer';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { CoreToasts } from '@/services/dialogs/toasts';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreOpenHere } from '@/services/sync/open-here';
import { unlessSilent } from '@/services/sync/patience';
import { showStored } from '@/services/sync/show-sending';
import { SiteClock } from '@/services/time/site-clock';
import { CoreElementRegistry } from '@/services/util/element-registry';
import { CoreForms } from '@/services/util/forms';
import { nextMoment } from '@/services/util/moments';
import { CoreWait } from '@/services/util/wait';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreTimerComponent } from '@/ui/timer/timer';
import { AddonModQuizQuestionCardComponent } from '../components/question-card';
import { focusHeading, scrollToQuestion } from '../components/scroll-to-question';
import { AddonModQuizHelper } from '../quiz-helper';
import { ADDON_MOD_QUIZ_COMPONENT, AddonModQuiz, type AddonModQuizRecord } from '../quiz-service';
import { AddonModQuizSync } from '../quiz-sync';
import { AddonModQuizAttemptSummaryComponent } from './attempt-summary';
import { ConnectionErrorNote } from './connection-error-note';
import { type AttemptEnd, LONGEST_SILENCE, OpenAttempt } from './open-attempt';

/** Where people take a quiz: shows the attempt that `OpenAttempt` leads, asks, and scrolls. */
@Component({
  selector: 'page-addon-mod-quiz-player',
  templateUrl: './player-page.html',
  styleUrls: ['./player-page.scss', '../components/coming-questions.scss'],
  imports: [
    AddonModQuizAttemptSummaryComponent,
    AddonModQuizQuestionCardComponent,
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CoreLoadErrorComponent,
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
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { 'data-own-input': '' },
})
export class AddonModQuizPlayerPage implements CorePageWithInput, OnInit, OnDestroy {
  protected readonly component = ADDON_MOD_QUIZ_COMPONENT;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly moduleUrl = `${CoreSites.getCurrentSite()?.getURL() ?? ''}/mod/quiz/view.php?id=${this.cmId}`;

  protected readonly quiz = signal<AddonModQuizRecord | undefined>(undefined);
  protected readonly open = signal<OpenAttempt | undefined>(undefined);
  protected readonly failure = new CoreReadFailure('addon.mod_quiz.errorgetquiz');
  /** A question can't be shown. */
  protected readonly isAborted = signal(false);

  /** What the page shows: the phase of the attempt, or why there is none. */
  protected readonly phase = computed(() => {
    const phase = this.open()?.phase();
    if (this.isAborted() || (phase === 'answering' && !this.open()!.page()!.questions.length)) {
      return 'aborted';
    }
    if (phase === 'starting' || !this.quiz()) {
      return 'unread';
    }

    return phase ?? 'notBegun';
  });
  protected readonly isReading = computed(
    () =>
      this.isStarting() ||
      (this.open()?.task() === 'reading' && this.phase() !== 'unread') ||
      this.phase() === 'over',
  );
  /** In quizzes for use without a connection, that is nothing to worry about. */
  protected readonly hasSaveError = computed(
    () => !!this.open()?.delivery.autoSave.hasError() && !this.open()!.isOffline,
  );

  private readonly siteId = CoreSites.getCurrentSiteId();
  /** The number of the attempt that the person has asked for. */
  private readonly wanted = CoreNavigator.getRouteNumberParam('attempt');
  private readonly isStarting = signal(true);
  /** What the site has told since then is new enough to begin an attempt, also for those who try again. */
  private readonly opened = nextMoment();
  /** False while another page is in front. */
  private readonly isShown = signal(true);
  private isLeaving = false;
  /** There is no attempt to show, and the page behind this one is on its way. */
  private goesBack = false;
  private endSending?: () => void;
  private readonly openHere = new CoreOpenHere(this.siteId, () => {
    if (this.isShown()) {
      void this.keepPlace(() => this.comeBack());
    }
  });

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly content = viewChild(IonContent, { read: ElementRef<HTMLIonContentElement> });
  private readonly form = viewChild<ElementRef<HTMLFormElement>>('form');
  private readonly connectionError = new ConnectionErrorNote(() =>
    this.element.querySelector('#addon-mod_quiz-connection-error-button'),
  );

  constructor() {
    effect((onCleanup) => {
      if (this.open()?.task() === 'sending' && this.isShown()) {
        const loading = CoreLoadings.show('core.sending', true);
        this.endSending = () => void loading.then((overlay) => overlay.dismiss());
        onCleanup(this.endSending);
      }
    });
    effect(() => {
      if (this.open()?.phase() === 'waitingForSite' && untracked(this.isShown)) {
        // Nobody can answer it any more.
        findTopDialog()?.dispatchEvent(new Event('cancel', { cancelable: true }));
      }
    });
    effect(() => {
      const end = this.open()?.end();
      if (end && this.isShown()) {
        void untracked(() => this.leave(end));
      }
    });
    effect(() => void this.connectionError.follow(this.hasSaveError()));
  }

  async ngOnInit(): Promise<void> {
    await this.start();
  }

  ngOnDestroy(): void {
    this.open()?.close();
  }

  ionViewWillEnter(): void {
    if (!this.isShown()) {
      void this.comeBack();
    }
  }

  ionViewDidEnter(): void {
    this.isShown.set(true);
  }

  async ionViewWillLeave(): Promise<void> {
    this.isShown.set(false);
    // A page that lies behind another one hears no more of its signals.
    this.endSending?.();
    await this.open()?.rest();
  }

  /** Begins an attempt, or goes on with the one that is open. */
  protected async start(): Promise<void> {
    this.isStarting.set(true);
    try {
      const open = this.open() ?? (await this.begin());
      this.open.set(open);
      // Should the site answer after all, the page shows by itself.
      await (open && unlessSilent(open.start(), LONGEST_SILENCE));
      this.openHere.noteRead();
    } catch (error) {
      this.failure.tell(error, { hasContent: this.phase() !== 'unread' });
    }
    this.isStarting.set(this.goesBack);
  }

  /** Everything on the page is safe before it is left. */
  async canLeave(): Promise<boolean> {
    this.isLeaving = true;
    try {
      await (this.isAborted() ? undefined : this.open()?.leave());
    } catch {
      this.isLeaving = false;
      await CoreDomUtils.showLeaveConfirm('addon.mod_quiz.confirmleavequizonerror');
      this.isLeaving = true;
      CoreForms.triggerFormCancelledEvent(this.formElement, this.siteId);
    }
    // People may come back, or stay after all.
    void CoreNavigator.waitForNavigation().then(() => (this.isLeaving = false));

    return true;
  }

  private async comeBack(): Promise<void> {
    const open = this.open();
    if (open?.phase() === 'starting' && !this.isStarting()) {
      // What couldn't be shown may be there by now.
      await this.start();
      return;
    }
    try {
      await open?.comeBack();
      this.openHere.noteRead();
    } catch (error) {
      if (this.phase() === 'unread') {
        this.failure.tell(error);
      } else {
        void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorgetquestions', true);
      }
    }
  }

  /** For questions that come anew. */
  private async keepPlace(renew: () => Promise<void>): Promise<void> {
    const scroll = await this.content()?.nativeElement.getScrollElement();
    const top = scroll?.scrollTop ?? 0;
    await renew();
    await CoreWait.nextTick();
    await CoreElementRegistry.waitDirectivesReady(this.element, 'core-question');
    scroll?.scrollTo(0, top);
  }

  /** Opens another page, or the summary. */
  protected async changePage(page: number, slot?: number): Promise<void> {
    const open = this.open()!;
    const isOther = open.currentPage !== page;
    await this.tell(() => open.open(page), 'addon.mod_quiz.errorsaveattempt');
    if (open.currentPage !== page) {
      return;
    }
    if (isOther) {
      await this.content()?.nativeElement.scrollToTop(0);
    }
    if (slot !== undefined) {
      await scrollToQuestion(this.element, slot);
    } else {
      await CoreWait.nextTick();
      focusHeading(this.element);
    }
  }

  protected async openNavigation(): Promise<void> {
    const open = this.open()!;
    const navigation = await CoreDomUtils.showOperationModals('core.loading', true, () =>
      open.getQuestions(),
    );
    const isWanted = navigation && (await CoreNavigator.isInSight(this.element));
    if (!isWanted || open.phase() !== 'answering') {
      return;
    }
    const { AddonModQuizNavigationModalComponent: component } =
      await import('../components/navigation-modal');
    const chosen = await CoreModals.openSideModal<{ page: number; slot?: number }>({
      component,
      componentProps: {
        navigation,
        currentPage: open.currentPage,
        nextPage: open.page()!.next,
        isSequential: open.isSequential,
      },
    });
    if (chosen) {
      await this.changePage(chosen.page, chosen.slot);
    }
  }

  /** A button of a question has the site do something at once, such as judging the answer. */
  protected async behaviourButtonClicked(
    { slot }: CoreQuestionRecord,
    button: CoreQuestionBehaviourButton,
  ): Promise<void> {
    await this.tell(async () => {
      const question = Translate.instant('core.areyousure');
      const warning = button.isFinal ? Translate.instant('addon.mod_quiz.answerisfinal') : '';
      await CoreDomUtils.showConfirm(`${warning} ${question}`.trim(), undefined, button.label);
      await this.keepPlace(() => this.open()!.press(slot, button));
    }, 'addon.mod_quiz.errorsaveattempt');
  }

  protected abortQuiz(): void {
    this.isAborted.set(true);
  }

  protected showConnectionError(event: Event): void {
    void this.connectionError.show(event);
  }

  /** Submits the attempt. */
  protected async finishAttempt(): Promise<void> {
    const open = this.open()!;
    await this.tell(async () => {
      if (open.attempt().state === 'inprogress') {
        await this.confirmFinish(open);
      }
      await open.submit();
    }, 'addon.mod_quiz.errorsaveattempt');
  }

  /** The attempt to take; nothing when nobody has asked for one. */
  private async begin(): Promise<OpenAttempt | undefined> {
    const { siteId, wanted } = this;
    const clock = await SiteClock.of(siteId);
    const quiz = this.quiz() ?? (await this.readQuiz());
    this.quiz.set(quiz);
    // Whoever has gone elsewhere meanwhile is neither led back nor asked for a password there, and begins nothing.
    await CoreNavigator.untilInSight(this.element);
    if (!AddonModQuiz.getOpenAttempt(quiz) && wanted !== AddonModQuiz.getNextNumber(quiz)) {
      // This page was opened again, or the attempt was submitted elsewhere.
      if (wanted) {
        void CoreToasts.show({ message: 'addon.mod_quiz.attemptfinished', translateMessage: true });
      }
      this.goesBack = true;
      await CoreNavigator.back();
      return undefined;
    }
    const attempt = await AddonModQuizHelper.getAndCheckPreflightData(quiz, siteId);
    await this.openHere.note(`quiz attempt ${attempt.id}`);

    return new OpenAttempt(quiz, attempt, siteId, clock, {
      readAnswers: () =>
        this.formElement && CoreQuestionHelper.getAnswersFromForm(this.formElement),
      noteSaved: (isOnline) =>
        CoreForms.triggerFormSubmittedEvent(this.formElement, isOnline, siteId),
      tell: (message) => void CoreToasts.show({ message }),
      wasElsewhere: () => this.openHere.wasElsewhere,
    });
  }

  private async readQuiz(): Promise<AddonModQuizRecord> {
    const { cmId, siteId } = this;
    const read = (readingStrategy: CoreSitesReadingStrategy) =>
      AddonModQuiz.getQuiz(cmId, { siteId, readingStrategy });
    let quiz = await read(CoreSitesReadingStrategy.SERVER_FIRST);
    // The pages then come as the person left them.
    if (await AddonModQuizSync.syncFirst(quiz.id, siteId)) {
      quiz = await read(CoreSitesReadingStrategy.SERVER_FIRST);
    }

    // Only the site can tell whether there is a new one to begin: another device may have used it up.
    return AddonModQuiz.getOpenAttempt(quiz)
      ? quiz
      : unlessSilent(read({ askedSince: this.opened }), LONGEST_SILENCE);
  }

  private async confirmFinish({ isSequential, summary }: OpenAttempt): Promise<void> {
    const unanswered = summary().filter(
      (question) => question.questionnumber && AddonModQuiz.isQuestionUnanswered(question),
    ).length;
    const params = { $a: unanswered };
    const warning =
      unanswered && !isSequential
        ? `<br><br><strong>${Translate.instant('addon.mod_quiz.submission_confirmation_unanswered', params)}</strong>`
        : '';
    await CoreDomUtils.showConfirm(
      Translate.instant('addon.mod_quiz.confirmclose') + warning,
      Translate.instant('addon.mod_quiz.submitallandfinish'),
      Translate.instant('core.submit'),
    );
  }

  /** Says how the attempt has ended, and goes back to the quiz. */
  private async leave({ how, isSent, reason }: AttemptEnd): Promise<void> {
    if (how === 'closed') {
      const alert = await CoreDomUtils.showErrorModalDefault(
        reason,
        'addon.mod_quiz.errorsaveattempt',
        true,
      );
      await alert?.onDidDismiss();
    } else if (how === 'timeUp') {
      void CoreToasts.show({ message: 'addon.mod_quiz.timeupsubmitted', translateMessage: true });
    } else if (isSent) {
      void CoreToasts.announce('core.sent');
    } else {
      showStored();
    }
    if (!this.isLeaving) {
      await CoreNavigator.back();
    }
  }

  private async tell(task: () => Promise<void> | undefined, message: string): Promise<void> {
    try {
      await task();
    } catch (error) {
      await CoreDomUtils.showErrorModalDefault(error, message, true);
    }
  }

  private get formElement(): HTMLFormElement | undefined {
    return this.form()?.nativeElement;
  }
}
