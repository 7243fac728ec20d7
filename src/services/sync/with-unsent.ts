import { hasBecome, type SiteItem } from './has-become';
import type { CoreDeletedItem } from './item-deletion';
import { siteIdOf } from './item-ids';
import type { CoreOfflineEntry } from './offline-store';
import type { CoreUnsentItems } from './unsent-items';

/*
 * What people write shows as the site has it, with what waits on this device: `newOf(written)` comes first, then the site's
 * items `withoutNew`, which are the same ones or were given up, and `withChanges`.
 */

/** What the site's own items lack, the newest first. */
export const newOf = <Data>(unsent: CoreOfflineEntry<Data>[]): CoreOfflineEntry<Data>[] =>
  unsent.filter(({ id }) => !siteIdOf(id)).reverse();

/**
 * Leaves out the items that still wait here as new ones, as the site's answer is late or lost, and those that were given up
 * then. `compare` says what an item has in common with something that somebody has written.
 */
export function withoutNew<Item, Data, Answer>(
  items: Item[],
  { written, givenUp }: Pick<CoreUnsentItems<Data>, 'written' | 'givenUp'>,
  compare: (item: Item, written: Data) => SiteItem<Answer>,
): Item[] {
  const added = [...newOf(written), ...givenUp];
  const isAmong = (item: Item) =>
    added.some((entry) => hasBecome(entry, compare(item, entry.onItsWay?.data ?? entry.data)));

  return items.filter((item) => !isAmong(item));
}

/** Shows each item with the change that waits for it, if there is one. */
export function withChanges<Item extends { id?: number }, Data, Shown>(
  items: Item[],
  unsent: CoreOfflineEntry<Data>[],
  show: (item: Item, change?: CoreOfflineEntry<Data>) => Shown,
): Shown[] {
  const changes = new Map(unsent.map((entry) => [entry.id, entry]));

  return items.map((item) => show(item, changes.get(String(item.id))));
}

/**
 * Marks the items whose deletion waits. They stay in sight, as the site may refuse it and people can keep them, but nobody
 * changes them meanwhile.
 */
export function withDeletions<Item extends { id?: number }>(
  items: Item[],
  deletions: CoreOfflineEntry<CoreDeletedItem>[],
): (Item & { deletion?: CoreOfflineEntry<CoreDeletedItem> })[] {
  const byId = new Map(deletions.map((entry) => [entry.id, entry]));

  return items.map((item) => {
    const deletion = byId.get(String(item.id));

    return deletion ? { ...item, canedit: false, deletion } : item;
  });
}
