import { type CoreDeletedItem, deletionOf } from './item-deletion';
import { CoreOfflineSend } from './offline-send';
import type { CoreOfflineEntry } from './offline-store';
import type { CoreOfflineWork } from './offline-work';
import { withChanges, withDeletions } from './with-unsent';

/** What waits on this device of the items that people write. */
export interface CoreUnsentItems<Data> {
  /** New ones, and changes. */
  written: CoreOfflineEntry<Data>[];
  /** New ones that somebody has given up while the site may have them. */
  givenUp: CoreOfflineEntry<Data>[];
  deletions: CoreOfflineEntry<CoreDeletedItem>[];
}

/** Reads what waits, with the deletions of such items. */
export async function getUnsentItems<Data>(
  work: CoreOfflineWork<Data>,
  siteId: string,
  group?: string,
): Promise<CoreUnsentItems<Data>> {
  const [written, givenUp, deletions] = await Promise.all([
    CoreOfflineSend.getEntries(work, siteId, group),
    CoreOfflineSend.getGivenUp(work, siteId, group),
    work.deletion ? CoreOfflineSend.getEntries(deletionOf(work), siteId, group) : [],
  ]);

  // A new item that is to be deleted, though the site has only a former version of it, is no new one any more.
  const idOf = ({ id, formerAnswer }: CoreOfflineEntry<Data>) => {
    const itemId = formerAnswer ? work.getItemId?.(formerAnswer, id) : undefined;

    return deletions.find((deletion) => deletion.id === String(itemId))?.id ?? id;
  };

  return { written: written.map((entry) => ({ ...entry, id: idOf(entry) })), givenUp, deletions };
}

/** Shows each item as it will be: with the change that waits for it, and marked when it is to be deleted. */
export const withUnsent = <Item extends { id?: number }, Data, Shown extends { id?: number }>(
  items: Item[],
  { written, deletions }: CoreUnsentItems<Data>,
  show: (item: Item, change?: CoreOfflineEntry<Data>) => Shown,
) => withDeletions(withChanges(items, written, show), deletions);
