let last = 0;

/**
 * Now, in milliseconds, but later than all moments before, and than those that are `known`: it tells what came after what,
 * also when somebody sets the clock back.
 */
export function nextMoment(known = 0): number {
  last = Math.max(Date.now(), last + 1, known + 1);

  return last;
}
