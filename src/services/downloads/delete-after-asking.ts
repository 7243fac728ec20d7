import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';

/** Deletes downloads if the person wants it, and tells when it fails. `question` is the key of a text about `name`. */
export async function deleteAfterAsking(
  question: string,
  name: string,
  remove: () => Promise<unknown>,
): Promise<void> {
  try {
    await CoreDomUtils.showDeleteConfirm(question, { name });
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
