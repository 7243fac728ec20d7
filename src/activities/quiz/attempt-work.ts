import { CoreQuestionHelper } from '@/questions/question-helper';
import type { CoreQuestionAnswers, CoreQuestionRecord } from '@/questions/question-record';
import type { CoreFormFile } from '@/services/files/file-helper';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import type { CoreOfflineWork, CoreSending } from '@/services/sync/offline-work';
import { hashAsciiStr } from '@/services/util/hash';
import { writePlainText } from '@/ui/rich-text-editor/plain-text';
import { uploadAnswerFiles } from './answer-files';
import type { AddonModQuizAttempt, AddonModQuizAttemptState } from './quiz.contract';
import { AddonModQuiz, ALL_PAGES } from './quiz-service';

/** The site has an answer to a question that this device hasn't seen. */
const OUT_OF_SEQUENCE = 'submissionoutofsequencefriendlymessage';
/** The time was over before the answers came. The attempt can still be submitted, without them. */
export const TOO_LATE = 'attemptoverdue';
/** The attempt was submitted elsewhere, or its time has ended it. */
export const CLOSED = 'attemptalreadyclosed';

/** An answer to one question, as it was last changed on this device. */
export interface QuizAnswer {
  slot: number;
  /** The number of the question, and which of its options were chosen, for people to read. */
  question?: string;
  chosen?: string[];
  fields: CoreQuestionAnswers;
  sequenceCheck: { name: string; value: string };
  /** When it was changed, in seconds of the site. */
  time: number;
  /** Prints of what this device has sent for the question: if the site has one of these, nobody else has answered. */
  sent?: string[];
  /** The field that names the files of the answer, and how many of the work's files these are. */
  filesField?: string;
  files?: number;
}

/** What somebody has done in an attempt and the site doesn't have yet. It travels as one, so nothing can arrive without the rest. */
export interface QuizAttemptData {
  cmId: number;
  attemptId: number;
  attempt: number;
  answers: QuizAnswer[];
  /** Whether the answers count, or are only kept as a draft while somebody thinks. */
  isFinal: boolean;
  finish: boolean;
  /** The time has ended, as far as this device can tell. */
  timeUp: boolean;
  /** Where the person is. */
  page: number;
  /** Whether the attempt goes on without a connection: the device then needs to know what the site has. */
  isOffline: boolean;
}

export interface QuizAttemptResult {
  state: AddonModQuizAttemptState;
  /** Why the site has other answers than this device sent. */
  remark?: string;
}

/** The answers of an attempt and its submission. */
export const QUIZ_ATTEMPT: CoreOfflineWork<QuizAttemptData, QuizAttemptResult> = {
  name: 'mod_quiz_attempt',
  async updateAnswers({ site, data, answer: { state }, time }) {
    const { cmId: cmid, attemptId: attemptid } = data;
    await site.updateAnswers('mod_quiz_get_quiz', { cmid }, (quiz) => {
      const { maxattempts, preventnewattemptreasons: reasons } = quiz;
      const isCompleted = (one: AddonModQuizAttempt) => AddonModQuiz.isAttemptCompleted(one.state);
      const timefinish = AddonModQuiz.isAttemptCompleted(state) ? time : undefined;
      const attempts = quiz.attempts.map((one) =>
        one.id === attemptid && !isCompleted(one) ? { ...one, state, timefinish } : one,
      );
      const completed = attempts.filter(isCompleted);
      const wasLast = maxattempts > 0 && completed.length >= maxattempts;
      const noMore = Translate.instant('addon.mod_quiz.nomoreattempts');

      return {
        ...quiz,
        attempts,
        preventnewattemptreasons: wasLast && !reasons.length ? [noMore] : reasons,
      };
    });
    if (AddonModQuiz.isAttemptCompleted(state)) {
      // The site shows only attempts that go on.
      await site.updateAnswers('mod_quiz_get_attempt_data', { attemptid }, () => undefined);
      await site.updateAnswers('mod_quiz_get_attempt_summary', { attemptid }, () => undefined);
    }
  },
  getTitle: ({ attempt }) => Translate.instant('addon.mod_quiz.attempt', { $a: attempt }),
  getText: ({ answers }) => answers.map(describe).join(''),
  getRemark: ({ remark }) => remark,
  getItemId: (_, id) => id,
  async send(sending) {
    const { site, data } = sending;
    const travel = new AnswersOnTheirWay(sending);
    const state = await travel.send();
    if (data.isOffline && !AddonModQuiz.isAttemptCompleted(state)) {
      // Before the answers leave this device, it has to have them from the site.
      await readPages(site, data);
    }

    return { state, remark: travel.remark };
  },
};

export const attemptWorkId = (attemptId: number) => `attempt ${attemptId}`;

/**
 * What waits on this device for an attempt. What is on its way from here may reach a slow site after the next answer was given:
 * it is noted as sent, so that nobody takes it for that of another device.
 */
export async function getUnsentAttempt(
  siteId: string,
  attemptId: number,
): Promise<CoreOfflineEntry<QuizAttemptData> | undefined> {
  const entry = await CoreOfflineSend.getEntry(QUIZ_ATTEMPT, siteId, attemptWorkId(attemptId));
  if (!entry) {
    return undefined;
  }
  const { data, isLeaving, onItsWay } = entry;
  const left = [...(onItsWay?.data.answers ?? []), ...(isLeaving ? data.answers : [])];
  const answers = data.answers.map((answer) =>
    left.filter(({ slot }) => slot === answer.slot).reduce(markSent, answer),
  );

  return { ...entry, data: { ...data, answers } };
}

/** Answers with the files that belong to them. */
export interface AnswersWithFiles {
  answers: QuizAnswer[];
  files: CoreFormFile[];
}

/** Joins what waits already with what was changed since. */
export function mergeAnswers(former: AnswersWithFiles, latter: AnswersWithFiles): AnswersWithFiles {
  const bySlot = new Map<number, { answer: QuizAnswer; files: CoreFormFile[] }>();
  for (const part of [former, latter]) {
    for (const answer of part.answers) {
      const sent = answer.sent ?? bySlot.get(answer.slot)?.answer.sent;
      bySlot.set(answer.slot, {
        answer: { ...answer, ...(sent && { sent }) },
        files: filesOf(answer, part),
      });
    }
  }
  const all = [...bySlot.values()];

  return { answers: all.map(({ answer }) => answer), files: all.flatMap(({ files }) => files) };
}

/** Notes that an answer is about to be sent, or that a former version of it was. */
export function markSent(answer: QuizAnswer, { fields } = answer): QuizAnswer {
  return { ...answer, sent: [...new Set([...(answer.sent ?? []), printOf(fields)])] };
}

/** Whether the site has an answer that somebody has given elsewhere after this one. */
export function isOutdated(answer: QuizAnswer, question: CoreQuestionRecord): boolean {
  const isFollowed =
    CoreQuestionHelper.getSequenceCheck(question)?.value !== answer.sequenceCheck.value;

  return (
    isFollowed &&
    (question.lastactiontime ?? 0) > answer.time &&
    !answer.sent?.includes(printOf(CoreQuestionHelper.getSiteAnswers(question)))
  );
}

/** The files of one answer among those of the whole. */
export function filesOf(answer: QuizAnswer, { answers, files }: AnswersWithFiles): CoreFormFile[] {
  const before = answers.slice(0, answers.indexOf(answer));
  const start = before.reduce((sum, { files: count = 0 }) => sum + count, 0);

  return files.slice(start, start + (answer.files ?? 0));
}

/** Brings answers to the site, also when another device has been there or the time has ended. */
class AnswersOnTheirWay {
  remark?: string;

  constructor(private readonly sending: CoreSending<QuizAttemptData>) {}

  async send(): Promise<AddonModQuizAttemptState> {
    const { answers, isFinal } = this.sending.data;
    try {
      return await this.write(async () => answers);
    } catch (error) {
      const { errorcode } = error as { errorcode?: string };
      if (errorcode === OUT_OF_SEQUENCE) {
        return this.write(() => this.renew(answers));
      }
      if (errorcode === TOO_LATE && isFinal) {
        this.remark = Translate.instant('addon.mod_quiz.answerstoolate');
        return this.write(async () => []);
      }
      if (errorcode === CLOSED && !answers.length) {
        // What was wanted has happened already.
        return 'finished';
      }
      throw error;
    }
  }

  private async write(getAnswers: () => Promise<QuizAnswer[]>): Promise<AddonModQuizAttemptState> {
    const { data, write } = this.sending;
    const { attemptId: attemptid, finish: finishattempt } = data;
    const getParams = async () => ({ attemptid, data: await this.toFields(await getAnswers()) });
    if (!data.isFinal) {
      await write('mod_quiz_save_attempt', getParams);
      return 'inprogress';
    }
    const { state } = await write('mod_quiz_process_attempt', async () => ({
      ...(await getParams()),
      finishattempt,
      timeup: data.timeUp && (await this.isTimeOver()),
    }));

    return state;
  }

  /** Devices have wrong clocks, and teachers give more time. */
  private async isTimeOver(): Promise<boolean> {
    const { site, data } = this.sending;
    const options = { siteId: site.id, readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY };
    const { attempt, timenow } = await AddonModQuiz.getAttemptSummary(
      data.cmId,
      data.attemptId,
      options,
    );

    return !!attempt.endtime && timenow >= attempt.endtime;
  }

  private async toFields(answers: QuizAnswer[]): Promise<CoreQuestionAnswers> {
    const { data, files, site } = this.sending;
    const fields: CoreQuestionAnswers = {};
    for (const answer of answers) {
      const { name, value } = answer.sequenceCheck;
      Object.assign(fields, answer.fields, { [name]: value });
      if (answer.filesField) {
        const own = filesOf(
          data.answers.find(({ slot }) => slot === answer.slot)!,
          {
            answers: data.answers,
            files,
          },
        );
        fields[answer.filesField] = own.length
          ? String(await uploadAnswerFiles(site.id, answer.filesField, own))
          : '0';
      }
    }

    return fields;
  }

  /** For each question the answer that the person gave last counts, wherever that was. */
  private async renew(answers: QuizAnswer[]): Promise<QuizAnswer[]> {
    const { questions } = await readPages(this.sending.site, this.sending.data);
    return answers.flatMap((answer) => {
      const question = questions.find(({ slot }) => slot === answer.slot);
      const sequenceCheck = question && CoreQuestionHelper.getSequenceCheck(question);
      if (!sequenceCheck) {
        return [];
      }
      if (!isOutdated(answer, question)) {
        return [{ ...answer, sequenceCheck }];
      }
      // One that was judged tells by itself.
      if (Object.keys(CoreQuestionHelper.getSiteAnswers(question)).length) {
        this.remark = Translate.instant('addon.mod_quiz.answeredelsewhere');
      }
      return [];
    });
  }
}

const readPages = async (
  site: CoreSite,
  { cmId, attemptId }: QuizAttemptData,
): Promise<{ questions: CoreQuestionRecord[] }> =>
  AddonModQuiz.getAttemptData(cmId, attemptId, ALL_PAGES, {
    siteId: site.id,
    readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY,
  });

/** An answer as people read it. */
function describe({ question, chosen, fields }: QuizAnswer): string {
  const title = Translate.instant('core.question.questionno', { $a: question });
  const entries = Object.entries(fields);
  const isMarkup = entries.some(([name]) => name.endsWith('answerformat'));
  const texts = entries
    .filter(([name]) => name.endsWith('answer'))
    .map(([, value]) => (isMarkup ? value : writePlainText(value)));

  return question
    ? `<h3>${title}</h3>${(chosen ?? texts).map((text) => `<p>${text}</p>`).join('')}`
    : '';
}

/** Tells answers apart. The site gives the areas of files new numbers each time, so these don't count. */
const printOf = (fields: CoreQuestionAnswers) =>
  hashAsciiStr(
    JSON.stringify(
      Object.entries(fields)
        .filter(([name]) => !/(attachments|:itemid)$/.test(name))
        .map(([name, value]) => [name, value.replace(/(\/user\/draft)\/\d+\//g, '$1/')])
        .sort(),
    ),
  );
