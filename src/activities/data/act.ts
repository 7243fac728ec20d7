import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { AddonModDataSync, APPROVAL, DELETION, ENTRY } from './data-sync';
import type { AddonModDataRecord } from './data.contract';
import { titleOf } from './search/find';
import type { AddonModDataShownEntry } from './shown-entry';

/** Deletes an entry, or says what a teacher thinks of it. Answers whether that was done, or will be. */
export async function actOn(
  entry: AddonModDataShownEntry,
  action: 'delete' | 'approve' | 'disapprove',
  { id: instance, fields }: AddonModDataRecord,
): Promise<boolean> {
  const siteId = CoreSites.getCurrentSiteId();
  const id = String(entry.id);
  const data = { entryId: entry.id, title: titleOf(entry.contents, fields) };
  if (action !== 'delete') {
    const approve = action === 'approve';

    return !!(await AddonModDataSync.save(APPROVAL, { id, instance, data: { ...data, approve } }));
  }

  const asking = CoreDomUtils.showDeleteConfirm('addon.mod_data.confirmdelete', { $a: data.title });
  if (!(await CoreUtils.promiseWorks(asking))) {
    return false;
  }
  // It may have been sent while somebody made up their mind.
  const { itemId = id } = (await CoreOfflineSend.getOutcome(ENTRY, siteId, id)) ?? {};
  const entryId = Number(itemId);
  if (entryId > 0) {
    const deletion = { id: itemId, instance, data: { ...data, entryId } };

    return !!(await AddonModDataSync.save(DELETION, deletion));
  }
  await CoreOfflineSend.discard(ENTRY, siteId, id);
  AddonModDataSync.announce(instance, siteId);

  return true;
}
