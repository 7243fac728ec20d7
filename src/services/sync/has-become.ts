import type { CoreOfflineEntry } from './offline-store';

/** By how many seconds the clocks of device and site may differ. */
const CLOCK_SLACK = 600;

/**
 * Whether an item of the site is what a new entry has become that still waits here, as the site's answer is late or lost.
 * `isAlike` says whether the item has the entry's author and name, `isNamedIn` whether an answer of the site names it.
 */
export function hasBecome<Answer>(
  { isUncertain, formerAnswer, created }: CoreOfflineEntry,
  item: { timecreated: number; isAlike: boolean; isNamedIn(answer: Answer): boolean },
): boolean {
  if (formerAnswer) {
    return item.isNamedIn(formerAnswer as Answer);
  }

  return !!isUncertain && item.isAlike && item.timecreated > created / 1000 - CLOCK_SLACK;
}
