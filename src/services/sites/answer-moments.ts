const moments = new WeakMap<object, number>();

/** Notes of an answer, or of a part of one, when its question left, and answers it. */
export function withMoment<Answer>(answer: Answer, askedAt: number): Answer {
  if (typeof answer === 'object' && answer !== null) {
    moments.set(answer, askedAt);
  }

  return answer;
}

/**
 * When the question left to which a site has given this answer, as `nextMoment` gave it. So it tells whether the site could
 * know of something that was done here.
 */
export const askedAt = (answer: object): number => moments.get(answer) ?? Infinity;

/** Stands for an answer that isn't there. */
export const NEVER_ASKED = withMoment({}, 0);
