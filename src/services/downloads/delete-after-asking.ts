import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import type { StoredSize } from '@/services/files/stored-sizes';
import { Translate } from '@/services/lang/translate';
import { CoreText } from '@/services/text/text';

/**
 * Deletes downloads if the person wants it, and tells when it fails. `question` is the key of a text about `name`. What is
 * known of their size tells how much room that brings.
 */
export async function deleteAfterAsking(
  question: string,
  name: string,
  size: StoredSize | undefined,
  remove: () => Promise<unknown>,
): Promise<void> {
  const texts = [Translate.instant(question, { name }), ...(size ? describeGain(size) : [])];
  try {
    await CoreDomUtils.showConfirm(
      texts.join(' '),
      undefined,
      Translate.instant('core.delete'),
      undefined,
      { isDestructive: true },
    );
  } catch {
    return;
  }
  const loading = await CoreLoadings.show('core.deleting', true);
  try {
    await remove();
  } catch (error) {
    void CoreDomUtils.showErrorModalDefault(error, 'core.errordeletefile', true);
  } finally {
    await loading.dismiss();
  }
}

function describeGain({ size, freed }: StoredSize): string[] {
  const gain = Translate.instant('addon.storagemanager.frees', {
    size: CoreText.bytesToSize(freed, 1),
  });
  const rest = Translate.instant('addon.storagemanager.sharedfilesstay');

  return size ? [gain, ...(freed < size ? [rest] : [])] : [];
}
