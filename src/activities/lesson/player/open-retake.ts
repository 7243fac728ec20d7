import { computed, signal } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { Countdown } from '@/services/time/countdown';
import { SiteClock } from '@/services/time/site-clock';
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
} from '../lesson-rules.contract';
import { AddonModLesson } from '../lesson-service';
import { AddonModLessonSync, endId, LESSON_END, LESSON_STEP } from '../lesson-sync';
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

/**
 * A retake while somebody plays it. The page shows its `phase`, and tells it what the person does.
 *
 * Lessons for offline use are played by the rules on this device, whether there is a connection or not: so nothing changes
 * when it comes and goes. All others ask the site for each page.
 */
export class OpenRetake {
  /** `left` means that the lesson itself leads out. */
  readonly phase = signal<'starting' | 'page' | 'feedback' | 'over' | 'left'>('starting');
  readonly lesson = signal<AddonModLessonLessonData | undefined>(undefined);
  readonly page = signal<ShownPage | undefined>(undefined);
  readonly outcome = signal<AddonModLessonOutcome | undefined>(undefined);
  readonly end = signal<RetakeEnd | undefined>(undefined);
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
    /** The time was up, and that couldn't even be kept here. */
    private readonly onFailure: (error: unknown) => void = () => {},
  ) {}

  /** Goes on where the person was, or begins. `fromStart`: they rather see the first page. */
  async start({ fromStart = false }: { fromStart?: boolean } = {}): Promise<void> {
    const former = await this.readLesson();
    const lesson = this.lesson()!;
    if (!former.end) {
      this.requirePlayable(lesson);
    }
    const state = await readRetake(lesson, this.siteId);
    if (AddonModLesson.isLessonOffline(lesson)) {
      const options = { siteId: this.siteId, readingStrategy };
      this.rules = await AddonModLesson.getPagesPossibleJumps(lesson, options);
    }
    this.number = state.number;
    this.steps = state.steps;
    this.starttime = state.starttime ?? this.clock.now;
    if (former.end) {
      const end = await this.findEnd(former);
      if (end) {
        this.finishWith(end);
        return;
      }
    }

    this.requirePlayable(lesson);
    if (!this.rules) {
      await this.launch(lesson);
    }
    const { open, firstpageid } = lesson.access;
    const place = this.rules ? whereToGoOn(this.rules, this.steps) : open?.pageid;
    await this.goTo(fromStart || place === undefined ? firstpageid : place);
  }

  /** Looks at the last finished retake. */
  async startReview(retake: number): Promise<void> {
    await this.readLesson();
    const lesson = this.lesson()!;
    this.requirePlayable(lesson, true);
    if (retake !== lesson.access.attemptscount - 1) {
      throw new CoreError(Translate.instant('addon.mod_lesson.errorreviewretakenotlast'));
    }
    this.number = retake;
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

  /** Leaves the page with an answer or a button. Answers false when nothing was given. */
  answer(given: AddonModLessonGiven): Promise<boolean> {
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
        : await this.send(shown, given);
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

  /** For when something was sent: the site may know of the end by now. */
  async lookUpEnd(): Promise<void> {
    const end = this.end()?.isStored && (await this.findSentEnd(this.retake));
    if (end) {
      this.finishWith(end);
    }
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

  private async send(shown: ShownPage, given: AddonModLessonGiven): Promise<AddonModLessonOutcome> {
    const { rules, siteId, retake, underWay } = this;
    const { id: pageid, title } = shown.page;
    const isSame =
      underWay?.step.pageid === pageid &&
      JSON.stringify(underWay.step.given) === JSON.stringify(given);
    const time = Math.floor(this.clock.now);
    const step = isSame ? underWay.step : { id: crypto.randomUUID(), pageid, given, time };
    // Under the same id, it is found out first what became of the former answer.
    const id = underWay?.id ?? step.id;
    this.underWay = { id, step };
    const result = await AddonModLessonSync.send(LESSON_STEP, {
      ...{ id, siteId, instance: retake.lessonId },
      data: { ...retake, title, text: AddonModLessonHelper.describeAnswer(shown, given), step },
      canStore: !!rules,
    });
    this.underWay = undefined;
    const foreseen = rules && judge(rules, this.steps, step);
    this.steps.push(step);

    return result.state === 'sent' ? result.answer : foreseen!;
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
    const ending = await AddonModLessonSync.send(LESSON_END, {
      ...{ id: endId(retake), siteId, instance: lesson.id },
      data: { ...retake, outoftime, time },
    });
    this.finishWith(
      ending.state === 'sent'
        ? { result: ending.answer, isStored: false }
        : { result: this.foresee({ time, outoftime }), isStored: true },
    );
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

  /** What came of a retake that was finished here before the lesson was opened again. */
  private async findEnd({ number: retake, end }: RetakeState): Promise<RetakeEnd | undefined> {
    const ids = { lessonId: this.lesson()!.id, retake };
    const isWaiting = !!(await CoreOfflineSend.getEntry(LESSON_END, this.siteId, endId(ids)));

    return isWaiting ? { result: this.foresee(end!), isStored: true } : this.findSentEnd(ids);
  }

  private async findSentEnd(ids: Parameters<typeof endId>[0]): Promise<RetakeEnd | undefined> {
    const sent = await CoreOfflineSend.getOutcome(LESSON_END, this.siteId, endId(ids));

    return sent && { result: sent.answer, isStored: false };
  }

  /** Reads the lesson, once what waits from the last time was sent. Answers how the retake stood before. */
  private async readLesson(): Promise<RetakeState> {
    const { siteId, cmId } = this;
    this.clock = await SiteClock.of(siteId);
    const read = () => AddonModLesson.getLesson(cmId, { siteId, readingStrategy });
    let lesson = await read();
    const former = await readRetake(lesson, siteId);
    if ((await AddonModLessonSync.getUnsent(lesson.id, siteId)).length && CoreNetwork.isOnline()) {
      await CoreUtils.ignoreErrors(AddonModLessonSync.syncActivity(lesson.id, siteId, true));
      lesson = await read();
    }
    this.lesson.set(lesson);

    return former;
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
      this.onFailure(error);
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
