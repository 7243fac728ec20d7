let last = 0;

/**
 * Now, in milliseconds, but later than all moments before, and than those that are known from earlier: it tells what came
 * after what, also when somebody sets the clock back.
 */
export function nextMoment(): number {
  last = Math.max(Date.now(), last + 1);

  return last;
}

/** Takes note of a moment that was stored earlier, or in another tab. Answers it. */
export function pastMoment(moment: number): number {
  last = Math.max(last, moment);

  return moment;
}
