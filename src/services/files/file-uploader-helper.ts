import { Injectable } from '@angular/core';

import { FilePicker } from '@/platform/file-picker';
import { CoreNetwork } from '@/platform/network';
import { makeSingleton } from '@/platform/singleton';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreCanceledError, CoreError, CoreWSError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import type { SiteUploadedFile } from '@/services/sites/protocol.contract';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import type { CoreLocalFile } from '@/services/util/utils';
import { CoreFile } from './file';
import { type CoreFileSource, findFileSources } from './file-sources';
import { CoreFileUploader } from './file-uploader';
import { CoreMimetypeUtils } from './mimetype-utils';
import { type RefusedFile, tellRefused } from './refused-files';

const MEGABYTE = 1024 * 1024;

/** Which files a form takes. */
export interface CoreFileLimits {
  /** In bytes; any when -1. */
  maxSize: number;
  /** In bytes, for all of them together; any when absent. */
  room?: number;
  /** Any when absent. */
  mimetypes?: string[];
  /** How many it can have; any number when absent. */
  most?: number;
  /** How many it has. */
  present?: number;
}

/** Has people choose files, and asks before much is sent. */
@Injectable({ providedIn: 'root' })
export class CoreFileUploaderHelperProvider {
  /** Lets somebody choose a file, and keeps it until its form is done. -1 means no limit. The device may still read it. */
  async selectFile(
    maxSize: number,
    allowOffline: boolean,
    _title?: string,
    mimetypes?: string[],
  ): Promise<CoreLocalFile> {
    const [file] = await this.choose(allowOffline, mimetypes);

    return this.takeFile(file, maxSize, mimetypes);
  }

  /** The same for several at once, where more than one fits. */
  async selectFiles(limits: CoreFileLimits, allowOffline: boolean): Promise<CoreLocalFile[]> {
    return this.takeFiles(await this.chooseSeveral(limits, allowOffline), limits);
  }

  /** Keeps files that came another way, such as those that were dropped. People read which don't fit, and why. */
  async takeFiles(files: File[], limits: CoreFileLimits): Promise<CoreLocalFile[]> {
    const { taken, refused } = this.takeFitting(files, limits);
    if (refused.length) {
      void tellRefused(refused);
    }

    return taken;
  }

  /** Lets somebody choose a file and sends it at once. The answer names the draft area that it lies in. */
  async selectAndUploadFile(
    maxSize: number,
    title?: string,
    mimetypes?: string[],
  ): Promise<SiteUploadedFile> {
    // Another account may be in use once the file is chosen.
    const site = CoreSites.getRequiredCurrentSite();
    const file = await this.selectFile(maxSize, false, title, mimetypes);

    return this.upload([file], ([content]) => site.upload(0, file.name, content));
  }

  /**
   * The same for several, each in a draft area of its own, from which `take` has the site take it. People read which ones
   * haven't arrived, and why. Fails when none has.
   */
  async selectAndUploadFiles(
    limits: CoreFileLimits,
    take: (uploaded: SiteUploadedFile) => Promise<unknown>,
  ): Promise<void> {
    const site = CoreSites.getRequiredCurrentSite();
    const chosen = await this.chooseSeveral(limits, false);
    const { taken, refused } = this.takeFitting(chosen, limits);
    const readable: CoreLocalFile[] = [];
    for (const file of taken) {
      // Those of a cloud may be out of reach.
      await CoreFile.readFile(file).then(
        () => readable.push(file),
        (error: unknown) => refused.push({ name: file.name, error }),
      );
    }
    if (readable.length) {
      const send = async (file: File) => take(await site.upload(0, file.name, file));
      const failed = await this.upload(readable, (contents) => sendEach(contents, send));
      if (failed.length && chosen.length === 1) {
        throw failed[0].error;
      }
      refused.push(...failed);
    }
    if (refused.length) {
      void tellRefused(refused);
    }
    if (refused.length === chosen.length) {
      throw new CoreCanceledError();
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

  private chooseSeveral(
    { mimetypes, most = Infinity, present = 0 }: CoreFileLimits,
    allowOffline: boolean,
  ): Promise<File[]> {
    return this.choose(allowOffline, mimetypes, most - present > 1);
  }

  private async choose(
    allowOffline: boolean,
    mimetypes: string[] = [],
    isMultiple = false,
  ): Promise<File[]> {
    this.checkConnection(allowOffline);
    const source = await this.chooseSource();
    const files =
      source === 'device'
        ? await this.pickFromDevice(mimetypes, isMultiple)
        : source && [await source.pick(mimetypes)];
    if (!files?.length) {
      throw new CoreCanceledError();
    }

    return files;
  }

  /** Asks before much is sent, and shows that it is under way. The files go afterwards. */
  private async upload<Result>(
    files: CoreLocalFile[],
    send: (contents: File[]) => Promise<Result>,
  ): Promise<Result> {
    try {
      const contents = await Promise.all(files.map((file) => CoreFile.readFile(file)));
      await this.confirmUploadFile(contents.reduce((sum, { size }) => sum + size, 0));
      const loading = await CoreLoadings.show('core.fileuploader.uploading', true);
      try {
        return await send(contents);
      } finally {
        await loading.dismiss();
      }
    } finally {
      await CoreFileUploader.clearTmpFiles(files);
    }
  }

  /** Keeps those that a form takes, and says what is wrong with the others. */
  private takeFitting(
    files: File[],
    limits: CoreFileLimits,
  ): { taken: CoreLocalFile[]; refused: RefusedFile[] } {
    const { maxSize, mimetypes, most = Infinity, present = 0 } = limits;
    let { room = Infinity } = limits;
    const taken: CoreLocalFile[] = [];
    const refused: RefusedFile[] = [];
    for (const file of files) {
      try {
        if (present + taken.length >= most) {
          throw new CoreError(Translate.instant('core.fileuploader.toomanyfiles', { $a: most }));
        }
        if (file.size > room) {
          const left = CoreText.bytesToSize(room, 1);
          throw new CoreError(Translate.instant('core.fileuploader.noroom', { $a: left }));
        }
        taken.push(this.takeFile(file, maxSize, mimetypes));
        room -= file.size;
      } catch (error) {
        refused.push({ name: file.name, error });
      }
    }

    return { taken, refused };
  }

  /** Fails with what is wrong with the file. */
  private takeFile(file: File, maxSize: number, mimetypes?: string[]): CoreLocalFile {
    const problem =
      CoreFileUploader.isInvalidMimetype(mimetypes, file.name) ??
      CoreFileUploader.getSizeProblem(file.size, maxSize);
    if (problem) {
      throw new CoreError(problem);
    }

    return CoreFile.takeTemporarily(file);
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

  private pickFromDevice(mimetypes: string[], isMultiple: boolean): Promise<File[]> {
    // Not every system knows the names of all types.
    const extensions = mimetypes.flatMap((type) => CoreMimetypeUtils.getExtension(type) ?? []);

    return FilePicker.pick([...mimetypes, ...extensions.map((name) => `.${name}`)], isMultiple);
  }

  private checkConnection(allowOffline: boolean): void {
    if (!allowOffline && !CoreNetwork.isOnline()) {
      throw new CoreError(Translate.instant('core.fileuploader.errormustbeonlinetoupload'));
    }
  }
}

/** Answers those that haven't arrived. */
async function sendEach(
  files: File[],
  send: (file: File) => Promise<unknown>,
): Promise<RefusedFile[]> {
  const refused: RefusedFile[] = [];
  let failure: unknown;
  for (const file of files) {
    try {
      await (failure ? Promise.reject(failure) : send(file));
    } catch (error) {
      refused.push({ name: file.name, error });
      // Only a refusal is about the file. All else would meet those after it, too.
      failure = error instanceof CoreWSError ? undefined : error;
    }
  }

  return refused;
}

export const CoreFileUploaderHelper = makeSingleton(CoreFileUploaderHelperProvider);
