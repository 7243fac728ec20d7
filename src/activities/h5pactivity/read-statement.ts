import type {
  AddonModH5PActivityChoice,
  AddonModH5PActivityStatement,
} from './h5pactivity.contract';

const LONGEST_TEXT = 20_000;
const MOST_CHOICES = 200;
/** Where the public player tells which part of a content a statement is about. */
const PART = 'http://h5p.org/x-api/h5p-subContentId';

/**
 * What a content tells of a result, as far as it makes sense. It also names a person and an activity, which it can't know:
 * those are left out.
 */
export function readStatement(
  value: unknown,
): Omit<AddonModH5PActivityStatement, 'id' | 'attemptkey'> | undefined {
  const { result, object, context } = recordOf(value);
  if (!result || typeof result !== 'object') {
    return undefined;
  }
  const { response, score, success, completion, duration } = recordOf(result);
  const definition = recordOf(recordOf(object)['definition']);
  const { extensions, interactionType, choices, source, target, correctResponsesPattern } =
    definition;
  const isPart = !!recordOf(recordOf(context)['contextActivities'])['parent'];
  const { raw, max } = recordOf(score);

  return {
    part: isPart ? textOf(recordOf(extensions)[PART]) || 'part' : undefined,
    description: wordsOf(definition['description']) || wordsOf(definition['name']),
    interactiontype: textOf(interactionType),
    choices: choicesOf(choices ?? source),
    targets: choicesOf(target),
    correct: listOf(correctResponsesPattern).map(textOf),
    response: textOf(response),
    score: isNumber(raw) && isNumber(max) ? { raw: Math.min(raw, max), max } : undefined,
    success: typeof success === 'boolean' ? success : undefined,
    completion: completion === true,
    duration: secondsOf(textOf(duration)),
  };
}

const isNumber = (value: unknown): value is number =>
  typeof value === 'number' && value >= 0 && value < 1e6;
const textOf = (value: unknown) => (typeof value === 'string' ? value.slice(0, LONGEST_TEXT) : '');
const listOf = (value: unknown): unknown[] =>
  Array.isArray(value) ? value.slice(0, MOST_CHOICES) : [];
const recordOf = (value: unknown) => (value ?? {}) as Record<string, unknown>;

/** Texts come with their language, of which there is one. */
const wordsOf = (value: unknown) =>
  value && typeof value === 'object' ? textOf(Object.values(value)[0]) : '';

const choicesOf = (value: unknown): AddonModH5PActivityChoice[] =>
  listOf(value).map((choice) => {
    const { id, description } = recordOf(choice);

    return { id: textOf(id), description: wordsOf(description) };
  });

/** "PT1H2M3.5S" in seconds. */
function secondsOf(duration: string): number {
  const [, hours = 0, minutes = 0, seconds = 0] =
    /^PT(?:(\d+)H)?(?:(\d+)M)?(?:(\d+(?:\.\d+)?)S)?$/.exec(duration) ?? [];

  return Math.min(Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds), 1e6);
}
