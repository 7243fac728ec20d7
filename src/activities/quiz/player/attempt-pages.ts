import { CoreQuestionHelper } from '@/questions/question-helper';
import type { CoreQuestionRecord } from '@/questions/question-record';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { endsSoon } from '@/services/sync/patience';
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

/** What a page holds, and what this device knows beyond that. */
export interface PageOfAttempt extends AddonModQuizPage {
  unsent?: CoreOfflineEntry<QuizAttemptData>;
}

/**
 * The questions of an attempt. With `isOffline` all of them are read at the start, so that every page is there when the
 * connection is gone; else each comes fresh from the site.
 */
export class AttemptPages {
  /** Whether all questions are stored on this device as the site has them. Whatever is sent since renews them. */
  private areStored = false;

  constructor(
    private readonly siteId: string,
    private readonly quiz: AddonModQuizRecord,
    private readonly attemptId: number,
    private readonly clock: SiteClock,
    private readonly isOffline: boolean,
    /** Hears what a slow site says against the attempt, once people have gone on with what is stored. */
    private readonly onRefused: (error: unknown) => void,
  ) {}

  async getPage(page: number): Promise<PageOfAttempt> {
    // First: an answer that is sent meanwhile is among the questions before it leaves this device.
    const unsent = await getUnsentAttempt(this.siteId, this.attemptId);
    const read = await (this.isOffline ? this.readOffline(page, unsent?.data) : this.read(page));
    const questions = read.questions.map((question) =>
      // It can't be answered yet, so it only informs.
      AddonModQuiz.isQuestionBlocked(question) ? { ...question, type: 'description' } : question,
    );

    return { ...read, questions, unsent };
  }

  /** All questions and where they stand, for the summary and the list of questions; with those on the page that is shown. */
  async getSummary(
    onPage: CoreQuestionRecord[] = [],
  ): Promise<{ attempt: AddonModQuizAttempt; questions: CoreQuestionRecord[] }> {
    const unsent = await getUnsentAttempt(this.siteId, this.attemptId);
    const { attempt, questions } = await (this.isOffline ? this.readAll() : this.readSummary());
    const shown = questions.map((one) => {
      // A summary of the site has no markup.
      const question = this.isOffline ? one : onPage.find(({ slot }) => slot === one.slot);
      return { ...one, ...(question && localStateOf(question, unsent?.data)) };
    });
    shown.forEach((one) => CoreQuestionHelper.populateQuestionStateClass(one));

    return { attempt, questions: shown };
  }

  private readSummary() {
    const { quiz, attemptId, siteId } = this;
    const options = { siteId, readingStrategy: SERVER_ONLY };

    return this.clock.listen(() =>
      AddonModQuiz.getAttemptSummary(quiz.coursemodule, attemptId, options),
    );
  }

  private read(
    page: number,
    readingStrategy: CoreSitesReadingStrategy = SERVER_ONLY,
  ): Promise<AddonModQuizPage> {
    const { quiz, attemptId, siteId } = this;
    const ask = () =>
      AddonModQuiz.getAttemptData(quiz.coursemodule, attemptId, page, { siteId, readingStrategy });

    return readingStrategy === SERVER_ONLY ? this.clock.listen(ask) : ask();
  }

  private async readOffline(
    page: number,
    unsent: QuizAttemptData | undefined,
  ): Promise<AddonModQuizPage> {
    const all = await this.readAll();
    const questions = all.questions.filter((question) => question.page === page);
    const isLast = all.questions.every((question) => question.page <= page);

    return {
      ...all,
      questions: questions.map((question) => ({ ...question, ...localStateOf(question, unsent) })),
      nextpage: isLast ? ALL_PAGES : page + 1,
    };
  }

  private async readAll(): Promise<AddonModQuizPage> {
    const reading = this.areStored ? undefined : this.read(ALL_PAGES);
    this.areStored = true;
    if (reading && (await endsSoon(reading))) {
      try {
        return await reading;
      } catch (error) {
        // An attempt that was submitted elsewhere isn't gone on with.
        if (CoreUtils.isWebServiceError(error)) {
          this.areStored = false;
          throw error;
        }
      }
    }
    const stored = await this.read(ALL_PAGES, CACHE_FIRST);
    reading?.catch(this.onRefused);

    return stored;
  }
}

/** What the site will say to an answer that it doesn't have yet; nothing when there is none. */
function localStateOf(
  question: CoreQuestionRecord,
  unsent: QuizAttemptData | undefined,
): Pick<CoreQuestionRecord, 'stateclass' | 'status'> | undefined {
  const answer = unsent?.answers.find(({ slot }) => slot === question.slot);
  if (!answer) {
    return undefined;
  }
  const { fields, files = 0 } = answer;
  const [stateclass, text] =
    !files && !CoreQuestionHelper.isAnswered(question, fields)
      ? ['notyetanswered', 'noanswer']
      : CoreQuestionHelper.lacksFiles(question, files)
        ? ['invalidanswer', 'lacksfiles']
        : ['answersaved', 'answerkept'];

  return { stateclass, status: Translate.instant(`addon.mod_quiz.${text}`) };
}
