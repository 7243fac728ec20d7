import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { CoreFile } from '@/services/files/file';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';

/** As much as somebody may write before the next start, in bytes. */
const NEEDED = 100_000;
const TRIAL = 'tmp/trial/room';

/** Tells when this device has no room for what people write, and leads to the downloads that can be deleted. */
export async function warnIfFull(): Promise<void> {
  if (!CoreFile.isAvailable() || (await hasRoom())) {
    return;
  }

  await CoreDomUtils.showAlertWithOptions({
    header: Translate.instant('core.settings.devicefull'),
    message: Translate.instant('core.settings.devicefulltext'),
    buttons: [
      { text: Translate.instant('core.settings.notnow'), role: 'cancel' },
      {
        text: Translate.instant('core.settings.deletedownloads'),
        handler: () =>
          void (CoreSites.getCurrentSiteId()
            ? CoreNavigator.navigateToSitePath('storage')
            : CoreNavigator.navigate('/settings/spaceusage')),
      },
    ],
  });
}

async function hasRoom(): Promise<boolean> {
  try {
    await CoreFile.writeFile(TRIAL, new ArrayBuffer(NEEDED));
    await CoreFile.removeFile(TRIAL);

    return true;
  } catch (error) {
    // Whatever else goes wrong, it is no help to delete downloads.
    return !(error instanceof CoreError);
  }
}
