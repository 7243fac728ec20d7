import type {
  AddonModQuizAnswers,
  AddonModQuizAttempt,
  AddonModQuizAttemptState,
} from '../../src/activities/quiz/quiz.contract.ts';
import type { Text } from '../core/text.ts';
import { behaviours } from './plugins.ts';
import {
  isAnswered,
  judge,
  marksOf,
  stateOfAnswer,
  stateOfMark,
  type Question,
  type QuestionState,
} from './questions.ts';

export interface Quiz {
  id: number;
  /** On pages. */
  pages: Question[][];
  /** "deferredfeedback", "immediatefeedback", or one that only a plug-in or the site itself knows. */
  behaviour: string;
  /** Whether people can have another question in the place of one that was judged. */
  canRedo?: boolean;
  isSequential?: boolean;
  isOffline?: boolean;
  timeopen?: number;
  timeclose?: number;
  timelimit?: number;
  graceperiod?: number;
  autosaveperiod?: number;
  maxattempts?: number;
  password?: string;
  /** Rules that only a plug-in or the site itself knows. */
  otherRules?: string[];
  /** Whether people see how they did; "later": once the quiz has closed. */
  review?: 'later' | 'never';
  /** From which share of the marks the site says what. */
  remarks?: { from: number; text: Text }[];
}

/** Somebody's answer to one question. */
export interface Response {
  answers: AddonModQuizAnswers;
  /** Grows with each answer that counts. */
  sequenceCheck: number;
  time?: number;
  isJudged?: boolean;
  /** How many others were had in this place before, where questions come by chance. */
  redone?: number;
}

export interface Attempt {
  id: number;
  quiz: number;
  userid: number;
  number: number;
  state: AddonModQuizAttemptState;
  page: number;
  timestart: number;
  timefinish?: number;
  /** By slot, from 1. */
  responses: Record<number, Response>;
}

/** What travels may take longer than the time itself. */
const TRAVEL_SECONDS = 20;

export const prefixOf = ({ id }: Pick<Attempt, 'id'>, slot: number) => `q${id}:${slot}_`;

/**
 * The questions with their places: slots count from 1, numbers leave out what only informs. Which ones come by chance, only
 * an attempt can tell.
 */
export function questionsOf({ pages }: Quiz, attempt?: Attempt) {
  let slot = 0;
  let number = 0;

  return pages.flatMap((questions, page) =>
    questions.map((question) => {
      slot++;
      return {
        question: attempt ? chosenFrom(question, attempt, slot) : question,
        page,
        slot,
        number: question.type === 'description' ? undefined : String(++number),
      };
    }),
  );
}

function chosenFrom(question: Question, { number, responses }: Attempt, slot: number): Question {
  return question.type === 'random'
    ? question.from[(number + (responses[slot]?.redone ?? 0)) % question.from.length]
    : question;
}

export function begin(quiz: Quiz, userid: number, id: number, number: number, now: number) {
  const responses = Object.fromEntries(
    questionsOf(quiz).map(({ slot }) => [slot, { answers: {}, sequenceCheck: 1 }]),
  );
  const attempt: Attempt = {
    ...{ id, quiz: quiz.id, userid, number, responses },
    ...{ state: 'inprogress', page: 0, timestart: now },
  };

  return attempt;
}

export function endOf(quiz: Quiz, { timestart }: Attempt): number | undefined {
  const end = Math.min(timestart + (quiz.timelimit ?? Infinity), quiz.timeclose ?? Infinity);

  return end === Infinity ? undefined : end;
}

/** Does what the time has brought about since. Answers whether the attempt was closed by it. */
export function followTime(quiz: Quiz, attempt: Attempt, now: number): boolean {
  const end = endOf(quiz, attempt);
  if (end === undefined || isClosed(attempt)) {
    return false;
  }
  const { graceperiod = 0 } = quiz;
  if (graceperiod) {
    if (now >= end + graceperiod) {
      attempt.state = 'abandoned';
    } else if (now >= end + TRAVEL_SECONDS) {
      attempt.state = 'overdue';
    }
  } else if (now >= end + TRAVEL_SECONDS) {
    finish(attempt, end);
  }

  return isClosed(attempt);
}

export const isClosed = ({ state }: Attempt) => state === 'finished' || state === 'abandoned';

export function finish(attempt: Attempt, now: number): void {
  attempt.state = 'finished';
  attempt.timefinish = now;
}

export function stateOf(attempt: Attempt, question: Question, slot: number): QuestionState {
  const { answers, isJudged } = attempt.responses[slot];

  return isJudged || isClosed(attempt)
    ? stateOfMark(isAnswered(question, answers), judge(question, answers))
    : stateOfAnswer(question, answers);
}

/** An answer's share of the marks; nothing when only a person can tell. */
export function fractionOf(quiz: Quiz, question: Question, answers: AddonModQuizAnswers) {
  const fraction = judge(question, answers);

  return fraction && (behaviours[quiz.behaviour]?.weigh(fraction, answers) ?? fraction);
}

/** The marks of an attempt; nothing while a teacher still has to judge some of it. */
export function marksOfAttempt(quiz: Quiz, attempt: Attempt): number | undefined {
  let sum: number | undefined = 0;
  for (const { question, slot } of questionsOf(quiz, attempt)) {
    const fraction = marksOf(question)
      ? fractionOf(quiz, question, attempt.responses[slot].answers)
      : 0;
    sum =
      fraction === undefined || sum === undefined ? undefined : sum + fraction * marksOf(question);
  }

  return sum;
}

export const highestMarks = (quiz: Quiz) =>
  questionsOf(quiz).reduce((sum, { question }) => sum + marksOf(question), 0);

/** The parts of the answers that belong to one question, by their names within it. */
export function answersTo(
  data: AddonModQuizAnswers,
  attempt: AddonModQuizAttempt | Attempt,
  slot: number,
): AddonModQuizAnswers {
  const prefix = prefixOf(attempt, slot);

  return Object.fromEntries(
    Object.entries(data)
      .filter(([name]) => name.startsWith(prefix))
      .map(([name, value]) => [name.slice(prefix.length), value]),
  );
}
