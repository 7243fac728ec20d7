import type { CoreUnsentWork } from './sync-base';

/** What can't be sent without a piece of work, among all that waits. */
export function followersOf(
  { work, entry }: CoreUnsentWork,
  unsent: CoreUnsentWork[],
): CoreUnsentWork[] {
  const sequence = work.getSequence?.(entry.data);
  const place = unsent.findIndex(
    (other) => other.work.name === work.name && other.entry.id === entry.id,
  );

  return sequence === undefined || place < 0
    ? []
    : unsent
        .slice(place + 1)
        .filter((other) => other.work.getSequence?.(other.entry.data) === sequence);
}
