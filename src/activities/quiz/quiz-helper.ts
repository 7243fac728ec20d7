import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreQuestionHelper } from '@/questions/question-helper';
import type { CoreQuestionRecord } from '@/questions/question-record';
import { CoreCourse } from '@/services/course/course';
import { CoreSitePluginsState } from '@/services/delegates/site-plugins';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreCanceledError } from '@/services/errors/errors';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { CoreUtils } from '@/services/util/utils';
import { AddonModQuizAccessRuleDelegate } from './access-rules/access-rule-delegate';
import { getUnsentAttempt } from './attempt-work';
import type { AddonModQuizAnswers, AddonModQuizAttempt } from './quiz.contract';
import {
  ADDON_MOD_QUIZ_PAGE_NAME,
  AddonModQuiz,
  type AddonModQuizAttemptRecord,
  type AddonModQuizRecord,
} from './quiz-service';

/** What the screens of quizzes share. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizHelperProvider {
  /**
   * The attempt to take: the one that is open, else a new one, for which people may have to say something first. What they
   * say stays in memory until the site has it.
   */
  async getAndCheckPreflightData(
    quiz: AddonModQuizRecord,
    siteId: string,
    title = 'addon.mod_quiz.startattempt',
  ): Promise<AddonModQuizAttemptRecord> {
    const open = AddonModQuiz.getOpenAttempt(quiz);
    if (open) {
      return open;
    }
    const rules = quiz.activerulenames;
    await CoreSitePluginsState.whenStarted();
    await AddonModQuizAccessRuleDelegate.ready();
    const checks = await Promise.all(
      rules.map((rule) =>
        AddonModQuizAccessRuleDelegate.isPreflightCheckRequiredForRule(rule, quiz),
      ),
    );

    let hasToAsk = checks.includes(true);
    let answers: AddonModQuizAnswers = {};
    for (;;) {
      answers = hasToAsk ? await this.askPreflight(quiz, answers, siteId, title) : {};
      try {
        return await this.startAttempt(quiz, answers, siteId);
      } catch (error) {
        // Whoever has typed something gets it back, to correct it or to try again.
        hasToAsk =
          (error as { errorcode?: string }).errorcode === 'passworderror' ||
          Object.values(answers).some(Boolean);
        const alert = hasToAsk && (await CoreDomUtils.showErrorModal(error));
        if (!alert) {
          throw error;
        }
        await alert.onDidDismiss();
      }
    }
  }

  /** Marks the attempts that were submitted on this device. */
  async loadOfflineState(
    attempts: AddonModQuizAttemptRecord[],
    siteId: string,
  ): Promise<AddonModQuizAttemptRecord[]> {
    return Promise.all(
      attempts.map(async (attempt) => {
        const unsent = await getUnsentAttempt(siteId, attempt.id);
        // It may have been submitted elsewhere as well.
        const finishedOffline =
          !AddonModQuiz.isAttemptCompleted(attempt.state) && !!unsent?.data.finish;

        return { ...attempt, finishedOffline, isRefused: finishedOffline && !!unsent?.problem };
      }),
    );
  }

  /** What a question was worth, with the markup that the site gives it. */
  getQuestionMark(question: CoreQuestionRecord): string {
    return CoreQuestionHelper.getElement(question).querySelector('.question-mark')?.innerHTML ?? '';
  }

  /** Opens the review of an attempt that a link or a notification is about. */
  async handleReviewLink(
    attemptId: number,
    page: number | undefined,
    quizId: number,
    siteId?: string,
  ): Promise<void> {
    try {
      const { id } = await CoreCourse.getModuleBasicInfoByInstance(quizId, 'quiz', {
        siteId,
        readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
      });
      await this.openReview(attemptId, page, id, siteId);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorgetquiz', true);
    }
  }

  /** The same where the quiz's module is known. */
  async openReview(
    attemptId: number,
    page: number | undefined,
    cmId: number,
    siteId?: string,
  ): Promise<void> {
    try {
      const { course } = await CoreCourse.getModuleBasicInfo(cmId, {
        siteId,
        readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
      });
      const path = `${ADDON_MOD_QUIZ_PAGE_NAME}/${course}/${cmId}/review/${attemptId}`;
      await CoreNavigator.navigateToSitePath(path, { params: page ? { page } : {}, siteId });
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorgetquiz', true);
    }
  }

  private async askPreflight(
    quiz: AddonModQuizRecord,
    typed: AddonModQuizAnswers,
    siteId: string,
    title: string,
  ): Promise<AddonModQuizAnswers> {
    const { AddonModQuizPreflightModalComponent: component } =
      await import('./access-rules/preflight-modal');
    const answers = await CoreModals.openModal<AddonModQuizAnswers>({
      component,
      componentProps: { title, quiz, siteId, rules: quiz.activerulenames, answers: typed },
    });
    if (!answers) {
      throw new CoreCanceledError();
    }

    return answers;
  }

  /** Starting again after a lost answer goes on with the attempt that the site has begun. */
  private async startAttempt(
    quiz: AddonModQuizRecord,
    preflightdata: AddonModQuizAnswers,
    siteId: string,
  ): Promise<AddonModQuizAttemptRecord> {
    // The site's questions are answered here and not in the data, which may be stored or logged.
    const start: CoreOfflineWork<{ quizid: number }, AddonModQuizAttempt> = {
      name: 'mod_quiz_start',
      send: ({ data, write }) => write('mod_quiz_start_attempt', { ...data, preflightdata }),
      // From now on, the attempt can be found without a connection, too.
      updateAnswers: ({ site, answer }) =>
        site.updateAnswers('mod_quiz_get_quiz', { cmid: quiz.coursemodule }, (stored) =>
          stored.attempts.some(({ id }) => id === answer.id)
            ? stored
            : { ...stored, attempts: [...stored.attempts, answer] },
        ),
    };
    const result = await CoreOfflineSend.run(start, {
      siteId,
      id: `${quiz.id} ${AddonModQuiz.getNextNumber(quiz)}`,
      data: { quizid: quiz.id },
      canStore: false,
    });
    await AddonModQuiz.invalidateContent(quiz.coursemodule, quiz.course, siteId);
    // From now on the attempt can be found without a connection too.
    const readingStrategy = CoreSitesReadingStrategy.SERVER_ONLY;
    await CoreUtils.ignoreErrors(
      AddonModQuiz.getQuiz(quiz.coursemodule, { siteId, readingStrategy }),
    );

    // It isn't stored, so it was sent.
    return (result as { answer: AddonModQuizAttempt }).answer;
  }
}

export const AddonModQuizHelper = makeSingleton(AddonModQuizHelperProvider);
