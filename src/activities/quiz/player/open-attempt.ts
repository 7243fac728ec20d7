import { signal } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import type {
  CoreQuestionAnswers,
  CoreQuestionBehaviourButton,
  CoreQuestionRecord,
} from '@/questions/question-record';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreSilentError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import type { CoreSendResult } from '@/services/sync/offline-send';
import { CoreSync } from '@/services/sync/sync';
import { Countdown } from '@/services/time/countdown';
import type { SiteClock } from '@/services/time/site-clock';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { CLOSED, getUnsentAttempt, type QuizAttemptResult, TOO_LATE } from '../attempt-work';
import { ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT } from '../quiz-events';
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
import { LastPlace } from './last-place';

/** Page number of the summary, which comes after the last page. */
export const SUMMARY = -1;
/** How long to wait for a site that didn't answer when the time was up. */
const TRY_AGAIN_AFTER = 5000;
/** Right before the end, everything is sent anyway. */
const LAST_SECONDS = 5;

/** What an attempt needs of the screen that shows it. */
export interface AttemptScreen {
  /** What the fields of the questions hold; nothing while none are shown. */
  readAnswers(): CoreQuestionAnswers | undefined;
  /** What was on the page is safe; with `isOnline` the site has it. */
  noteSaved(isOnline: boolean): void;
  /** Something that people should know, though it changes nothing for them. */
  tell(message: string): void;
}

/** A page of questions. */
export interface ShownPage {
  questions: CoreQuestionRecord[];
  /** The number of the next one; `SUMMARY` after the last. */
  next: number;
  /** Absent where there is no way back. */
  previous?: number;
}

/** How an attempt has ended. */
export interface AttemptEnd {
  how: 'submitted' | 'timeUp' | 'closed';
  /** Whether the site has all that was done in it. */
  isSent: boolean;
  /** The site's reason, where it was closed elsewhere. */
  reason?: string;
}

/**
 * An attempt at a quiz that somebody has in front of them: where they are in it, and that nothing of it gets lost. The
 * screen shows `phase`, and calls what people want; what fails, fails there, and leaves everything as it was.
 */
export class OpenAttempt {
  readonly phase = signal<'starting' | 'answering' | 'summary' | 'waitingForSite' | 'over'>(
    'starting',
  );
  /** The questions to answer, from the phase "answering" on. */
  readonly page = signal<ShownPage | undefined>(undefined);
  /** All questions and where they stand, for the phase "summary". */
  readonly summary = signal<CoreQuestionRecord[]>([]);
  /** What people have to wait for. */
  readonly task = signal<'sending' | 'reading' | undefined>(undefined);
  /** Set in the phase "over". */
  readonly end = signal<AttemptEnd | undefined>(undefined);
  readonly attempt = signal<AddonModQuizAttemptRecord>(undefined!);

  readonly isSequential: boolean;
  /** Whether it goes on without a connection. */
  readonly isOffline: boolean;
  readonly countdown: Countdown;
  readonly autoSave: AddonModQuizAutoSave;

  private readonly place: LastPlace;
  private pages!: AttemptPages;
  private answers!: AttemptAnswers;
  /** For the list of questions, until another answer is given. */
  private navigation?: CoreQuestionRecord[];
  private running?: Promise<void>;
  private isTimeUp = false;
  private isResting = false;
  private isClosed = false;

  constructor(
    readonly quiz: AddonModQuizRecord,
    attempt: AddonModQuizAttemptRecord,
    private readonly siteId: string,
    private readonly clock: SiteClock,
    private readonly screen: AttemptScreen,
  ) {
    this.attempt.set(attempt);
    this.place = new LastPlace(siteId, attempt.id);
    this.isSequential = AddonModQuiz.isNavigationSequential(quiz);
    this.isOffline = AddonModQuiz.isQuizOffline(quiz);
    this.countdown = new Countdown(clock, {
      shownFrom: AddonModQuiz.getCountdownStart(quiz),
      onEnd: () => void this.timeUp(),
    });
    const period = quiz.autosaveperiod ?? 0;
    this.autoSave = new AddonModQuizAutoSave({
      period,
      isEager: !!period || this.isOffline,
      canSave: () => (this.attempt().endtime ?? Infinity) - clock.now > period + LAST_SECONDS,
      onRefused: (error) => void this.meetRefusal(error),
    });
  }

  /** Whether the questions can be answered: not once the time is over, or the attempt submitted. */
  get mayAnswer(): boolean {
    const { state, finishedOffline } = this.attempt();

    return state === 'inprogress' && !finishedOffline;
  }

  /** The number of the page that is shown. */
  get currentPage(): number {
    return this.phase() === 'summary' ? SUMMARY : this.attempt().currentpage;
  }

  /** Shows the page on which the person was. */
  start(): Promise<void> {
    return this.alone(async () => {
      await this.block();
      const unsent = await getUnsentAttempt(this.siteId, this.attempt().id);
      this.attempt.update((attempt) => ({ ...attempt, finishedOffline: !!unsent?.data.finish }));
      this.forgetPages();
      await this.read(this.mayAnswer ? this.findPlace(unsent?.data.page) : SUMMARY);
    });
  }

  /** Shows another page, or the summary, once what is on this one is safe. */
  open(page: number): Promise<void> {
    return this.alone(async () => {
      const isNext = page === this.page()?.next || page === this.attempt().currentpage;
      const isAllowed = page === SUMMARY || (this.mayAnswer && (isNext || !this.isSequential));
      if (page === this.currentPage || !isAllowed) {
        return;
      }
      if (this.phase() === 'answering') {
        await this.savePage();
      }
      if (!this.isTimeUp) {
        await this.read(page);
      }
    });
  }

  /** All questions and where they stand; nothing while something else is being done. */
  async getQuestions(): Promise<CoreQuestionRecord[] | undefined> {
    await this.alone(async () => {
      if (!this.navigation || this.isOffline) {
        await this.autoSave.check();
        this.navigation = (await this.pages.getSummary()).questions;
      }
    });

    return this.navigation;
  }

  /** Has the site do at once what a button of a question stands for, such as judging the answer. */
  press(slot: number, button: CoreQuestionBehaviourButton): Promise<void> {
    return this.alone(async () => {
      this.requireSent(await this.send(() => this.answers.press(slot, button)));
      this.forgetPages();
      await this.read(this.attempt().currentpage);
    });
  }

  submit(): Promise<void> {
    return this.alone(async () => {
      const { state } = await this.send(() => this.answers.send({ isFinal: true, finish: true }));
      this.finish('submitted', state === 'sent');
    });
  }

  /** The time has ended. What is on the page goes to the site, which alone can tell what becomes of the attempt. */
  async timeUp(): Promise<void> {
    if (this.isTimeUp || this.phase() === 'over') {
      return;
    }
    this.isTimeUp = true;
    await CoreUtils.ignoreErrors(this.running ?? Promise.resolve());
    // It may have been submitted at the last moment.
    if (!this.isOver) {
      this.answers.notice();
      this.stopSaving();
      this.phase.set('waitingForSite');
      this.running = this.endInTime().finally(() => (this.running = undefined));
      await this.running;
    }
  }

  /** What is on the page is about to leave the screen. Fails when it would be lost. */
  async leave(): Promise<void> {
    await CoreUtils.ignoreErrors(this.running ?? Promise.resolve());
    if (this.phase() === 'answering') {
      try {
        await this.alone(() => this.savePage(false));
      } catch {
        // Refused or not: what this device keeps can still be sent, read or given up.
        await this.answers.keep();
      }
    }
  }

  /** Nobody works on the attempt any more, so what waits of it goes out, or shows as waiting. */
  async rest(): Promise<void> {
    const { siteId, quiz } = this;
    this.isResting = true;
    await this.autoSave.check();
    this.stopSaving();
    this.unblock();
    await CoreWait.nextTick();
    const result = CoreNetwork.isOnline()
      ? await CoreUtils.ignoreErrors(AddonModQuizSync.syncActivity(quiz.id, siteId))
      : undefined;
    if (!result?.updated) {
      AddonModQuizSync.announce(quiz.id, siteId);
    }
  }

  /** Another device, or the synchronisation, may have gone on with the attempt since it rested. */
  async comeBack(): Promise<void> {
    this.isResting = false;
    if (this.phase() !== 'answering' && this.phase() !== 'summary') {
      return;
    }
    await this.alone(async () => {
      // Nobody answers what is about to be read again.
      this.task.set('reading');
      await this.block();
      this.forgetPages();
      if (this.isOffline || CoreNetwork.isOnline()) {
        await this.read(this.currentPage);
      } else {
        this.task.set(undefined);
        this.startSaving();
      }
    });
  }

  /** Ends with its screen. */
  close(): void {
    this.isClosed = true;
    this.countdown.stop();
    this.stopSaving();
    this.unblock();
    this.place.forget();
  }

  private get isOver(): boolean {
    return this.isClosed || this.phase() === 'over';
  }

  // Reading.

  /** Where the person was; never before what the site has seen, where there is no way back. */
  private findPlace(lastKept: number | undefined): number {
    const { currentpage } = this.attempt();
    const place = this.place.get() ?? lastKept ?? currentpage;

    return this.isSequential && place !== SUMMARY ? Math.max(place, currentpage) : place;
  }

  /** What was read of the attempt doesn't hold any more. */
  private forgetPages(): void {
    const { siteId, quiz, clock, isOffline } = this;
    this.pages = new AttemptPages(siteId, quiz, this.attempt().id, clock, isOffline);
    this.navigation = undefined;
  }

  private async read(page: number): Promise<void> {
    this.autoSave.stopCheckChangesProcess();
    this.task.set('reading');
    try {
      await (page === SUMMARY ? this.readSummary() : this.readPage(page));
      this.place.set(this.currentPage);
    } finally {
      this.task.set(undefined);
      this.startSaving();
    }
  }

  private async readPage(page: number): Promise<void> {
    const { quiz, siteId, isSequential } = this;
    const params = { attemptid: this.attempt().id, page };
    if (isSequential) {
      await logQuizView('mod_quiz_view_attempt', params, siteId);
    }
    const { attempt, questions, nextpage, unsent } = await this.pages.getPage(page);
    if (attempt.state !== 'inprogress') {
      // Its time has ended meanwhile.
      await this.readSummary();
      return;
    }
    for (const question of questions) {
      // It can't be answered yet, so it only informs.
      question.type = AddonModQuiz.isQuestionBlocked(question) ? 'description' : question.type;
    }
    const answers = this.getAnswersOf({ ...attempt, currentpage: page });
    await answers.showOn(questions, unsent);
    this.answers = answers;
    this.attempt.set({ ...attempt, currentpage: page });
    this.page.set({
      questions,
      next: nextpage,
      previous: isSequential || page === 0 ? undefined : page - 1,
    });
    this.phase.set('answering');
    this.countdown.follow(attempt.endtime);

    if (!isSequential) {
      void logQuizView('mod_quiz_view_attempt', params, siteId);
    }
    const more = page > 0 ? `&page=${page}` : '';
    logQuizEvent('mod_quiz_view_attempt', quiz, { id: attempt.id, page }, 'attempt.php', more);
  }

  private async readSummary(): Promise<void> {
    const { attempt, questions } = await this.pages.getSummary();
    const { finishedOffline, currentpage } = this.attempt();
    this.attempt.set({ ...attempt, finishedOffline, currentpage });
    this.answers = this.getAnswersOf(this.attempt());
    this.navigation = questions;
    this.summary.set(questions);
    this.phase.set('summary');
    this.countdown.follow(this.mayAnswer ? attempt.endtime : undefined);

    void logQuizView('mod_quiz_view_attempt_summary', { attemptid: attempt.id }, this.siteId);
    logQuizEvent('mod_quiz_view_attempt_summary', this.quiz, { id: attempt.id }, 'summary.php');
  }

  private getAnswersOf(attempt: AddonModQuizAttemptRecord): AttemptAnswers {
    const { siteId, quiz, clock, isOffline, screen } = this;

    return new AttemptAnswers(siteId, quiz, attempt, clock, isOffline, () => screen.readAnswers());
  }

  // Sending.

  /** People go on only with what the site has, unless the quiz is for use without a connection. */
  private async savePage(hasToBeSent = !this.isOffline): Promise<void> {
    if (this.isOffline) {
      this.answers.notice();
      await this.answers.keep();
    } else {
      const result = await this.send(() => this.answers.send({ isFinal: true }));
      if (hasToBeSent) {
        this.requireSent(result);
      }
    }
    this.navigation = undefined;
    this.screen.noteSaved(!this.isOffline);
  }

  private requireSent({ state }: CoreSendResult<QuizAttemptResult>): void {
    if (state === 'stored' && CoreSites.getCurrentSite()?.isLoggedOut()) {
      throw new CoreSilentError('The person is asked to sign in again');
    }
    if (state === 'stored') {
      throw new Error(Translate.instant('addon.mod_quiz.errornotreached'));
    }
  }

  private async send(
    send: () => Promise<CoreSendResult<QuizAttemptResult>>,
  ): Promise<CoreSendResult<QuizAttemptResult>> {
    this.task.set('sending');
    try {
      const result = await send();
      if (result.state === 'sent') {
        // Else the site still has to be tried.
        this.autoSave.cancelAutoSave();
        this.autoSave.hideAutoSaveError();
        this.tellRemark(result.answer);
      }
      return result;
    } finally {
      this.task.set(undefined);
    }
  }

  /** Goes on until the site has said what becomes of the attempt. */
  private async endInTime(): Promise<void> {
    try {
      let result = await this.answers.send({ isFinal: true, timeUp: true });
      while (result.state === 'stored') {
        await CoreWait.wait(TRY_AGAIN_AFTER);
        if (this.isClosed) {
          // The synchronisation goes on with it.
          return;
        }
        result = await this.answers.send({ isFinal: true, timeUp: true });
      }
      this.tellRemark(result.answer);
      if (AddonModQuiz.isAttemptCompleted(result.answer.state)) {
        this.finish('timeUp', true);
        return;
      }
      // It can still be submitted, or there is more time than this device knew.
      this.isTimeUp = false;
      this.attempt.update((attempt) => ({ ...attempt, state: result.answer.state }));
      this.forgetPages();
      await this.read(this.mayAnswer ? this.attempt().currentpage : SUMMARY);
    } catch (error) {
      await this.giveUp(error);
    }
  }

  private tellRemark({ remark }: QuizAttemptResult): void {
    if (remark) {
      this.screen.tell(remark);
    }
  }

  private finish(how: AttemptEnd['how'], isSent: boolean): void {
    const { siteId, quiz } = this;
    const data = { quizId: quiz.id, attemptId: this.attempt().id, synced: isSent };
    this.stop({ how, isSent });
    CoreEvents.trigger(ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT, data, siteId);
    CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'quiz' }, siteId);
  }

  private stop(end: AttemptEnd): void {
    this.countdown.stop();
    this.stopSaving();
    this.place.forget();
    this.end.set(end);
    this.phase.set('over');
  }

  /** The site takes nothing more for this attempt. What it lacks stays on this device, to be read. */
  private async giveUp(error: unknown): Promise<void> {
    if (this.answers && !(await getUnsentAttempt(this.siteId, this.attempt().id))) {
      await CoreUtils.ignoreErrors(this.answers.keep());
    }
    const { coursemodule, course } = this.quiz;
    await CoreUtils.ignoreErrors(AddonModQuiz.invalidateContent(coursemodule, course, this.siteId));
    const reason = CoreErrorHelper.getErrorMessageFromError(error);
    this.stop({ how: 'closed', isSent: false, reason });
  }

  /** The site doesn't want what was saved by itself. */
  private async meetRefusal(error: unknown): Promise<void> {
    if (isAboutClosed(error)) {
      await this.giveUp(error);
      return;
    }
    this.screen.tell(CoreErrorHelper.getErrorMessageFromError(error) ?? '');
    if (codeOf(error) === TOO_LATE) {
      await this.alone(() => this.read(SUMMARY));
    }
  }

  // One thing at a time.

  /** Does nothing while something else is being done, however often people tap. */
  private async alone(task: () => Promise<void>): Promise<void> {
    if (this.running || this.isOver) {
      return;
    }
    this.running = task().finally(() => (this.running = undefined));
    try {
      await this.running;
    } catch (error) {
      if (!isAboutClosed(error)) {
        throw error;
      }
      await this.giveUp(error);
    }
  }

  private startSaving(): void {
    if (!this.isResting && !this.isOver && this.answers) {
      this.autoSave.startCheckChangesProcess(this.answers);
      if (this.isOffline) {
        void this.autoSave.saveNow();
      }
    }
  }

  private stopSaving(): void {
    this.autoSave.stopCheckChangesProcess();
    this.autoSave.cancelAutoSave();
  }

  /** Keeps the synchronisation away while somebody works on the attempt. */
  private async block(): Promise<void> {
    const { siteId, quiz } = this;
    await AddonModQuizSync.waitForSync(quiz.id, siteId);
    if (!this.isResting && !this.isClosed) {
      CoreSync.blockOperation(ADDON_MOD_QUIZ_COMPONENT, quiz.id, '', siteId);
    }
  }

  private unblock(): void {
    CoreSync.unblockOperation(ADDON_MOD_QUIZ_COMPONENT, this.quiz.id, '', this.siteId);
  }
}

const codeOf = (error: unknown) => (error as { errorcode?: string }).errorcode;
const isAboutClosed = (error: unknown) => codeOf(error) === CLOSED;
