import type { CoreOfflineEntry } from './offline-store';

/** By how many seconds the clocks of device and site may differ. */
const CLOCK_SLACK = 600;

/** An item of the site, beside something new that waits here. */
export interface SiteItem<Answer> {
  /** In seconds. */
  timecreated: number;
  /** Whether it has the same author and name, or the same words. */
  isAlike: boolean;
  /** Whether an answer of the site names it. */
  isNamedIn(answer: Answer): boolean;
}

/**
 * Whether an item of the site is what a new entry has become that still waits here, as the site's answer is late or lost.
 * An older one that is merely alike, or was sent from here by itself, isn't.
 */
export function hasBecome<Answer>(
  { isUncertain, onItsWay, formerAnswer, otherAnswers, created }: CoreOfflineEntry,
  { timecreated, isAlike, isNamedIn }: SiteItem<Answer>,
): boolean {
  if (formerAnswer) {
    return isNamedIn(formerAnswer as Answer);
  }

  return (
    !!isUncertain &&
    isAlike &&
    timecreated > (onItsWay?.left ?? created / 1000) - CLOCK_SLACK &&
    !otherAnswers?.some((answer) => isNamedIn(answer as Answer))
  );
}
