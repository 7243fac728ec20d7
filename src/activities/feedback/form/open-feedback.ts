import { computed, signal } from '@angular/core';

import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { strategyToGoOn } from '@/services/sync/patience';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { CoreUtils } from '@/services/util/utils';
import { readBegun } from '@/ui/item-editor/item-draft';
import type {
  AddonModFeedbackAccessInformation,
  AddonModFeedbackOutcome,
  AddonModFeedbackRecord,
  AddonModFeedbackUnfinished,
} from '../feedback.contract';
import { AddonModFeedbackHelper, type AddonModFeedbackFormItem } from '../feedback-helper';
import {
  type AddonModFeedbackAnswers,
  type AddonModFeedbackItem,
  type AddonModFeedbackStep,
  findPage,
  isAsked,
  isGiven,
  pagesOf,
  proceed,
} from '../feedback-rules.contract';
import { AddonModFeedback } from '../feedback-service';
import { AddonModFeedbackSync, completedResponses, FEEDBACK_PAGE } from '../feedback-sync';
import { readResponse } from '../response-state';

const SERVER_FIRST: CoreSitesReadingStrategy = CoreSitesReadingStrategy.SERVER_FIRST;
/** The person has finished the response on another device, without this page. */
const RESPONSE_OVER = 'responseover';

/** Names the place of a page, for the draft of its answers. */
export const draftPlace = (feedbackId: number, page: number) => `${feedbackId} ${page}`;

/** What somebody has filled in on a page. */
export interface GivenAnswers {
  given: AddonModFeedbackAnswers;
}

/** A page that somebody answers, or the whole form for those who only look at it. */
export interface ShownPage {
  /** Pages count from 0. */
  number: number;
  items: AddonModFeedbackItem[];
  /** Those of all pages, as they were when this one was opened. */
  answers: AddonModFeedbackAnswers;
  /** Whether the person comes back to what they have left out. */
  isIncomplete?: boolean;
  /** Whether the answers stand here only to be read: the site takes them no more. */
  isLeftOver?: boolean;
}

/** What has become of the response. */
export interface FeedbackEnd extends Partial<AddonModFeedbackOutcome> {
  /** Whether the site doesn't know of it yet. */
  isStored: boolean;
}

/**
 * A feedback while somebody answers it. The page shows its `phase`, and tells it what the person does. Which page follows
 * is decided on this device, whether there is a connection or not: so nothing changes when it comes and goes.
 */
export class OpenFeedback {
  readonly phase = signal<'starting' | 'page' | 'preview' | 'over'>('starting');
  readonly feedback = signal<AddonModFeedbackRecord | undefined>(undefined);
  readonly access = signal<AddonModFeedbackAccessInformation | undefined>(undefined);
  readonly page = signal<ShownPage | undefined>(undefined);
  readonly end = signal<FeedbackEnd | undefined>(undefined);

  readonly hasPrevPage = computed(() => {
    const page = this.page();

    return !!page && findPage(this.items, page.answers, page.number, -1) !== undefined;
  });

  private readonly tasks = new CoreTaskQueue();
  private items: AddonModFeedbackItem[] = [];
  private response!: AddonModFeedbackUnfinished;

  constructor(
    private readonly siteId: string,
    private readonly cmId: number,
  ) {}

  /** Goes on where the person was, or on the page that a link names. */
  async start({ page, preview = false }: { page?: number; preview?: boolean } = {}): Promise<void> {
    const { siteId } = this;
    const ask = (strategy: CoreSitesReadingStrategy) =>
      AddonModFeedback.getFeedback(this.cmId, { siteId, readingStrategy: strategy });
    const strategy = await strategyToGoOn(ask);
    const feedback = await ask(strategy);
    this.feedback.set(feedback);
    await AddonModFeedbackSync.syncFirst(feedback.id, siteId);
    const access = await this.readAccess(strategy);
    await this.readItems(strategy);
    if (preview || !access.cansubmit || access.isempty) {
      const answers = preview || !access.cancomplete ? {} : await this.readLeftOver();
      const answered = this.items.filter(({ id }) => isGiven(answers[id]));
      const isLeftOver = answered.length > 0;
      const items = isLeftOver ? answered : this.items;
      this.page.set({ number: 0, items, answers, isLeftOver });
      this.end.set(undefined);
      this.phase.set('preview');
      return;
    }

    this.response = await readResponse(feedback, this.items, {
      siteId,
      readingStrategy: strategy,
    });
    if (this.response.completed && !feedback.multiplesubmit) {
      this.endWith({ isStored: true });
      return;
    }
    if (this.response.completed) {
      this.response = { answers: {}, page: 0 };
    }
    // On the page that a link names, there may be nothing for this person.
    const hasLinked = pagesOf(this.items)[page ?? -1]?.some((item) =>
      isAsked(this.items, this.response.answers, item),
    );
    this.show(hasLinked ? page! : this.response.page);
  }

  /** Whether something follows the page, with what is answered on it. */
  hasNextPage({ number, answers }: ShownPage, given: AddonModFeedbackAnswers): boolean {
    return findPage(this.items, { ...answers, ...given }, number, 1) !== undefined;
  }

  /** What people are asked on the page, with what they have answered on it so far. */
  getAsked({ items, answers }: ShownPage, given: AddonModFeedbackAnswers): AddonModFeedbackItem[] {
    const all = { ...answers, ...given };

    return this.phase() === 'preview'
      ? items
      : items.filter((item) => isAsked(this.items, all, item));
  }

  /**
   * Leaves the page with its answers. Answers false when the person has to stay, since something is missing or wrong. The id
   * names the answers: the site takes them once, however often they are sent.
   */
  gotoPage(id: string, items: AddonModFeedbackFormItem[], goprevious: boolean): Promise<boolean> {
    const shown = this.page()!;

    return this.tasks.run(async () => {
      if (this.page() !== shown || this.phase() !== 'page') {
        // People tap twice.
        return true;
      }
      const answers = AddonModFeedbackHelper.getPageItemsResponses(
        // Going back proves nothing.
        goprevious ? items.filter(({ typ }) => typ !== 'captcha') : items,
      );
      const step = { page: shown.number, answers, goprevious };
      const foreseen = proceed(this.items, this.response, step);
      if (!foreseen.completed && foreseen.page === shown.number) {
        return false;
      }
      const text = AddonModFeedbackHelper.describeAnswers(items);
      const outcome = await this.send(id, step, !!foreseen.completed, text).catch((error) =>
        this.meetRefusal(error, shown),
      );
      this.response = { ...this.response, ...foreseen };
      if (outcome ? outcome.completed : foreseen.completed) {
        this.endWith({ ...outcome, isStored: !outcome });
        return true;
      }
      const jumpto = outcome?.jumpto ?? foreseen.page;
      if (foreseen.completed || jumpto !== foreseen.page) {
        // The questions have changed meanwhile.
        await this.readItems();
      }
      this.show(jumpto, !goprevious && jumpto <= shown.number);

      return true;
    });
  }

  /** For when something was sent, refused or given up: the site may have the whole response by now, or take none any more. */
  lookUp(): Promise<void> {
    return this.tasks.run(async () => {
      const phase = this.phase();
      if (phase !== 'page' && phase !== 'over') {
        return;
      }
      const unsent = await AddonModFeedbackSync.getUnsent(this.feedback()!.id, this.siteId);
      if (unsent.some(({ entry }) => entry.problem !== null)) {
        if (!(await this.readAccess()).cansubmit) {
          await this.start();
        }
      } else if (this.end()?.isStored) {
        await this.findEnd(!!unsent.length);
      }
    });
  }

  private async findEnd(isWaiting: boolean): Promise<void> {
    const outcome = completedResponses.get(this.response.responseid!);
    if (outcome) {
      this.end.set({ ...outcome, isStored: false });
    } else if (!isWaiting) {
      // It never arrived, or a question was added meanwhile.
      await this.start();
      this.end.set(undefined);
    }
  }

  /** Shows what has changed on the site, if that is the reason, and passes the error on. */
  private async meetRefusal(error: unknown, { number }: ShownPage): Promise<never> {
    if (CoreUtils.isWebServiceError(error)) {
      const access = await CoreUtils.ignoreErrors(this.readAccess());
      if (access && !access.cansubmit) {
        await CoreUtils.ignoreErrors(this.start());
      } else if ((error as { errorcode?: string }).errorcode === RESPONSE_OVER) {
        // What is on the page begins another response, should the person send it.
        this.response = { answers: {}, page: number };
      }
    }
    throw error;
  }

  /** What somebody has filled in who can't answer any more, also on pages that were never sent. */
  private async readLeftOver(): Promise<AddonModFeedbackAnswers> {
    const { siteId } = this;
    const feedback = this.feedback()!;
    const options = { siteId, readingStrategy: SERVER_FIRST };
    const reading = readResponse(feedback, this.items, options);
    const { answers } = await CoreUtils.ignoreErrors(reading, { answers: {}, page: 0 });
    const begun = await CoreUtils.ignoreErrors(readBegun<GivenAnswers>(FEEDBACK_PAGE, siteId));
    const drafts = pagesOf(this.items).map(
      (_, page) => begun?.get(draftPlace(feedback.id, page))?.given,
    );

    return Object.assign({ ...answers }, ...drafts);
  }

  /** Answers nothing when the page waits on this device. */
  private async send(
    id: string,
    step: AddonModFeedbackStep,
    isLast: boolean,
    text: string,
  ): Promise<AddonModFeedbackOutcome | undefined> {
    const { siteId, cmId } = this;
    const { id: feedbackId } = this.feedback()!;
    const responseId = (this.response.responseid ??= crypto.randomUUID());
    // Nobody can prove later that they are no program.
    const canStore = !this.page()!.items.some(
      (item) => item.typ === 'captcha' && item.id in step.answers,
    );
    const result = await AddonModFeedbackSync.send(FEEDBACK_PAGE, {
      ...{ id, siteId, instance: feedbackId, canStore },
      data: { feedbackId, cmId, responseId, step, isLast, text },
    });

    return result.state === 'sent' ? result.answer : undefined;
  }

  private show(number: number, isIncomplete = false): void {
    const pages = pagesOf(this.items);
    const page = Math.min(Math.max(number, 0), pages.length - 1);
    const { answers } = this.response;
    this.page.set({ number: page, items: pages[page], answers, isIncomplete });
    this.phase.set('page');
  }

  private endWith(end: FeedbackEnd): void {
    this.end.set(end);
    this.page.set(undefined);
    this.phase.set('over');
    void CoreUtils.ignoreErrors(this.readAccess());
  }

  private async readItems(readingStrategy = SERVER_FIRST): Promise<void> {
    const options = { siteId: this.siteId, readingStrategy };
    this.items = await AddonModFeedback.getItems(this.feedback()!, options);
  }

  private async readAccess(
    readingStrategy = SERVER_FIRST,
  ): Promise<AddonModFeedbackAccessInformation> {
    const options = { siteId: this.siteId, readingStrategy };
    const feedback = this.feedback()!;
    const access = await AddonModFeedback.getFeedbackAccessInformation(feedback, options);
    this.access.set(access);

    return access;
  }
}
