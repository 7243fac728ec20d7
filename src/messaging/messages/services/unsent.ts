import { CoreOfflineSend } from '@/services/sync/offline-send';
import { readBegun } from '@/ui/item-editor/item-draft';
import { MESSAGE } from './offline';

/** The last text that somebody has written to a person or group, and that the site doesn't have. */
export interface AddonMessagesUnsent {
  text: string;
  /** It stands in the box, and was never sent. */
  isDraft?: boolean;
  /** Why the site has refused it. */
  problem?: string | null;
  /** When the last one that waits was written, in seconds. */
  time?: number;
}

/** What the lists show of unsent texts, by exchange (see `exchangeOf`). A draft counts more than what waits by itself. */
export async function readUnsent(siteId: string): Promise<Map<string, AddonMessagesUnsent>> {
  const [waiting, begun] = await Promise.all([
    CoreOfflineSend.getEntries(MESSAGE, siteId),
    readBegun<{ text: string }>(MESSAGE, siteId),
  ]);
  const unsent = new Map<string, AddonMessagesUnsent>(
    waiting.map(({ group, data, problem, created }) => [
      group,
      { text: data.text, problem, time: Math.floor(created / 1000) },
    ]),
  );
  for (const [exchange, { text }] of begun) {
    if (text?.trim()) {
      unsent.set(exchange, { ...unsent.get(exchange), text, isDraft: true });
    }
  }

  return unsent;
}

/**
 * The list with the newest last message first. What is on its way is newer than all that the site has told, whatever the clock
 * of this device says.
 */
export function byTime<Item>(
  items: Item[],
  /** When the last message was written, in seconds, and what is unsent. */
  lastOf: (item: Item) => { date?: number; unsent?: AddonMessagesUnsent },
): Item[] {
  const rows = items.map((item) => {
    const { date = 0, unsent: { time = 0, problem } = { text: '' } } = lastOf(item);

    return { item, isLeaving: time > 0 && !problem, time: Math.max(date, time) };
  });

  return rows
    .sort((a, b) => Number(b.isLeaving) - Number(a.isLeaving) || b.time - a.time)
    .map(({ item }) => item);
}
