import type { CoreQuestionRecord } from '@/questions/question-record';
import { CoreQuestionHelper } from '@/questions/question-helper';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { SiteClock } from '@/services/time/site-clock';
import { CoreUtils } from '@/services/util/utils';
import { getUnsentAttempt, type QuizAttemptData } from '../attempt-work';
import type { AddonModQuizAttempt } from '../quiz.contract';
import {
  AddonModQuiz,
  type AddonModQuizPage,
  type AddonModQuizRecord,
  ALL_PAGES,
} from '../quiz-service';

const { SERVER_ONLY, CACHE_FIRST } = CoreSitesReadingStrategy;

/**
 * The questions of an attempt. With `isOffline` all of them are read at the start, so that every page is there when the
 * connection is gone; else each comes fresh from the site.
 */
export class AttemptPages {
  private all?: AddonModQuizPage;

  constructor(
    private readonly siteId: string,
    private readonly quiz: AddonModQuizRecord,
    private readonly attemptId: number,
    private readonly clock: SiteClock,
    private readonly isOffline: boolean,
  ) {}

  async getPage(page: number): Promise<AddonModQuizPage> {
    if (!this.isOffline) {
      return this.read(page);
    }
    this.all ??= await this.readAll();
    const { attempt, questions, timenow } = this.all;
    const unsent = (await getUnsentAttempt(this.siteId, this.attemptId))?.data;
    const isLast = questions.every((question) => question.page <= page);

    return {
      attempt: { ...attempt },
      // Those who show a question change its record.
      questions: questions
        .filter((one) => one.page === page)
        .map((one) => withLocalState({ ...one }, unsent)),
      nextpage: isLast ? ALL_PAGES : page + 1,
      timenow,
    };
  }

  /** All questions and where they stand, for the summary and the list of questions. */
  async getSummary(): Promise<{ attempt: AddonModQuizAttempt; questions: CoreQuestionRecord[] }> {
    const { quiz, attemptId, siteId } = this;
    if (this.isOffline) {
      this.all ??= await this.readAll();
      const unsent = (await getUnsentAttempt(siteId, attemptId))?.data;
      const questions = this.all.questions.map((one) => withLocalState({ ...one }, unsent));
      questions.forEach((one) => CoreQuestionHelper.populateQuestionStateClass(one));
      return { attempt: this.all.attempt, questions };
    }
    const summary = await this.clock.listen(() =>
      AddonModQuiz.getAttemptSummary(quiz.coursemodule, attemptId, {
        siteId,
        readingStrategy: SERVER_ONLY,
      }),
    );
    const questions: CoreQuestionRecord[] = summary.questions;
    questions.forEach((one) => CoreQuestionHelper.populateQuestionStateClass(one));

    return { attempt: summary.attempt, questions };
  }

  private async read(page: number, readingStrategy = SERVER_ONLY): Promise<AddonModQuizPage> {
    const { quiz, attemptId, siteId } = this;
    const read = () =>
      AddonModQuiz.getAttemptData(quiz.coursemodule, attemptId, page, { siteId, readingStrategy });

    return readingStrategy === SERVER_ONLY ? this.clock.listen(read) : read();
  }

  private async readAll(): Promise<AddonModQuizPage> {
    try {
      return await this.read(ALL_PAGES);
    } catch (error) {
      // An attempt that was submitted elsewhere isn't gone on with.
      if (CoreUtils.isWebServiceError(error)) {
        throw error;
      }
      return this.read(ALL_PAGES, CACHE_FIRST);
    }
  }
}

/** What the site will say to an answer that it doesn't have yet. */
function withLocalState(
  question: CoreQuestionRecord,
  unsent: QuizAttemptData | undefined,
): CoreQuestionRecord {
  const answer = unsent?.answers.find(({ slot }) => slot === question.slot);
  if (!answer) {
    return question;
  }
  const isAnswered = CoreQuestionHelper.isAnswered(question, answer.fields);
  const isComplete = isAnswered || !!answer.files;

  return {
    ...question,
    stateclass: isComplete ? 'answersaved' : 'notyetanswered',
    status: Translate.instant(isComplete ? 'addon.mod_quiz.answerkept' : 'addon.mod_quiz.noanswer'),
  };
}
