/*
 * Describes quiz questions as data and works out how answers to them fare. `stateOfAnswer` looks
 * at answers before they are judged; `judge` turns the same answers into a share, which
 * `stateOfMark` then names. The first two lean on `isAnswered`, so that an empty essay means the
 * same to both. Types from plug-ins are looked up in `questionTypes` at the moment of judging, so
 * they must have been added by then.
 */
import type { AddonModQuizAnswers } from '../../src/activities/quiz/quiz.contract.ts';
import type { Text } from '../core/text.ts';
import { questionTypes } from './plugins.ts';

interface Base {
  text: Text;
  /** 1 when absent. */
  marks?: number;
  /** Said to everybody once it was judged. */
  feedback?: Text;
}

export type QuestionKind =
  | { type: 'description' }
  /** One option is right, or with `several` each of some. */
  | { type: 'multichoice'; several?: boolean; options: { text: Text; right?: boolean }[] }
  | { type: 'truefalse'; right: boolean }
  /** Capitals and spaces around don't matter. */
  | { type: 'shortanswer'; right: string[] }
  | { type: 'numerical'; right: number; tolerance?: number }
  /** With "none", it takes no text but only files. */
  | {
      type: 'essay';
      format?: 'plain' | 'monospaced' | 'editor' | 'none';
      files?: number;
      requiredFiles?: number;
    }
  /** Each attempt gets one of these. */
  | { type: 'random'; from: Question[] }
  /** Of a type that a plug-in brings. */
  | { type: 'plugin'; plugin: string; options: Text[] }
  /** The app can't show it. */
  | { type: 'drawing' };

export type Question = Base & QuestionKind;

export type QuestionState =
  | 'todo'
  | 'answersaved'
  | 'invalidanswer'
  | 'notanswered'
  | 'requiresgrading'
  | 'correct'
  | 'partiallycorrect'
  | 'incorrect';

export const statusTexts: Record<QuestionState, Text> = {
  todo: { en: 'Not yet answered', id: 'Belum dijawab' },
  answersaved: { en: 'Answer saved', id: 'Jawaban tersimpan' },
  invalidanswer: { en: 'Incomplete answer', id: 'Jawaban belum lengkap' },
  notanswered: { en: 'Not answered', id: 'Tidak dijawab' },
  requiresgrading: { en: 'Waits for your teacher', id: 'Menunggu penilaian guru' },
  correct: { en: 'Correct', id: 'Benar' },
  partiallycorrect: { en: 'Partially correct', id: 'Sebagian benar' },
  incorrect: { en: 'Incorrect', id: 'Salah' },
};

export const typeOf = (question: Question) =>
  question.type === 'plugin' ? question.plugin : question.type;

/**
 * A description gets 0 even if it has `marks`.
 */
export const marksOf = ({ type, marks = 1 }: Question) => (type === 'description' ? 0 : marks);

/** Where an answer stands before it is judged. */
export function stateOfAnswer(question: Question, answers: AddonModQuizAnswers): QuestionState {
  if (!isAnswered(question, answers)) {
    return 'todo';
  }

  // Text without a number in it, such as "many", would be judged 0, so the person is told
  // beforehand.
  return question.type === 'numerical' && numberIn(answers['answer']) === undefined
    ? 'invalidanswer'
    : 'answersaved';
}

/** How right an answer is, from 0 to 1. Nothing when only a person can tell. */
export function judge(question: Question, answers: AddonModQuizAnswers): number | undefined {
  const { answer = '' } = answers;
  switch (question.type) {
    case 'multichoice':
      return judgeOptions(question.options, !!question.several, answers);
    case 'truefalse':
      return Number(answer === (question.right ? '1' : '0'));
    case 'shortanswer':
      return Number(question.right.some((right) => normal(right) === normal(answer)));
    case 'numerical': {
      // No number becomes NaN, and since NaN is never within a tolerance, it gets 0. For 12.5 with
      // a tolerance of 0.1, "12,45" is 0.05 away and gets 1.
      const distance = Math.abs((numberIn(answer) ?? NaN) - question.right);
      return Number(distance <= (question.tolerance ?? 0));
    }
    case 'plugin':
      return questionTypes[question.plugin].judge(question.options, answers);
    default:
      // An empty essay needs no person to judge it and gets 0.
      return isAnswered(question, answers) ? undefined : 0;
  }
}

export function stateOfMark(isGiven: boolean, fraction: number | undefined): QuestionState {
  // This has to come first: undefined would fail both comparisons below and end as incorrect.
  if (fraction === undefined) {
    return 'requiresgrading';
  }
  if (!isGiven) {
    return 'notanswered';
  }

  return fraction === 1 ? 'correct' : fraction > 0 ? 'partiallycorrect' : 'incorrect';
}

export function isAnswered(question: Question, answers: AddonModQuizAnswers): boolean {
  if (question.type === 'multichoice' && question.several) {
    return question.options.some((_, index) => answers[`choice${index}`] === '1');
  }
  const hasFiles = question.type === 'essay' && Number(answers['attachments']) > 0;

  // What an editor leaves behind doesn't count: a paragraph with just a hard space in it shrinks
  // to nothing.
  return hasFiles || !!answers['answer']?.replace(/<[^<>]*>|&nbsp;/g, '').trim();
}

function judgeOptions(
  options: { right?: boolean }[],
  several: boolean,
  answers: AddonModQuizAnswers,
): number {
  if (!several) {
    // Number('') is 0 and would pick the first option, so an empty answer becomes -1, where there
    // is none.
    return Number(!!options[Number(answers['answer'] || -1)]?.right);
  }
  const chosen = options.filter((_, index) => answers[`choice${index}`] === '1');
  const rights = options.filter(({ right }) => right).length;
  const points = chosen.reduce((sum, { right }) => sum + (right ? 1 : -1), 0);

  // A wrong choice cancels a right one. With two right options, both of them and a wrong one give
  // (2 - 1) / 2 = 0.5; one right and two wrong give -0.5, raised to 0. At least one option must be
  // right, as their number divides.
  return Math.max(0, points / rights);
}

/** People write numbers with a point or a comma. */
function numberIn(answer: string): number | undefined {
  // Number('') would be 0, hence the NaN. "12,5" gives 12.5, but a second comma makes it no
  // number.
  const number = Number(answer.trim().replace(',', '.') || NaN);

  return isNaN(number) ? undefined : number;
}

/**
 * Both sides of a comparison go through this, so " Raja  Udang" equals "raja udang".
 */
const normal = (text: string) => text.trim().replace(/\s+/g, ' ').toLowerCase();
