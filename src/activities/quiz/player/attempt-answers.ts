import { currentTurn } from '@/platform/tab-turn';
import { CoreQuestionHelper } from '@/questions/question-helper';
import type { CoreQuestionAnswers, CoreQuestionRecord } from '@/questions/question-record';
import type { CoreActivityWork } from '@/services/course/activity-sync';
import { CoreFile } from '@/services/files/file';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { CoreOfflineSend, type CoreSendResult } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import type { SiteClock } from '@/services/time/site-clock';
import { CoreUtils } from '@/services/util/utils';
import {
  type AnswersWithFiles,
  attemptWorkId,
  filesOf,
  getUnsentAttempt,
  isOutdated,
  markSent,
  mergeAnswers,
  QUIZ_ATTEMPT,
  type QuizAnswer,
  type QuizAttemptData,
  type QuizAttemptResult,
} from '../attempt-work';
import type { AddonModQuizAttemptRecord, AddonModQuizRecord } from '../quiz-service';
import { AddonModQuizSync } from '../quiz-sync';

type Flags = Partial<Pick<QuizAttemptData, 'isFinal' | 'finish' | 'timeUp'>>;

/** What waits of an attempt. */
interface UnsentAttempt {
  data: Pick<QuizAttemptData, 'answers'> & Flags;
  files: CoreFormFile[];
}

/** A question whose answer was changed on this page. */
interface Change {
  state: string;
  answer: QuizAnswer;
  files: CoreFormFile[];
}

interface Shown {
  state: string;
  /** The values of the fields that the site gave the question. */
  fields: [name: string, value: string][];
}

/** The answers on the page that is shown: finds what was changed, keeps it on the device, and sends it. */
export class AttemptAnswers {
  /** Grows whenever newer answers take the place of those that may be on their way to the site. */
  timesKept = 0;

  private questions: CoreQuestionRecord[] = [];
  /** What the questions held when they were shown, by slot. */
  private readonly shown = new Map<number, Shown>();
  private readonly shownFiles = new Map<number, CoreFormFile[]>();
  private readonly changes = new Map<number, Change>();
  /** What the site has got of these questions, as the state of the change tells it. */
  private readonly delivered = new Map<number, string>();
  /** What this device has sent for the questions, also once it has arrived and waits here no more. */
  private readonly sent = new Map<number, QuizAnswer['sent']>();
  private keeping: Promise<unknown> = Promise.resolve();
  /** What waited when that was last read or saved. */
  private unsent?: UnsentAttempt;
  /** What the fields held when they were last there. */
  private values?: CoreQuestionAnswers;

  constructor(
    private readonly siteId: string,
    private readonly quiz: AddonModQuizRecord,
    private readonly attempt: AddonModQuizAttemptRecord,
    private readonly clock: SiteClock,
    private readonly isOffline: boolean,
    /** What the fields on the page hold; nothing while none are shown. */
    private readonly readForm: () => CoreQuestionAnswers | undefined,
    /** Whether people have gone on with the attempt in another tab since this one had the databases. */
    private readonly wasElsewhere = async () => false,
  ) {}

  /** Gives the questions what waits on this device, before they are shown. */
  async showOn(
    questions: CoreQuestionRecord[],
    unsent: CoreOfflineEntry<QuizAttemptData> | undefined,
  ): Promise<void> {
    this.questions = questions;
    this.unsent = unsent;
    this.shown.clear();
    this.changes.clear();
    this.delivered.clear();
    this.noteSent(unsent?.data.answers);
    for (const question of questions) {
      const answer = unsent?.data.answers.find(({ slot }) => slot === question.slot);
      if (unsent && answer && !isOutdated(answer, question)) {
        question.localAnswers = answer.fields;
        if (answer.filesField) {
          const files = filesOf(answer, { answers: unsent.data.answers, files: unsent.files });
          question.attachments = await CoreFileUploader.copyFilesToEdit(files);
        }
      }
      question.attachments ??= CoreQuestionHelper.getSiteFiles(question);
      this.shownFiles.set(question.slot, [...(question.attachments ?? [])]);
    }
  }

  /** Whether something on the page was changed since this was last asked. */
  notice(): boolean {
    const values = this.readForm() ?? this.values;
    if (!values) {
      return false;
    }
    this.values = values;
    let isChanged = false;
    for (const question of this.questions) {
      const { slot } = question;
      const name = CoreQuestionHelper.getSequenceCheck(question)?.name;
      // One that couldn't be shown has no fields.
      if (!name || !(name in values)) {
        continue;
      }
      const fields = this.getFields(question, values);
      const state = stateOf(fields, question);
      if (state !== (this.changes.get(slot)?.state ?? this.getShown(question).state)) {
        this.changes.set(slot, { state, ...this.toAnswer(question, fields, values) });
        isChanged = true;
      }
    }

    return isChanged;
  }

  /** Files that the device still reads are no part of the answers yet. Fails when one can't be read. */
  async waitForFiles(): Promise<void> {
    const files = this.questions.flatMap(({ attachments = [] }) => attachments);
    await CoreFileUploader.waitForFiles(files);
  }

  /** Keeps what was changed on this device. */
  async keep(): Promise<void> {
    this.timesKept++;
    this.keeping = this.run({}, false);
    await this.keeping;
  }

  /** The site takes nothing more: only what it lacks stays on this device, to be read. */
  async keepRest(): Promise<void> {
    const { siteId, attempt } = this;
    await CoreUtils.ignoreErrors(this.keeping);
    const former = await getUnsentAttempt(siteId, attempt.id);
    const isLacking = ({ slot }: QuizAnswer) => !this.isDelivered(slot);
    const rest = mergeAnswers(
      pickAnswers(waitingIn(former), isLacking),
      pickAnswers(this.getChanges(), isLacking),
    );
    if (rest.answers.length) {
      await this.save(rest, former?.data ?? {}, false);
    } else {
      await CoreOfflineSend.drop(QUIZ_ATTEMPT, siteId, attemptWorkId(attempt.id));
    }
  }

  /**
   * Sends all that the site doesn't have of the attempt. Without flags, it is only a draft there. Whoever leaves it doesn't wait
   * long for a silent site.
   */
  async send(flags: Flags, isLeft = !!flags.finish): Promise<CoreSendResult<QuizAttemptResult>> {
    if (flags.timeUp) {
      await CoreUtils.ignoreErrors(this.waitForFiles());
    } else if (flags.isFinal) {
      await this.waitForFiles();
    }
    this.notice();
    // Else that would take the place of what is being sent.
    await CoreUtils.ignoreErrors(this.keeping);

    return this.run(flags, true, isLeft);
  }

  /** Has the site do what a button of a question stands for. */
  async press(
    slot: number,
    button: { name: string; value: string },
  ): Promise<CoreSendResult<QuizAttemptResult>> {
    await this.waitForFiles();
    this.notice();
    await CoreUtils.ignoreErrors(this.keeping);
    const question = this.questions.find((one) => one.slot === slot)!;
    const values = this.readForm()!;
    const fields = this.getFields(question, values);
    const pressed = { ...fields, [button.name]: button.value };
    this.changes.set(slot, { state: '', ...this.toAnswer(question, pressed, values) });

    return this.run({ isFinal: true }, true);
  }

  private async run(
    flags: Flags,
    canSend: boolean,
    isLeft = false,
  ): Promise<CoreSendResult<QuizAttemptResult>> {
    const { siteId, attempt } = this;
    const turn = currentTurn();
    // A page that ends has no time to read.
    const isLastMoment = !canSend && document.visibilityState === 'hidden';
    const former = isLastMoment ? this.unsent : await getUnsentAttempt(siteId, attempt.id);
    const waiting = waitingIn(former);
    this.noteSent(waiting.answers);
    // What was answered in the other tab came later than what is on this page.
    const isOutdated = turn.aborted && (await this.wasElsewhere());
    const states = [...this.changes].map(([slot, { state }]) => [slot, state] as const);
    // A draft of the site only lacks what is newer. What waits here is to be overwritten in any case.
    const changes = pickAnswers(
      this.getChanges(),
      ({ slot }) =>
        !isOutdated &&
        (!!flags.isFinal ||
          !this.isDelivered(slot) ||
          waiting.answers.some((answer) => answer.slot === slot)),
    );
    const { answers, files } = mergeAnswers(waiting, changes);
    const all = { answers: canSend ? answers.map((answer) => markSent(answer)) : answers, files };
    const is = (flag: keyof Flags) => !!flags[flag] || !!former?.data[flag];
    if (!all.answers.length && !flags.finish && !flags.timeUp) {
      return { state: 'sent', answer: { state: attempt.state } };
    }

    const united = { isFinal: is('isFinal'), finish: is('finish'), timeUp: is('timeUp') };
    this.unsent = { data: { ...united, answers: all.answers }, files };
    this.noteSent(all.answers);
    const result = await this.save(all, united, canSend, isLeft);
    if (result.state === 'sent') {
      this.unsent = undefined;
      states.forEach(([slot, state]) => this.delivered.set(slot, state));
    }

    return result;
  }

  private async save(
    { answers, files }: AnswersWithFiles,
    { isFinal = false, finish = false, timeUp = false }: Flags,
    canSend: boolean,
    isLeft = false,
  ): Promise<CoreSendResult<QuizAttemptResult>> {
    const { siteId, quiz, attempt, isOffline } = this;
    const toSend: CoreActivityWork<QuizAttemptData> = {
      siteId,
      instance: quiz.id,
      id: attemptWorkId(attempt.id),
      data: {
        cmId: quiz.coursemodule,
        attemptId: attempt.id,
        attempt: attempt.attempt,
        page: attempt.currentpage,
        answers,
        isFinal,
        finish,
        timeUp,
        isOffline,
      },
      files,
      canSend,
    };

    // While somebody is in the attempt, only its end matters to other screens.
    return finish || timeUp || isLeft
      ? AddonModQuizSync.send(QUIZ_ATTEMPT, { ...toSend, needsAnswer: timeUp })
      : CoreOfflineSend.run(QUIZ_ATTEMPT, { ...toSend, siteId, group: String(quiz.id) });
  }

  private noteSent(answers: QuizAnswer[] = []): void {
    answers.forEach(({ slot, sent }) => sent && this.sent.set(slot, sent));
  }

  private isDelivered(slot: number): boolean {
    const state = this.delivered.get(slot);

    return state !== undefined && state === this.changes.get(slot)?.state;
  }

  private getChanges(): AnswersWithFiles {
    const changes = [...this.changes.values()];

    return {
      answers: changes.map(({ answer }) => ({ ...answer, sent: this.sent.get(answer.slot) })),
      files: changes.flatMap(({ files }) => files),
    };
  }

  private toAnswer(
    question: CoreQuestionRecord,
    fields: CoreQuestionAnswers,
    values: CoreQuestionAnswers,
  ): Omit<Change, 'state'> {
    const { name } = CoreQuestionHelper.getSequenceCheck(question)!;
    const { slot } = question;
    const attachments = filesThere(question);
    const fieldOfFiles = Object.keys(fields).find((field) => field.endsWith('attachments'));
    const filesField = attachments.length ? fieldOfFiles : undefined;

    return {
      answer: {
        slot,
        question: question.questionnumber,
        chosen: CoreQuestionHelper.getChosenOptions(question, fields),
        fields: fieldOfFiles && !filesField ? { ...fields, [fieldOfFiles]: '0' } : fields,
        sequenceCheck: { name, value: values[name] },
        time: Math.floor(this.clock.now),
        ...(filesField && { filesField, files: attachments.length }),
      },
      files: filesField ? attachments : [],
    };
  }

  /** What a question held at first: what is on this device, else what the site has. */
  private getShown(question: CoreQuestionRecord): Shown {
    const { slot, localAnswers } = question;
    let shown = this.shown.get(slot);
    if (!shown) {
      const onSite = CoreQuestionHelper.getSiteAnswers(question);
      const fields = { ...onSite, ...localAnswers };
      const state = stateOf(fields, { attachments: this.shownFiles.get(slot) });
      shown = { state, fields: Object.keys(onSite).map((name) => [name, fields[name]]) };
      this.shown.set(slot, shown);
    }

    return shown;
  }

  /** Fields that can't be shown here, such as those of a question that is still closed, keep what they held. */
  private getFields(
    question: CoreQuestionRecord,
    values: CoreQuestionAnswers,
  ): CoreQuestionAnswers {
    return {
      ...Object.fromEntries(this.getShown(question).fields),
      ...CoreQuestionHelper.getAnswersOf(question, values),
    };
  }
}

const waitingIn = (entry?: UnsentAttempt): AnswersWithFiles => ({
  answers: entry?.data.answers ?? [],
  files: entry?.files ?? [],
});

function pickAnswers(
  all: AnswersWithFiles,
  isWanted: (answer: QuizAnswer) => boolean,
): AnswersWithFiles {
  const answers = all.answers.filter(isWanted);

  return { answers, files: answers.flatMap((answer) => filesOf(answer, all)) };
}

type WithAttachments = Pick<CoreQuestionRecord, 'attachments'>;

const filesThere = ({ attachments = [] }: WithAttachments) =>
  attachments.filter((file) => !CoreUtils.isFileEntry(file) || !CoreFile.getArrival(file));

function stateOf(fields: CoreQuestionAnswers, question: WithAttachments): string {
  const files = filesThere(question).map((file) =>
    CoreUtils.isFileEntry(file) ? file.fullPath : file.fileurl,
  );

  return JSON.stringify([Object.entries(fields).sort(), files]);
}
