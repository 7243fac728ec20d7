import { computed, signal } from '@angular/core';

import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { strategyToGoOn } from '@/services/sync/patience';
import { Countdown } from '@/services/time/countdown';
import { SiteClock } from '@/services/time/site-clock';
import { nextMoment } from '@/services/util/moments';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { CoreUtils } from '@/services/util/utils';
import type { AddonModLessonLessonData } from '../lesson.contract';
import { AddonModLessonHelper } from '../lesson-helper';
import {
  type AddonModLessonGiven,
  type AddonModLessonOutcome,
  type AddonModLessonPageData,
  type AddonModLessonResult,
  type AddonModLessonRules,
  type AddonModLessonShownPage,
  type AddonModLessonStep,
  END_OF_LESSON,
  isGiven,
  judge,
  OUT_OF_LESSON,
  resultOf,
  showPage,
  whereToGoOn,
  withSteps,
} from '../lesson-rules.contract';
import { AddonModLesson } from '../lesson-service';
import {
  AddonModLessonSync,
  endId,
  LESSON_END,
  LESSON_STEP,
  type LessonRetake,
} from '../lesson-sync';
import { readRetake, type RetakeState } from '../retake-state';

const readingStrategy = CoreSitesReadingStrategy.SERVER_FIRST;

/** A page that is there. */
export type ShownPage = AddonModLessonPageData & { page: AddonModLessonShownPage };

/** What somebody has reached. */
export interface RetakeEnd {
  /** Absent where only the site can tell. */
  result?: AddonModLessonResult;
  /** Whether the site doesn't know of it yet. */
  isStored: boolean;
}

/** What a retake needs of the screen that shows it. */
export interface RetakeScreen {
  /** Resolves when people look at it: nobody's clock starts while they are elsewhere. */
  untilInSight(): Promise<void>;
  /** The time was up, and that couldn't even be kept here. */
  onFailure(error: unknown): void;
}

/** How to begin. */
export interface RetakeStart {
  /** The retake that somebody has chosen to play. Without it, only one that is there already is shown. */
  number?: number;
  /** Whether they rather see the first page than the one where they were. */
  fromStart?: boolean;
}

/**
 * A retake while somebody plays it. The page shows its `phase`, and tells it what the person does.
 *
 * Lessons for offline use are played by the rules on this device, whether there is a connection or not: so nothing changes
 * when it comes and goes. All others ask the site for each page.
 */
export class OpenRetake {
  /** `refused` means that the site takes no more of it, and `left` that the lesson itself leads out. */
  readonly phase = signal<'starting' | 'page' | 'feedback' | 'over' | 'refused' | 'left'>(
    'starting',
  );
  readonly lesson = signal<AddonModLessonLessonData | undefined>(undefined);
  readonly page = signal<ShownPage | undefined>(undefined);
  readonly outcome = signal<AddonModLessonOutcome | undefined>(undefined);
  readonly end = signal<RetakeEnd | undefined>(undefined);
  /** Why the site takes no more, unless what waits on this device tells it. */
  readonly refusal = signal('');
  /** What the site says at the start. */
  readonly messages = signal<string[]>([]);
  /** Whether somebody looks at what they did in a finished retake. */
  readonly isReview = signal(false);
  /** Until when the retake lasts, for `core-timer`. */
  readonly endTime = computed(() => this.countdown()?.endTime());
  /** Retakes count from 0. */
  number = 0;

  private readonly countdown = signal<Countdown | undefined>(undefined);
  private readonly tasks = new CoreTaskQueue();
  private clock!: SiteClock;
  private starttime = 0;
  private steps: AddonModLessonStep[] = [];
  /** Only where the lesson is played on this device. */
  private rules?: AddonModLessonRules;
  /** An answer of which nobody knows whether it has arrived. */
  private underWay?: { id: string; step: AddonModLessonStep };

  constructor(
    private readonly siteId: string,
    private readonly cmId: number,
    private readonly screen?: RetakeScreen,
  ) {}

  /** Goes on where the person was, or begins. What was finished shows what came of it. */
  start(start: RetakeStart = {}): Promise<void> {
    return this.tasks.run(() => this.open(start));
  }

  /** Looks at the last finished retake. */
  async startReview(retake: number): Promise<void> {
    const lesson = await this.readLesson(retake);
    this.requirePlayable(lesson, true);
    if (retake !== lesson.access.attemptscount - 1) {
      throw new CoreError(Translate.instant('addon.mod_lesson.errorreviewretakenotlast'));
    }
    await this.review();
  }

  /** The same once it is over. */
  async review(): Promise<void> {
    this.isReview.set(true);
    try {
      await this.goTo(this.lesson()!.access.firstpageid);
    } catch (error) {
      this.isReview.set(false);
      throw error;
    }
  }

  /**
   * Leaves the page with an answer or a button. Answers false when nothing was given. Under its id, an answer arrives once
   * however often it is sent.
   */
  answer(given: AddonModLessonGiven, id: string = crypto.randomUUID()): Promise<boolean> {
    const shown = this.page()!;
    const { page } = shown;

    return this.tasks.run(async () => {
      if (this.phase() !== 'page' || this.page() !== shown) {
        // People tap twice.
        return true;
      }
      if (!isGiven(page.type, given)) {
        return false;
      }
      const outcome = this.isReview()
        ? await AddonModLesson.reviewPage(this.lesson()!, page.id, given, this.siteId)
        : await this.send(id, shown, given);
      if (!outcome) {
        return true;
      }
      this.outcome.set(outcome);
      this.phase.set('feedback');
      if (outcome.inmediatejump || outcome.nodefaultresponse) {
        await this.show(outcome.newpageid);
      }

      return true;
    });
  }

  /** Shows a page. The end of the lesson finishes the retake. */
  goTo(pageid: number): Promise<void> {
    return this.tasks.run(() => this.show(pageid));
  }

  /**
   * For when something of the lesson was sent, refused or given up. Whoever is writing an answer finishes it first: it is kept
   * with the others then.
   */
  lookUp(isWriting = false): Promise<void> {
    return this.tasks.run(async () => {
      const phase = this.phase();
      if (phase === 'starting' || phase === 'left' || this.isReview()) {
        return;
      }
      const state = await this.readState();
      if (state.isRefused) {
        if (phase !== 'page' || !isWriting) {
          this.stop();
        }
      } else if (phase === 'refused') {
        // Nothing on this device changes a reason of its own, and asking again would go round in circles.
        await (this.refusal() ? undefined : this.goOn());
      } else if (this.end()?.isStored) {
        await this.findEnd(state);
      }
    });
  }

  /** For when the same was open in another tab: whoever has gone on there does so here, from where they were. */
  catchUp(): Promise<void> {
    return this.tasks.run(async () => {
      if (!['page', 'feedback'].includes(this.phase()) || this.isReview()) {
        return;
      }
      const known = this.steps;
      const { access } = await this.readLesson(this.number);
      const { steps, end, isRefused } = await this.readState();
      const isSame =
        steps.length === known.length && steps.every(({ id }, index) => id === known[index].id);
      if (!isSame || end || isRefused || access.attemptscount > this.number) {
        await this.goOn();
      }
    });
  }

  /** For when nobody plays any more. */
  close(): void {
    this.countdown()?.stop();
  }

  private async show(pageid: number): Promise<void> {
    if (pageid === OUT_OF_LESSON) {
      this.phase.set('left');
      return;
    }
    const data = pageid === END_OF_LESSON ? undefined : await this.readPage(pageid);
    if (this.phase() !== 'starting') {
      this.messages.set([]);
    }
    if (data?.page) {
      this.page.set({ ...data, page: data.page });
      this.outcome.set(undefined);
      this.phase.set('page');
    } else {
      await this.finish();
    }
  }

  private async readPage(pageid: number): Promise<AddonModLessonPageData> {
    const isReview = this.isReview();

    return this.rules && !isReview
      ? showPage(this.rules, this.steps, pageid)
      : AddonModLesson.getPageData(this.lesson()!, pageid, isReview, this.siteId);
  }

  /** Answers nothing when the retake has stopped. */
  private async send(
    newId: string,
    shown: ShownPage,
    given: AddonModLessonGiven,
  ): Promise<AddonModLessonOutcome | undefined> {
    const { rules, siteId, retake, underWay } = this;
    const isSame =
      underWay?.step.pageid === shown.page.id &&
      JSON.stringify(underWay.step.given) === JSON.stringify(given);
    const { id: pageid, title } = shown.page;
    const time = Math.floor(this.clock.now);
    const step = isSame ? underWay.step : { id: crypto.randomUUID(), pageid, given, time };
    // Under the same id, it is found out first what became of the former answer.
    const id = underWay?.id ?? newId;
    this.underWay = { id, step };
    const work = {
      ...{ id, siteId, instance: retake.lessonId },
      data: { ...retake, title, text: AddonModLessonHelper.describeAnswer(shown, given), step },
    };
    const result = await this.unlessOver(
      () => AddonModLessonSync.send(LESSON_STEP, { ...work, canStore: !!rules }),
      async () => {
        // Nobody can answer here any more: people find it among what the site has refused.
        await AddonModLessonSync.send(LESSON_STEP, { ...work, canSend: false });
        await CoreUtils.ignoreErrors(AddonModLessonSync.syncActivity(work.instance, siteId));
      },
    );
    this.underWay = undefined;
    if (!result) {
      return undefined;
    }
    if (result.state === 'stored' && (await this.readState()).isRefused) {
      this.stop();
      return undefined;
    }
    const foreseen = rules && judge(rules, this.steps, step);
    this.steps = withSteps(this.steps, [step]);

    return result.state === 'sent' ? result.answer : foreseen!;
  }

  /** Does something in the retake. When the site refuses it since the retake is over, that stops here, and nothing is answered. */
  private async unlessOver<Result>(
    task: () => Promise<Result>,
    keep = async () => {},
  ): Promise<Result | undefined> {
    try {
      return await task();
    } catch (error) {
      if (!CoreUtils.isWebServiceError(error) || (await this.isPlayable())) {
        throw error;
      }
      await keep();
      const { isRefused } = await this.readState();
      this.stop(isRefused ? '' : CoreErrorHelper.getErrorMessageFromError(error));
      return undefined;
    }
  }

  /** Whether the site goes on with this retake, as far as can be known. */
  private async isPlayable(): Promise<boolean> {
    const { siteId, cmId } = this;
    const reading = AddonModLesson.getLesson(cmId, { siteId, readingStrategy });
    const lesson = await CoreUtils.ignoreErrors(reading, this.lesson()!);
    const { access } = lesson;

    return access.attemptscount === this.number && !AddonModLesson.getPreventAccessReason(access);
  }

  /** What was refused is sent now, or given up; or somebody has played further elsewhere. */
  private async goOn(): Promise<void> {
    try {
      await this.open({ number: this.number });
    } catch (error) {
      const reason = CoreErrorHelper.getErrorMessageFromError(error);
      this.stop(reason || Translate.instant('core.course.errorgetmodule'));
    }
  }

  private stop(reason = ''): void {
    this.close();
    this.end.set(undefined);
    this.refusal.set(reason);
    this.phase.set('refused');
  }

  private async finish(outoftime = false): Promise<void> {
    const { siteId, retake, number } = this;
    const lesson = this.lesson()!;
    if (this.isReview()) {
      const result = await AddonModLesson.getResult(lesson, number, siteId);
      this.finishWith({ result, isStored: false });
      return;
    }
    const time = Math.floor(this.clock.now);
    const ending = await this.unlessOver(() =>
      AddonModLessonSync.send(LESSON_END, {
        ...{ id: endId(retake), siteId, instance: lesson.id },
        data: { ...retake, outoftime, time },
      }),
    );
    if (ending) {
      this.finishWith(
        ending.state === 'sent'
          ? { result: ending.answer, isStored: false }
          : { result: this.foresee({ time, outoftime }), isStored: true },
      );
    }
  }

  private finishWith(end: RetakeEnd): void {
    this.close();
    if (!end.isStored) {
      // Whoever sees what came of it needn't be told again.
      const { id } = this.lesson()!;
      const forgetting = AddonModLessonSync.deleteRetakeFinishedInSync(id, this.siteId);
      void CoreUtils.ignoreErrors(forgetting);
    }
    this.isReview.set(false);
    this.end.set(end);
    this.phase.set('over');
  }

  /** What the person will have reached, once the site knows what waits on this device. */
  private foresee({ time: endtime, outoftime }: NonNullable<RetakeState['end']>) {
    const { rules, steps, starttime } = this;

    return rules && resultOf(rules, steps, { starttime, endtime, outoftime });
  }

  /** Shows where the retake stands: refused, finished or on one of its pages. */
  private async open({ number, fromStart }: RetakeStart): Promise<void> {
    const { siteId } = this;
    const lesson = await this.readLesson(number);
    const { attemptscount, open, firstpageid } = lesson.access;
    const state = await this.readState();
    if (state.isRefused) {
      this.stop();
      return;
    }
    const isFinished = !!state.end || this.number < attemptscount;
    if (!isFinished) {
      this.requirePlayable(lesson);
    }
    this.rules = AddonModLesson.isLessonOffline(lesson)
      ? await AddonModLesson.getPagesPossibleJumps(lesson, { siteId, readingStrategy })
      : undefined;
    this.steps = state.steps;
    this.starttime = state.starttime ?? this.clock.now;
    if (isFinished) {
      await this.findEnd(state);
      return;
    }
    if (!this.rules) {
      if (number === undefined && !open) {
        // Nobody has begun one: an address can't.
        this.phase.set('left');
        return;
      }
      if (this.phase() === 'starting') {
        await this.screen?.untilInSight();
      }
      await this.launch(lesson);
    }
    const place = this.rules ? whereToGoOn(this.rules, this.steps) : open?.pageid;
    await this.show(fromStart || place === undefined ? firstpageid : place);
  }

  /** Shows what came of a retake that was finished. */
  private async findEnd({ end }: RetakeState): Promise<void> {
    const { siteId, retake, number } = this;
    if (end) {
      this.finishWith({ result: this.foresee(end), isStored: true });
      return;
    }
    const lesson = this.lesson()!;
    const sent = await CoreOfflineSend.getOutcome(LESSON_END, siteId, endId(retake));
    if (sent) {
      this.finishWith({ result: sent.answer, isStored: false });
    } else if (number < lesson.access.attemptscount) {
      const result = await AddonModLesson.getResult(lesson, number, siteId);
      this.finishWith({ result, isStored: false });
    }
  }

  private readState(): Promise<RetakeState> {
    return readRetake(this.lesson()!, this.siteId, this.number);
  }

  /** Reads the lesson, once what waits from the last time was sent, and finds out which retake to show. */
  private async readLesson(number?: number): Promise<AddonModLessonLessonData> {
    const { siteId, cmId } = this;
    this.clock = await SiteClock.of(siteId);
    let lesson = await this.askForLesson();
    const { attemptscount, open } = lesson.access;
    const unsent = await AddonModLessonSync.getUnsent(lesson.id, siteId);
    const isOpen =
      !!open || unsent.some(({ entry }) => (entry.data as LessonRetake).retake === attemptscount);
    this.number = number ?? (isOpen ? attemptscount : Math.max(0, attemptscount - 1));
    if (await AddonModLessonSync.syncFirst(lesson.id, siteId)) {
      lesson = await this.askForLesson();
    } else if (unsent.length) {
      // What has reached a slow site meanwhile is stored with the lesson, and waits here no more.
      const stored = { siteId, readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST };
      lesson = await AddonModLesson.getLesson(cmId, stored);
    }
    this.lesson.set(lesson);

    return lesson;
  }

  private async askForLesson(): Promise<AddonModLessonLessonData> {
    const { siteId, cmId } = this;
    const opened = nextMoment();
    const ask = (strategy: CoreSitesReadingStrategy) =>
      AddonModLesson.getLesson(cmId, { siteId, readingStrategy: strategy });
    const lesson = await ask(await strategyToGoOn(ask));

    // Where each page comes from the site, only the site knows which one is next.
    return AddonModLesson.isLessonOffline(lesson) ? lesson : ask({ askedSince: opened });
  }

  private requirePlayable({ access }: AddonModLessonLessonData, isReview = false): void {
    const reason = AddonModLesson.getPreventAccessReason(access, isReview);
    if (reason) {
      throw new CoreError(reason.message);
    }
  }

  /** Only the site can start a clock that counts. */
  private async launch(lesson: AddonModLessonLessonData): Promise<void> {
    const { siteId, clock } = this;
    const { starttime, messages } = await clock.listen(() =>
      AddonModLesson.launchRetake(lesson, siteId),
    );
    this.starttime = starttime;
    this.messages.set(messages.map(({ message }) => message));
    if (lesson.timelimit && !lesson.access.canmanage) {
      const countdown = new Countdown(clock, { onEnd: () => void this.timeUp() });
      countdown.follow(starttime + lesson.timelimit);
      this.countdown.set(countdown);
    }
  }

  private async timeUp(): Promise<void> {
    try {
      await this.tasks.run(() => (this.phase() === 'over' ? undefined : this.finish(true)));
    } catch (error) {
      this.screen?.onFailure(error);
    }
  }

  /** Which retake it is, for all that is sent. */
  private get retake() {
    return {
      lessonId: this.lesson()!.id,
      cmId: this.cmId,
      retake: this.number,
      starttime: Math.floor(this.starttime),
      isOffline: !!this.rules,
    };
  }
}
