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
}

/** What the lists show of unsent texts, by exchange (see `exchangeOf`). A draft counts more than what waits by itself. */
export async function readUnsent(siteId: string): Promise<Map<string, AddonMessagesUnsent>> {
  const [waiting, begun] = await Promise.all([
    CoreOfflineSend.getEntries(MESSAGE, siteId),
    readBegun<{ text: string }>(MESSAGE, siteId),
  ]);
  const unsent = new Map<string, AddonMessagesUnsent>(
    waiting.map(({ group, data, problem }) => [group, { text: data.text, problem }]),
  );
  for (const [exchange, { text }] of begun) {
    if (text?.trim()) {
      unsent.set(exchange, { text, isDraft: true });
    }
  }

  return unsent;
}
