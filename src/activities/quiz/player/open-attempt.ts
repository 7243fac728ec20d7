import { computed, signal, type WritableSignal } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import type {
  CoreQuestionAnswers,
  CoreQuestionBehaviourButton,
  CoreQuestionRecord,
} from '@/questions/question-record';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreEvents } from '@/services/events/events';
import { endsSoon, unlessSilent } from '@/services/sync/patience';
import { Countdown } from '@/services/time/countdown';
import type { SiteClock } from '@/services/time/site-clock';
import { CoreUtils } from '@/services/util/utils';
import { CLOSED, getUnsentAttempt, TOO_LATE } from '../attempt-work';
import { ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT } from '../quiz-events';
import { logAttemptPage, logAttemptSummary } from '../quiz-log';
import {
  AddonModQuiz,
  type AddonModQuizAttemptRecord,
  type AddonModQuizRecord,
} from '../quiz-service';
import { AddonModQuizSync } from '../quiz-sync';
import { AttemptAnswers } from './attempt-answers';
import { AttemptPages } from './attempt-pages';
import { AttemptDelivery } from './delivery';
import { LastPlace, SUMMARY } from './last-place';

/** For how many milliseconds people wait for what only the site has. */
export const LONGEST_SILENCE = 8000;

/** What an attempt needs of the screen that shows it. */
export interface AttemptScreen {
  /** What the fields of the questions hold; nothing while none are shown. */
  readAnswers(): CoreQuestionAnswers | undefined;
  /** What was on the page is safe; with `isOnline` the site has it. */
  noteSaved(isOnline: boolean): void;
  /** Something that people should know, though it changes nothing for them. */
  tell(message: string): void;
  /** Whether people have gone on with the attempt in another tab since this one had the databases. */
  wasElsewhere?(): Promise<boolean>;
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
 * An attempt at a quiz that somebody has in front of them: where they are in it, and how it ends. The screen shows `phase`,
 * and calls what people want, one thing at a time. What fails leaves everything as it was.
 */
export class OpenAttempt {
  readonly phase = signal<'starting' | 'answering' | 'summary' | 'waitingForSite' | 'over'>(
    'starting',
  );
  /** The questions to answer, in the phase "answering". */
  readonly page = signal<ShownPage | undefined>(undefined);
  /** All questions and where they stand, in the phase "summary". */
  readonly summary = signal<CoreQuestionRecord[]>([]);
  /** Set in the phase "over". */
  readonly end = signal<AttemptEnd | undefined>(undefined);
  readonly attempt: WritableSignal<AddonModQuizAttemptRecord>;
  /** What people have to wait for. */
  readonly task = computed(() =>
    this.delivery.isSending() ? 'sending' : this.isReading() ? 'reading' : undefined,
  );

  readonly isSequential: boolean;
  /** Whether it goes on without a connection. */
  readonly isOffline: boolean;
  readonly countdown: Countdown;
  readonly delivery: AttemptDelivery;

  private readonly isReading = signal(false);
  private readonly place: LastPlace;
  private pages!: AttemptPages;
  private answers?: AttemptAnswers;
  private running?: Promise<void>;
  private lettingGo?: Promise<void>;
  private isTimeUp = false;
  private isClosed = false;

  constructor(
    readonly quiz: AddonModQuizRecord,
    attempt: AddonModQuizAttemptRecord,
    private readonly siteId: string,
    private readonly clock: SiteClock,
    private readonly screen: AttemptScreen,
  ) {
    this.attempt = signal(attempt);
    this.place = new LastPlace(siteId, attempt.id);
    this.isSequential = AddonModQuiz.isNavigationSequential(quiz);
    this.isOffline = AddonModQuiz.isQuizOffline(quiz);
    this.countdown = new Countdown(clock, {
      shownFrom: AddonModQuiz.getCountdownStart(quiz),
      onEnd: () => void this.timeUp(),
    });
    this.delivery = new AttemptDelivery(quiz, siteId, {
      getTimeLeft: () => (this.attempt().endtime ?? Infinity) - clock.now,
      onRefused: (error) => void this.meetRefusal(error),
      onRemark: (remark) => screen.tell(remark),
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

  // What people do.

  /** Shows the page on which the person was. Whoever tries again doesn't wait for what a silent site was asked before. */
  start(): Promise<void> {
    this.running = undefined;

    return this.alone(async () => {
      await this.delivery.hold();
      const unsent = await getUnsentAttempt(this.siteId, this.attempt().id);
      this.attempt.update((attempt) => ({ ...attempt, finishedOffline: !!unsent?.data.finish }));
      this.forgetPages();
      const place = this.place.find(this.attempt(), unsent?.data.page, !this.isSequential);
      await this.read(this.mayAnswer ? place : SUMMARY);
    });
  }

  /** Shows another page, or the summary, once what is on this one is safe. */
  open(page: number): Promise<void> {
    return this.alone(async () => {
      const isNear = page === this.page()?.next || page === this.attempt().currentpage;
      const isAllowed = page === SUMMARY || (this.mayAnswer && (isNear || !this.isSequential));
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
    let questions: CoreQuestionRecord[] | undefined;
    await this.alone(async () => {
      await this.delivery.autoSave.check();
      const reading = this.pages.getSummary(this.page()?.questions);
      ({ questions } = await unlessSilent(reading, LONGEST_SILENCE));
    });

    return questions;
  }

  /** Has the site do at once what a button of a question stands for, such as judging the answer. */
  press(slot: number, button: CoreQuestionBehaviourButton): Promise<void> {
    return this.alone(async () => {
      await this.delivery.sendFirst(() => this.answers!.press(slot, button));
      this.forgetPages();
      await this.read(this.attempt().currentpage);
    });
  }

  submit(): Promise<void> {
    return this.alone(async () => {
      const send = () => this.answers!.send({ isFinal: true, finish: true });
      const { state } = await this.delivery.send(send);
      this.finish('submitted', state === 'sent');
    });
  }

  // What happens to the screen.

  /** It is about to be left for good. Fails when something on the page would be lost. */
  async leave(): Promise<void> {
    const isSending = this.task() === 'sending';
    if (isSending && (await this.delivery.isSafe())) {
      return;
    }
    // Before anything is read, all that was answered is saved.
    if (this.phase() === 'answering' && (isSending || !this.task())) {
      this.running = undefined;
      try {
        await unlessSilent(
          this.alone(() => this.savePage(false)),
          LONGEST_SILENCE,
        );
      } catch {
        const unsent = await getUnsentAttempt(this.siteId, this.attempt().id);
        if (unsent?.isLeaving) {
          return;
        }
        // Refused or not: what this device keeps can still be sent, read or given up.
        await this.answers!.keep();
      }
    }
  }

  /** Another one is in front. */
  async rest(): Promise<void> {
    this.lettingGo = this.delivery.autoSave.check().then(() => this.delivery.letGo());
    await this.lettingGo;
    await this.delivery.sendRest();
  }

  /** It is in front again. Another device, or the synchronisation, may have gone on with the attempt. */
  async comeBack(): Promise<void> {
    await this.lettingGo;
    await this.waitForTask();
    if (this.phase() !== 'answering' && this.phase() !== 'summary') {
      return;
    }
    await this.alone(async () => {
      // Nobody answers what is about to be read again.
      this.isReading.set(true);
      await this.delivery.hold();
      this.forgetPages();
      if (await this.screen.wasElsewhere?.()) {
        await this.startAfterOthers();
        return;
      }
      const reading =
        this.isOffline || CoreNetwork.isOnline() ? this.read(this.currentPage) : undefined;
      if (reading && (this.isOffline || (await endsSoon(reading)))) {
        return reading;
      }
      // Without the site, people go on with what they have before them. It may still say that the attempt is over.
      reading?.catch((error) => this.meetLateRefusal(error));
      this.forgetPages();
      this.isReading.set(false);
      this.delivery.startSaving();
    });
  }

  /** It has gone. */
  close(): void {
    this.isClosed = true;
    // What is still read of it comes too late.
    this.forgetPages();
    this.countdown.stop();
    this.delivery.letGo();
    this.place.forget();
  }

  // Reading.

  /** What people have answered in another tab is newer than all that this one holds: without it, nobody goes on here. */
  private async startAfterOthers(): Promise<void> {
    const page = this.currentPage;
    this.answers = this.getAnswersOf(this.attempt());
    try {
      await unlessSilent(this.read(page), LONGEST_SILENCE);
    } catch (error) {
      this.phase.set('starting');
      throw error;
    }
  }

  /** What was read of the attempt doesn't hold any more. */
  private forgetPages(): void {
    const { siteId, quiz, clock, isOffline } = this;
    this.pages = new AttemptPages(siteId, quiz, this.attempt().id, clock, isOffline, (error) =>
      this.meetLateRefusal(error),
    );
  }

  private async read(page: number): Promise<void> {
    const { pages } = this;
    this.delivery.autoSave.stopCheckChangesProcess();
    this.isReading.set(true);
    try {
      await (page === SUMMARY ? this.readSummary() : this.readPage(page));
      this.place.note(this.currentPage);
    } finally {
      if (pages === this.pages) {
        this.isReading.set(false);
        this.delivery.startSaving(this.answers);
      }
    }
  }

  private async readPage(page: number): Promise<void> {
    const { quiz, siteId, isSequential, pages } = this;
    const log = () => logAttemptPage(quiz, this.attempt().id, page, siteId);
    if (isSequential) {
      // Only then the site gives the page.
      await log();
    }
    const { attempt, questions, nextpage, unsent } = await pages.getPage(page);
    if (pages !== this.pages) {
      // Nobody waits for it any more.
      return;
    }
    if (attempt.state !== 'inprogress') {
      // Its time has ended meanwhile.
      await this.readSummary();
      return;
    }
    const shown = { ...attempt, currentpage: page };
    const answers = this.getAnswersOf(shown);
    await answers.showOn(questions, unsent);
    this.answers = answers;
    this.attempt.set(shown);
    const previous = isSequential || page === 0 ? undefined : page - 1;
    this.page.set({ questions, next: nextpage, previous });
    this.phase.set('answering');
    this.countdown.follow(attempt.endtime);
    if (!isSequential) {
      void log();
    }
  }

  private async readSummary(): Promise<void> {
    const { pages } = this;
    const { attempt, questions } = await pages.getSummary();
    if (pages !== this.pages) {
      return;
    }
    const { finishedOffline, currentpage } = this.attempt();
    this.attempt.set({ ...attempt, finishedOffline, currentpage });
    this.answers = this.getAnswersOf(this.attempt());
    this.summary.set(questions);
    this.phase.set('summary');
    this.countdown.follow(this.mayAnswer ? attempt.endtime : undefined);
    void logAttemptSummary(this.quiz, attempt.id, this.siteId);
  }

  private getAnswersOf(attempt: AddonModQuizAttemptRecord): AttemptAnswers {
    const { siteId, quiz, clock, isOffline, screen } = this;

    return new AttemptAnswers(
      siteId,
      quiz,
      attempt,
      clock,
      isOffline,
      () => screen.readAnswers(),
      screen.wasElsewhere,
    );
  }

  private async savePage(hasToBeSent = true): Promise<void> {
    const { answers, delivery, isOffline } = this;
    const send = () => answers!.send({ isFinal: true }, !hasToBeSent);
    if (isOffline) {
      await answers!.waitForFiles();
      answers!.notice();
      await answers!.keep();
    } else {
      await (hasToBeSent ? delivery.sendFirst(send) : delivery.send(send));
    }
    this.screen.noteSaved(!isOffline);
  }

  // How it ends.

  /** What is on the page goes to the site, which alone can tell what becomes of the attempt. */
  private async timeUp(): Promise<void> {
    this.isTimeUp = true;
    await this.waitForTask();
    // It may have been submitted at the last moment.
    await this.alone(async () => {
      this.answers!.notice();
      this.delivery.stopSaving();
      this.phase.set('waitingForSite');
      try {
        await this.endInTime();
      } catch (error) {
        await this.giveUp(error);
      }
    });
    this.isTimeUp = false;
  }

  private async endInTime(): Promise<void> {
    const result = await this.delivery.sendTimeUp(this.answers!, () => !this.isClosed);
    if (!result) {
      return;
    }
    if (AddonModQuiz.isAttemptCompleted(result.state)) {
      this.finish('timeUp', true);
      return;
    }
    // It can still be submitted, or there is more time than this device knew of.
    this.attempt.update((attempt) => ({ ...attempt, state: result.state }));
    this.forgetPages();
    await this.read(this.mayAnswer ? this.attempt().currentpage : SUMMARY);
  }

  private finish(how: AttemptEnd['how'], isSent: boolean): void {
    const { siteId, quiz } = this;
    const data = { quizId: quiz.id, attemptId: this.attempt().id, synced: isSent };
    this.stop({ how, isSent });
    CoreEvents.trigger(ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT, data, siteId);
    CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'quiz' }, siteId);
  }

  /** The site takes nothing more for this attempt. What it lacks stays on this device, to be read. */
  private async giveUp(error: unknown): Promise<void> {
    await CoreUtils.ignoreErrors(this.answers?.keepRest() ?? Promise.resolve());
    await CoreUtils.ignoreErrors(AddonModQuizSync.invalidate(String(this.quiz.id), this.siteId));
    const reason = CoreErrorHelper.getErrorMessageFromError(error);
    this.stop({ how: 'closed', isSent: false, reason });
  }

  private stop(end: AttemptEnd): void {
    this.countdown.stop();
    this.delivery.stopSaving();
    this.place.forget();
    this.end.set(end);
    this.phase.set('over');
  }

  /** The site doesn't want what was saved by itself. */
  private async meetRefusal(error: unknown): Promise<void> {
    if (codeOf(error) === CLOSED) {
      await this.giveUp(error);
      return;
    }
    if (codeOf(error) === TOO_LATE) {
      await this.alone(() => this.read(SUMMARY));
    }
  }

  /** The same once people have gone on without its answer. */
  private meetLateRefusal(error: unknown): void {
    if (!this.isClosed && this.phase() !== 'over') {
      void this.meetRefusal(error);
    }
  }

  // One thing at a time.

  /** Does nothing while something else is being done, however often people tap. */
  private async alone(task: () => Promise<void>): Promise<void> {
    if (this.running || this.isClosed || this.phase() === 'over') {
      return;
    }
    const running: Promise<void> = task().finally(() => {
      if (this.running === running) {
        this.running = undefined;
      }
    });
    this.running = running;
    try {
      await running;
    } catch (error) {
      if (this.isClosed) {
        // What waits on this device tells by itself what is wrong with it.
        return;
      }
      if (codeOf(error) !== CLOSED) {
        throw error;
      }
      await this.giveUp(error);
    }
  }

  private async waitForTask(): Promise<void> {
    while (this.running) {
      await CoreUtils.ignoreErrors(this.running);
    }
  }
}

const codeOf = (error: unknown) => (error as { errorcode?: string }).errorcode;
