import type { CoreDeletedItem } from './item-deletion';
import { type CoreAnyItemList, itemsIn, writtenAs } from './item-list';
import type { CoreOfflineEntry } from './offline-store';
import type { CoreAnyOfflineWork } from './offline-work';
import { getOwnAuthor } from './own-author';
import { getUnsentItems } from './unsent-items';
import { newOf, withChanges, withDeletions, withoutNew } from './with-unsent';
import type { SiteActivityWithItems, SiteWrittenItem } from './written-item.contract';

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

/** The work of items that come with their activity. */
export type CoreListedWork = CoreAnyOfflineWork & { list: CoreAnyItemList };

/** Joins the items that have come with an activity with what waits for them on this device. */
export async function getShownItems<Item extends SiteWrittenItem>(
  activity: SiteActivityWithItems,
  work: CoreListedWork,
  siteId: string,
): Promise<CoreShownItems<CoreShownItem<Item>>> {
  const { list } = work;
  const waiting = await getUnsentItems(work, siteId, String(activity.id));
  const { written, givenUp, deletions } = waiting;
  const author = await getOwnAuthor(siteId);
  const added = newOf(written).map((entry) => ({
    ...list.blank(activity as never),
    ...writtenAs(list, entry),
    ...author,
    id: 0,
    slug: entry.id,
    timecreated: Math.floor(entry.created / 1000),
    timemodified: Math.floor(entry.saved / 1000),
    canedit: true,
    unsent: entry,
  }));
  const compare = (item: SiteWrittenItem, own: unknown) => ({
    timecreated: item.timecreated,
    isAlike: item.userid === author.userid && work.getTitle?.(item) === work.getTitle?.(own),
    isNamedIn: (answer: unknown) => work.getItemId?.(answer, '') === item.id,
  });
  // Nobody writes into what will be gone.
  const items = withoutNew(itemsIn(list, activity), { written: [], givenUp }, compare);
  const once = withoutNew(items, waiting, compare);
  const others = withChanges(items, written, (item, change) => ({
    ...item,
    slug: String(item.id),
    onSite: item,
    isTwin: !once.includes(item),
    ...(change && {
      ...writtenAs(list, change),
      timemodified: Math.floor(change.saved / 1000),
      unsent: change,
    }),
  }));

  // The compiler has checked their parts where the work was declared.
  return { added, others: withDeletions(others, deletions) } as object as CoreShownItems<
    CoreShownItem<Item>
  >;
}
