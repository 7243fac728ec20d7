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
 * one that isn't there. The site has just taken it: no other version is later, whatever the clock of this device says.
 */
export function asWritten<Item extends { timemodified?: number }>(
  former: Item | undefined,
  { isNew, time }: { isNew: boolean; time: number },
  text: Partial<Item>,
  blank: Item,
): Item | undefined {
  if (!former) {
    return isNew ? { ...blank, ...text, timemodified: time } : undefined;
  }

  return { ...former, ...text, timemodified: Math.max(time, former.timemodified ?? 0) };
}
