import { CoreToasts } from '@/services/dialogs/toasts';
import { Translate } from '@/services/lang/translate';
import { requireGone } from '@/services/sites/failures';
import type { SiteDone, SiteFunctionName } from '@/services/sites/protocol.contract';
import { siteIdOf } from './item-ids';
import { CoreOfflineSend, type CoreSendResult, type CoreToSend } from './offline-send';
import type { CoreAnyOfflineWork, CoreOfflineWork } from './offline-work';

/** An item that is to be deleted. Its deletion waits under the item's own id. */
export interface CoreDeletedItem {
  /** What it is called where people read what waits. */
  title?: string;
}

type Write = (name: SiteFunctionName, params: object) => Promise<SiteDone>;

/** The work that deletes what another one sends. */
export function deletionOf(work: CoreAnyOfflineWork): CoreOfflineWork<CoreDeletedItem> {
  const { name, function: wsFunction, idName, updateAnswers } = work.deletion!;

  return {
    name,
    updateAnswers,
    getTitle: ({ title }) => (title ? Translate.instant('core.deletionof', { $a: title }) : ''),
    async send({ site, id, ...sending }) {
      const write = sending.write as unknown as Write;
      await requireGone(write(wsFunction, { [idName]: siteIdOf(id) }));
      // A change of it has nowhere to go any more.
      await CoreOfflineSend.drop(work, site.id, id);
    },
  };
}

/**
 * Deletes an item, and gives up one that the site doesn't have yet. `send` sends the deletion or stores it, and answers
 * nothing when the site refuses it. `onNews` has the screens read again when the site had the item after all.
 */
export async function deleteItem(
  work: CoreAnyOfflineWork,
  { siteId, id, title }: { siteId: string; id: string; title?: string },
  send: (
    deletion: CoreOfflineWork<CoreDeletedItem>,
    toSend: { siteId: string; id: string; data: CoreDeletedItem },
  ) => Promise<CoreSendResult<unknown> | undefined>,
  onNews?: CoreToSend<unknown>['onNews'],
): Promise<CoreSendResult<unknown> | undefined> {
  // It may have been sent while somebody made up their mind.
  const findOnSite = async () =>
    siteIdOf((await CoreOfflineSend.getOutcome(work, siteId, id))?.itemId ?? id);
  let itemId = await findOnSite();
  if (!itemId) {
    await CoreOfflineSend.discard(work, siteId, id, onNews, true);
    // Its answer may have come in this very moment.
    itemId = await findOnSite();
  }
  const result: CoreSendResult<unknown> | undefined = itemId
    ? await send(deletionOf(work), { siteId, id: String(itemId), data: { title } })
    : { state: 'sent', answer: undefined };
  if (result?.state === 'sent') {
    void CoreToasts.announce('core.deleted');
  }

  return result;
}

/** Keeps an item whose deletion waits. */
export async function restoreItem(
  work: CoreAnyOfflineWork,
  siteId: string,
  id: string,
): Promise<void> {
  await CoreOfflineSend.discard(deletionOf(work), siteId, id);
}
