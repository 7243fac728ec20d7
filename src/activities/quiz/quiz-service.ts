import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreQuestionRecord } from '@/questions/question-record';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import { CoreQuestionDelegate } from '@/services/delegates/questions/question-delegate';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import type { SiteAnswerOf } from '@/services/sites/protocol.contract';
import type {
  AddonModQuizAttempt,
  AddonModQuizAttemptPage,
  AddonModQuizSiteRecord,
} from './quiz.contract';

/** The path of quizzes in a site: "mod_quiz/2/1100". */
export const ADDON_MOD_QUIZ_PAGE_NAME = 'mod_quiz';
/** The owner of the files, stored answers and unsent work of quizzes. */
export const ADDON_MOD_QUIZ_COMPONENT = 'mod_quiz';

/** Stands for all questions, or for the summary, where the number of a page is expected. */
export const ALL_PAGES = -1;

/** Closing soon is worth a countdown, next week isn't. */
const SHOW_TIME_BEFORE_CLOSING = 3600;

export type AddonModQuizRecord = AddonModQuizSiteRecord;

export interface AddonModQuizAttemptRecord extends AddonModQuizAttempt {
  /** Submitted on this device; the site doesn't know yet. */
  finishedOffline?: boolean;
  /** The site has refused what was submitted here. */
  isRefused?: boolean;
}

export interface AddonModQuizPage extends AddonModQuizAttemptPage {
  questions: CoreQuestionRecord[];
}

/** Quizzes: people answer questions, page by page, and submit them together. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizProvider extends CoreActivityProviderBase {
  readonly modName = 'quiz';

  // What the site tells.

  /** A quiz with its rules, and the person's attempts. */
  readonly getQuiz = this.reader('mod_quiz_get_quiz');

  /** A page of an attempt that isn't finished; `ALL_PAGES` for all questions. */
  getAttemptData(
    cmId: number,
    attemptid: number,
    page: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModQuizPage> {
    return this.readActivity(cmId, 'mod_quiz_get_attempt_data', { attemptid, page }, options);
  }

  getAttemptSummary(
    cmId: number,
    attemptid: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<SiteAnswerOf<'mod_quiz_get_attempt_summary'>> {
    return this.readActivity(cmId, 'mod_quiz_get_attempt_summary', { attemptid }, options);
  }

  /** All of a finished attempt. */
  getAttemptReview(
    cmId: number,
    attemptid: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<SiteAnswerOf<'mod_quiz_get_attempt_review'>> {
    const params = { attemptid, page: ALL_PAGES };

    return this.readActivity(cmId, 'mod_quiz_get_attempt_review', params, options);
  }

  // What follows from it.

  /** Whether people can't go back to pages that they have left. */
  isNavigationSequential({ navmethod }: AddonModQuizRecord): boolean {
    return navmethod === 'sequential';
  }

  /** Whether attempts stay on the device until they are submitted or synchronised. */
  isQuizOffline({ allowofflineattempts }: AddonModQuizRecord): boolean {
    return allowofflineattempts;
  }

  /** Whether an attempt was submitted or given up: then only a new one can be taken. */
  isAttemptCompleted(state?: string): boolean {
    return state === 'finished' || state === 'abandoned';
  }

  /** The attempt that the person is in the middle of. */
  getOpenAttempt({ attempts }: AddonModQuizRecord): AddonModQuizAttemptRecord | undefined {
    const last = attempts.at(-1);

    return last && !this.isAttemptCompleted(last.state) ? last : undefined;
  }

  /** The number of the attempt that the person takes now: the one that is open, else a new one. */
  getNextNumber({ attempts }: Pick<AddonModQuizRecord, 'attempts'>): number {
    const last = attempts.at(-1);

    return last ? last.attempt + Number(this.isAttemptCompleted(last.state)) : 1;
  }

  /** With how many seconds left people see how long they still have. */
  getCountdownStart({ activerulenames }: AddonModQuizRecord): number {
    return activerulenames.includes('timelimit') ? Infinity : SHOW_TIME_BEFORE_CLOSING;
  }

  /** Until when the site has to have an attempt that goes on without it, in seconds; nothing when that doesn't matter. */
  getDeadline(
    quiz: AddonModQuizRecord,
    { state, endtime, timecheckstate, finishedOffline }: AddonModQuizAttemptRecord,
  ): number | undefined {
    const isAway = !this.isAttemptCompleted(state) && (finishedOffline || this.isQuizOffline(quiz));

    return isAway ? (timecheckstate ?? endtime) : undefined;
  }

  /** Whether a question opens only after the one before it was answered. */
  isQuestionBlocked(question: { blockedbyprevious?: boolean }): boolean {
    return !!question.blockedbyprevious;
  }

  /** Those of some types of questions that the app doesn't know. Which questions "random" stands for, only an attempt tells. */
  findUnsupported(types: string[]): string[] {
    return [...new Set(types)].filter(
      (type) => type !== 'random' && !CoreQuestionDelegate.isQuestionSupported(type),
    );
  }

  isQuestionUnanswered({ stateclass }: Pick<CoreQuestionRecord, 'stateclass'>): boolean {
    return ['notyetanswered', 'notanswered', 'invalidanswer'].includes(stateclass);
  }
}

export const AddonModQuiz = makeSingleton(AddonModQuizProvider);
