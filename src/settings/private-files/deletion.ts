/*
 * Deletes private files from the site and then their copies from the device. It asks first,
 * collects the files inside chosen folders, deletes on the site, tells the caller and clears the
 * copies. Errors are shown here and not passed on, so callers learn of success through onDeleted
 * only.
 */
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreFilepool } from '@/services/files/filepool';
import { Translate } from '@/services/lang/translate';
import { escapeMarkup } from '@/services/text/typed-text';
import { CoreUtils } from '@/services/util/utils';
import { AddonPrivateFiles } from './private-files';
import type { AddonPrivateFilesEntry } from './private-files.contract';

/** Deletes files on the site, after asking, and what this device has of them. */
export async function deleteFiles(
  files: AddonPrivateFilesEntry[],
  siteId: string,
  onDeleted: () => void,
): Promise<void> {
  // The list must not be empty: destructuring the first entry would throw.
  const [{ filename }] = files;
  const isOne = files.length === 1;
  try {
    await CoreDomUtils.showDeleteConfirm(
      isOne ? 'core.confirmremoveselectedfile' : 'core.confirmremoveselectedfiles',
      { filename: escapeMarkup(filename) },
    );
  } catch {
    // A rejected confirmation counts as a no and ends quietly.
    return;
  }

  const loading = await CoreLoadings.show('core.deleting', true);
  try {
    // Has to come before the deletion, because the contents of a folder can't be listed once it is
    // gone.
    const copies = await findFilesIn(files, siteId);
    await AddonPrivateFiles.deleteFiles(files, siteId);
    onDeleted();
    // Each deleteCopy shows its own error, so one failing copy doesn't stop the success message.
    await Promise.all(copies.map((copy) => deleteCopy(copy, siteId)));
    const what = isOne
      ? filename
      : `${files.length} ${Translate.instant('addon.privatefiles.files')}`;
    void CoreToasts.show({
      message: Translate.instant('core.filedeletedsuccessfully', { filename: what }),
    });
  } catch (error) {
    void CoreDomUtils.showErrorModalDefault(error, 'core.errordeletefile', true);
  } finally {
    await loading.dismiss();
  }
}

/** Takes a file from this device. The site keeps it. */
export async function deleteCopy(
  { fileurl }: AddonPrivateFilesEntry,
  siteId: string,
): Promise<void> {
  try {
    if (fileurl) {
      await CoreFilepool.removeFileByUrl(siteId, fileurl);
    }
  } catch (error) {
    await CoreDomUtils.showErrorModalDefault(error, 'core.errordeletefile', true);
  }
}

/** The files of the list and of its folders, as far as they are known. */
async function findFilesIn(
  entries: AddonPrivateFilesEntry[],
  siteId: string,
): Promise<AddonPrivateFilesEntry[]> {
  // Folders are replaced by their contents at any depth. One that can't be read counts as empty.
  const found = await Promise.all(
    entries.map(async (entry) =>
      entry.isdir
        ? findFilesIn(
            await CoreUtils.ignoreErrors(AddonPrivateFiles.getFiles(entry, 'my', { siteId }), []),
            siteId,
          )
        : [entry],
    ),
  );

  // One level is enough, since each inner call has already flattened its own result.
  return found.flat();
}
