import { CoreOfflineSend } from '@/services/sync/offline-send';
import { CoreEditorDrafts } from '@/ui/rich-text-editor/drafts';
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
  const prefix = `${MESSAGE.name} new `;
  const [waiting, drafts] = await Promise.all([
    CoreOfflineSend.getEntries(MESSAGE, siteId),
    CoreEditorDrafts.find(siteId, prefix),
  ]);
  const unsent = new Map<string, AddonMessagesUnsent>(
    waiting.map(({ group, data, problem }) => [group, { text: data.text, problem }]),
  );
  for (const { id, text } of drafts) {
    const { input } = JSON.parse(text) as { input: { text?: string } };
    if (input.text?.trim()) {
      unsent.set(id.slice(prefix.length), { text: input.text, isDraft: true });
    }
  }

  return unsent;
}
