import { Injectable } from '@angular/core';

import { FilePicker } from '@/platform/file-picker';
import { CoreNetwork } from '@/platform/network';
import { makeSingleton } from '@/platform/singleton';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreCanceledError, CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import type { SiteUploadedFile } from '@/services/sites/protocol.contract';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import type { CoreLocalFile } from '@/services/util/utils';
import { CoreFile } from './file';
import { type CoreFileSource, findFileSources } from './file-sources';
import { CoreFileUploader } from './file-uploader';
import { CoreMimetypeUtils } from './mimetype-utils';

const MEGABYTE = 1024 * 1024;

/** Has people choose files, and asks before much is sent. */
@Injectable({ providedIn: 'root' })
export class CoreFileUploaderHelperProvider {
  /** Lets somebody choose a file, and keeps it until its form is done. -1 means no limit. The device may still read it. */
  async selectFile(
    maxSize: number,
    allowOffline: boolean,
    _title?: string,
    mimetypes: string[] = [],
  ): Promise<CoreLocalFile> {
    this.checkConnection(allowOffline);
    const source = await this.chooseSource();
    const file = await (source === 'device'
      ? this.pickFromDevice(mimetypes)
      : source?.pick(mimetypes));
    if (!file) {
      throw new CoreCanceledError();
    }

    return this.takeFile(file, maxSize, mimetypes);
  }

  /** The same for a file that came another way, such as one that was dropped. Fails with what is wrong with it. */
  async takeFile(file: File, maxSize: number, mimetypes?: string[]): Promise<CoreLocalFile> {
    const problem =
      CoreFileUploader.isInvalidMimetype(mimetypes, file.name) ??
      CoreFileUploader.getSizeProblem(file.size, maxSize);
    if (problem) {
      throw new CoreError(problem);
    }

    return CoreFile.takeTemporarily(file);
  }

  /** Lets somebody choose a file and sends it at once. The answer names the draft area that it lies in. */
  async selectAndUploadFile(
    maxSize: number,
    title?: string,
    mimetypes?: string[],
  ): Promise<SiteUploadedFile> {
    const site = CoreSites.getRequiredCurrentSite();
    const file = await this.selectFile(maxSize, false, title, mimetypes);
    try {
      const content = await CoreFile.readFile(file);
      await this.confirmUploadFile(content.size);
      const loading = await CoreLoadings.show('core.fileuploader.uploading', true);
      try {
        return await site.upload(0, file.name, content);
      } finally {
        await loading.dismiss();
      }
    } finally {
      await CoreFileUploader.clearTmpFiles([file]);
    }
  }

  /** Asks before an upload that is large for the connection, or always. -1 stands for a size that isn't known. */
  async confirmUploadFile(
    size: number,
    alwaysConfirm = false,
    allowOffline = false,
  ): Promise<void> {
    this.checkConnection(allowOffline);
    const isLimited = CoreNetwork.isNetworkAccessLimited();
    const isLarge = size > (isLimited ? 2 : 20) * MEGABYTE;
    if (!CoreNetwork.isOnline() || !(alwaysConfirm || isLarge)) {
      return;
    }

    const question =
      size > 0
        ? Translate.instant('core.fileuploader.confirmuploadfile', {
            $a: CoreText.bytesToSize(size, 1),
          })
        : Translate.instant('core.areyousure');
    const cost = isLimited ? ` ${Translate.instant('core.downloadusesmobiledata')}` : '';
    await CoreDomUtils.showConfirm(question + cost, undefined, Translate.instant('core.send'));
  }

  /** With nothing beside the device's own files, there is nothing to ask. */
  private async chooseSource(): Promise<CoreFileSource | 'device' | undefined> {
    const sources = await findFileSources();
    if (!sources.length) {
      return 'device';
    }
    const { CoreChooseFileSourceComponent } = await import('./choose-source');

    return CoreModals.openSheet(CoreChooseFileSourceComponent, { sources });
  }

  private pickFromDevice(mimetypes: string[]): Promise<File | undefined> {
    // Not every system knows the names of all types.
    const extensions = mimetypes.flatMap((type) => CoreMimetypeUtils.getExtension(type) ?? []);

    return FilePicker.pick([...mimetypes, ...extensions.map((name) => `.${name}`)]);
  }

  private checkConnection(allowOffline: boolean): void {
    if (!allowOffline && !CoreNetwork.isOnline()) {
      throw new CoreError(Translate.instant('core.fileuploader.errormustbeonlinetoupload'));
    }
  }
}

export const CoreFileUploaderHelper = makeSingleton(CoreFileUploaderHelperProvider);
