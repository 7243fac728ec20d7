import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreFilter } from '@/services/text/filter';
import { escapeMarkup } from '@/services/text/typed-text';
import { CoreUtils } from '@/services/util/utils';

/** Asks whether an account should leave this device, and tells what is lost with it. Fails when somebody rather keeps it. */
export async function confirmRemoval(siteId: string): Promise<void> {
  const [[{ fullname, siteName }], count] = await Promise.all([
    CoreSites.getSites([siteId]),
    countWritten(siteId),
  ]);
  const options = { clean: true, singleLine: true, filter: false };
  const sitename = await CoreFilter.formatText(siteName, options, [], siteId);
  const names = { fullname: escapeMarkup(fullname), sitename: escapeMarkup(sitename) };
  const loss = count
    ? `<p><strong>${Translate.instant('core.login.unsentlost', { count })}</strong></p>`
    : '';

  await CoreDomUtils.showConfirm(
    Translate.instant('core.login.confirmdeletesite', names) + loss,
    undefined,
    Translate.instant('core.delete'),
    undefined,
    { isDestructive: true },
  );
}

/** What the site doesn't have, whether it was saved or only begun. */
async function countWritten(siteId: string): Promise<number> {
  const [{ findUnsent }, { CoreOfflineSend }, { nameUnsaved }] = await Promise.all([
    import('@/services/sync/left-unsent'),
    import('@/services/sync/offline-send'),
    import('@/ui/item-editor/item-draft'),
  ]);
  // Browsers that were killed bring back what former pages have left behind, though it was stored and sent since.
  await CoreUtils.ignoreErrors(CoreOfflineSend.storeLeftBehind(siteId));

  return new Set([...(await findUnsent(siteId)), ...(await nameUnsaved(siteId))]).size;
}
