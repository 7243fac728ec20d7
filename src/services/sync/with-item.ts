import type { SiteChangeBase } from './change-base.contract';

/**
 * A list of the site with one item as it is now: in its place, or else as the first one. `update` gets it as it was there, and
 * answers nothing when it doesn't belong into the list. Answers the same list where nothing changes.
 */
export function withItem<Item extends { id: number }>(
  items: Item[],
  id: number,
  update: (former?: Item) => Item | undefined,
): Item[] {
  const former = items.find((item) => item.id === id);
  const now = update(former);
  if (now === former) {
    return items;
  }

  return former
    ? items.flatMap((item) => (item === former ? (now ?? []) : item))
    : [now!, ...items];
}

/**
 * An item after somebody has written it: a new one, which has `blank` beside its text, or a change. Nothing for the change of
 * one that isn't there. Where the site has told of a later version, that one stays; the one that the change builds on is none,
 * however slow the clock of this device.
 */
export function asWritten<Item extends { timemodified?: number }>(
  former: Item | undefined,
  { isNew, time, data }: { isNew: boolean; time: number; data: Partial<SiteChangeBase> },
  text: Partial<Item>,
  blank: Item,
): Item | undefined {
  const timemodified = Math.max(time, data.timemodified ?? 0);
  if (!former) {
    return isNew ? { ...blank, ...text, timemodified } : undefined;
  }

  return (former.timemodified ?? 0) > timemodified ? former : { ...former, ...text, timemodified };
}
