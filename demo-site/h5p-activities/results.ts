/*
 * Turns stored statements into what the web services report: a record with points and completion
 * for each attempt, a grade over several attempts, and a list of answers with their judgement.
 * Records come first, and the grade is worked out from them; the list of answers is read from the
 * statements directly. Nothing here changes an attempt or keeps anything between calls.
 */
import type {
  AddonModH5PActivityAnswer,
  AddonModH5PActivityResult,
  AddonModH5PActivitySiteAttempt,
  AddonModH5PActivityStatement,
} from '../../src/activities/h5pactivity/h5pactivity.contract.ts';
import type { Text } from '../core/text.ts';

interface Choice {
  id: string;
  description: Text;
}

/** Something that somebody has achieved, as it was told. */
export interface Statement extends Omit<
  AddonModH5PActivityStatement,
  'attemptkey' | 'description' | 'choices' | 'targets'
> {
  /**
   * A Text and not a string, so that seeded statements can be shown in either language.
   */
  description: Text;
  choices: Choice[];
  targets: Choice[];
  /** In seconds. */
  time: number;
}

export interface Attempt {
  id: number;
  activity: number;
  userid: number;
  /** Made up by the device on which it was begun. */
  key: string;
  /**
   * In seconds like the times of the statements, and the time of change as long as there are none.
   */
  begun: number;
  statements: Statement[];
}

type Say = (text: Text) => string;

/** An attempt is complete once something was told about the whole content. Else its points are those of the answers so far. */
export function recordOf(attempt: Attempt, number: number): AddonModH5PActivitySiteAttempt {
  const { id, userid, begun, statements } = attempt;
  // The first statement without a part; later ones have no effect on the record.
  const whole = statements.find(({ part }) => !part);
  const parts = statements.filter(({ part }) => part);
  const sum = (pick: (statement: Statement) => number) =>
    parts.reduce((total, statement) => total + pick(statement), 0);
  // The score of the whole wins, even with 0 points. Without one the answers are added up: 2 of 2,
  // 0 of 1 and 1 of 1 give 3 of 4.
  const rawscore = whole?.score?.raw ?? sum(({ score }) => score?.raw ?? 0);
  const maxscore = whole?.score?.max ?? sum(({ score }) => score?.max ?? 0);

  // Success stays null until the whole was told and there are points to reach. If the statement
  // doesn't say it, half is enough: 2 of 4 passes, 1 of 4 doesn't.
  return {
    ...{ id, userid, attempt: number, timecreated: begun, rawscore, maxscore },
    timemodified: statements.at(-1)?.time ?? begun,
    duration: whole?.duration ?? sum(({ duration }) => duration),
    completion: !!whole?.completion,
    success: whole && maxscore ? (whole.success ?? rawscore >= maxscore / 2) : null,
  };
}

/**
 * Needs a maxscore above 0, so its callers filter before they use it; 0 / 0 would give NaN and
 * spoil an average.
 */
const percentOf = ({ rawscore, maxscore }: AddonModH5PActivitySiteAttempt) =>
  (100 * rawscore) / maxscore;

/** The attempt that counts where the best one does. */
export const bestOf = (attempts: AddonModH5PActivitySiteAttempt[]) =>
  attempts
    .filter(({ completion, maxscore }) => completion && maxscore)
    .reduce<AddonModH5PActivitySiteAttempt | undefined>(
      (best, attempt) => (best && percentOf(best) >= percentOf(attempt) ? best : attempt),
      undefined,
    );

/** From 0 to 100; nothing while there is nothing to grade. */
export function gradeOf(
  grademethod: number,
  attempts: AddonModH5PActivitySiteAttempt[],
): number | undefined {
  // Of two attempts with the same percentage the earlier one is kept. Attempts that aren't
  // complete or have no points to reach are left out.
  const best = bestOf(attempts);
  if (!grademethod || !best) {
    return undefined;
  }

  // For the average, one complete attempt must exist, but then unfinished ones with points count
  // as well: 3 of 4 and 1 of 4 give (75 + 25) / 2 = 50.
  const scored = attempts.filter(({ maxscore }) => maxscore);

  return grademethod === 2
    ? scored.reduce((sum, attempt) => sum + percentOf(attempt), 0) / scored.length
    : percentOf(best);
}

/** What was answered, question by question. */
export function resultsOf({ statements }: Attempt, say: Say): AddonModH5PActivityResult[] {
  const parts = statements.filter(({ part }) => part);
  // A content of one question tells only of the whole.
  const answered = parts.length ? parts : statements.filter(({ description }) => description);

  return answered.map((statement, index) => {
    const { description, interactiontype, score } = statement;
    const options = optionsOf(statement, say);

    return {
      ...{ id: index + 1, description: say(description), interactiontype, options },
      optionslabel: say({ en: 'Question', id: 'Soal' }),
      correctlabel: say({ en: 'Right', id: 'Yang benar' }),
      answerlabel: say({ en: 'Answer', id: 'Jawaban' }),
      rawscore: score?.raw ?? 0,
      maxscore: score?.max ?? 0,
      track: !!options,
    };
  });
}

/**
 * An empty text gives no values. Splitting it would give one empty value, which would look like an
 * answer.
 */
const valuesOf = (text = '') => (text ? text.split('[,]') : []);

/** Nothing for types whose answers can't be shown. */
function optionsOf(
  { interactiontype, choices, targets, correct, response }: Statement,
  say: Say,
): AddonModH5PActivityResult['options'] {
  // Of several patterns for the right answer the first one is used. For fill-in it can still have
  // rules in front, which that case takes off itself.
  const [right, given] = [valuesOf(correct[0]), valuesOf(response)];
  const judge = (isRight: boolean, answer: string): AddonModH5PActivityAnswer => ({
    answer,
    [isRight ? 'correct' : 'incorrect']: true,
  });

  switch (interactiontype) {
    case 'true-false':
    case 'choice': {
      const options: Choice[] =
        interactiontype === 'choice'
          ? choices
          : [
              { id: 'true', description: { en: 'True', id: 'Benar' } },
              { id: 'false', description: { en: 'False', id: 'Salah' } },
            ];
      // A right option that wasn't chosen is marked as right but gets no judgement. With 0[,]2
      // right and 1 given, options 0 and 2 are checked and option 1 fails.
      return options.map(({ id, description }) => ({
        description: say(description),
        correctanswer: right.includes(id) ? { checked: true } : undefined,
        useranswer: given.includes(id)
          ? { [right.includes(id) ? 'pass' : 'fail']: true }
          : undefined,
      }));
    }
    case 'fill-in': {
      // Rules stand in front of the first answer, as in {case_matters=false}Three[,]surface. They
      // are cut off by their length, so that they don't become part of gap 1. The pattern also
      // matches nothing at all, which leaves rules empty.
      const [rules = ''] = /^(\{\w+=\w+\})*/.exec(correct[0] ?? '') ?? [];
      const gaps = valuesOf(correct[0]?.slice(rules.length));
      const isStrict = rules.includes('{case_matters=true}');
      // Goes by the right answers: a gap without a response is judged as an empty one, and surplus
      // responses are dropped.
      return gaps.map((answer, index) => ({
        description: say({ en: `Gap ${index + 1}`, id: `Isian ${index + 1}` }),
        correctanswer: { answer, text: true },
        useranswer: judge(isSame(given[index], answer, isStrict), given[index] ?? ''),
      }));
    }
    case 'matching': {
      const nameOf = (id = '') =>
        say(targets.find((target) => target.id === id)?.description ?? '');
      // Pairs are written as choice[.]target. Comparing with the separator keeps choice 1 from
      // taking the pair of choice 10.
      const targetOf = (pairs: string[], id: string) =>
        pairs.find((pair) => pair.startsWith(`${id}[.]`))?.split('[.]')[1];
      // With 0[.]1[,]1[.]0 right and 0[.]1[,]1[.]1 given, choice 0 is correct, and choice 1 is
      // shown with target 1 given and target 0 right.
      return choices.map(({ id, description }) => ({
        description: say(description),
        correctanswer: { answer: nameOf(targetOf(right, id)), text: true },
        useranswer: judge(targetOf(right, id) === targetOf(given, id), nameOf(targetOf(given, id))),
      }));
    }
    // A free text has no right answer to compare with, so it is shown without a judgement.
    case 'long-fill-in':
      return [
        {
          description: say({ en: 'Text', id: 'Teks' }),
          useranswer: { answer: response, text: true },
        },
      ];
    default:
      return undefined;
  }
}

/**
 * Spaces around the response are forgiven even under the strict rule; the right answer is taken as
 * it was written.
 */
const isSame = (one = '', other = '', isStrict = false) =>
  isStrict ? one.trim() === other : one.trim().toLowerCase() === other.toLowerCase();
