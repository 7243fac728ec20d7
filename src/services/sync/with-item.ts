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
