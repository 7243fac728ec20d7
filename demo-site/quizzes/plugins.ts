import type { AddonModQuizAnswers } from '../../src/activities/quiz/quiz.contract.ts';
import type { Html } from '../core/html.ts';
import type { Text } from '../core/text.ts';
import type { Call } from '../feature.ts';
import type { ShownQuestion } from './markup.ts';

// The site's side of plug-ins for quizzes, by their names. Those in `siteplugins/` add themselves.

/** A type of question. It is answered in a field "answer". */
interface QuestionType {
  markup(options: Text[], shown: ShownQuestion, say: (text: Text) => string): Html;
  /** From 0 to 1. */
  judge(options: Text[], answers: AddonModQuizAnswers): number;
  solution(options: Text[]): Text[];
}

/** A way of treating answers. The names of its fields begin with "-". */
interface Behaviour {
  markup(shown: ShownQuestion): Html;
  /** What becomes of the share that an answer has got. */
  weigh(fraction: number, answers: AddonModQuizAnswers): number;
}

/** Refuses to begin an attempt when what people have said isn't enough. */
type Rule = (said: AddonModQuizAnswers, call: Call) => void;

export const questionTypes: Record<string, QuestionType> = {};
export const behaviours: Partial<Record<string, Behaviour>> = {};
export const rules: Partial<Record<string, Rule>> = {};
