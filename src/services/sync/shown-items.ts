import type { CoreDeletedItem } from './item-deletion';
import type { CoreOfflineWork } from './offline-send';
import type { CoreOfflineEntry } from './offline-store';
import { getOwnAuthor } from './own-author';
import { getUnsentItems } from './unsent-items';
import { newOf, withChanges, withDeletions, withoutNew } from './with-unsent';
import type { SiteWrittenItem } from './written-item.contract';

/** An item as somebody sees it: as the site has it, with what waits on this device. */
export type CoreShownItem<Item = SiteWrittenItem> = Item & {
  /** What names it in the paths of its screens. */
  slug: string;
  /** There when the site doesn't have it yet, or not as it is now. */
  unsent?: CoreOfflineEntry;
  /** There when it will be deleted once the site can be reached, with the reason of a refusal. */
  deletion?: CoreOfflineEntry<CoreDeletedItem>;
  /** As the site has it, without a change that waits; nothing for a new one. */
  onSite?: Item;
  /** Whether it is there as a new one, too, as the site's answer is late or lost. Lists leave it out. */
  isTwin?: boolean;
};

export interface CoreShownItems<Item> {
  /** Those that the site doesn't have yet, the newest one first. */
  added: Item[];
  others: Item[];
}

/** How what waits becomes an item. */
export interface CoreItemParts<Item, Data, Text> {
  /** What somebody has written, as items have it. */
  textOf(unsent: CoreOfflineEntry<Data>): Text;
  /** What tells an item from others of its author, as `getTitle` of the work does. */
  titleOf(item: Item): string;
  /** What a new item has beside that. */
  blank: Omit<Item, keyof SiteWrittenItem | keyof NoInfer<Text>>;
}

/** Joins items of the site, all of which have come at once, with what waits for them on this device. */
export async function getShownItems<
  Item extends SiteWrittenItem,
  Data,
  Answer,
  Text extends object,
>(
  items: Item[],
  /** How an item is sent: an `itemWork`. */
  work: CoreOfflineWork<Data, Answer>,
  /** The account, and the activity's own id. */
  { siteId, group }: { siteId: string; group: number },
  { textOf, titleOf, blank }: CoreItemParts<Item, Data, Text>,
): Promise<CoreShownItems<CoreShownItem<Omit<Item, keyof Text> & Text>>> {
  const { written: unsent, deletions } = await getUnsentItems(work, siteId, String(group));
  const author = await getOwnAuthor(siteId);
  const added = newOf(unsent).map((entry) => ({
    ...blank,
    ...textOf(entry),
    ...author,
    id: 0,
    slug: entry.id,
    timecreated: Math.floor(entry.created / 1000),
    timemodified: Math.floor(entry.saved / 1000),
    canedit: true,
    unsent: entry,
  }));
  const once = withoutNew(items, unsent, (item, written) => ({
    timecreated: item.timecreated,
    isAlike: item.userid === author.userid && titleOf(item) === work.getTitle?.(written),
    isNamedIn: (answer: Answer) => work.getItemId?.(answer, '') === item.id,
  }));
  const others = withChanges(items, unsent, (item, change) => ({
    ...item,
    slug: String(item.id),
    onSite: item,
    isTwin: !once.includes(item),
    ...(change && {
      ...textOf(change),
      timemodified: Math.floor(change.saved / 1000),
      unsent: change,
    }),
  }));

  // The compiler can't tell what is left of an item without its text.
  return {
    added,
    others: withDeletions(others, deletions),
  } as object as CoreShownItems<CoreShownItem<Omit<Item, keyof Text> & Text>>;
}
