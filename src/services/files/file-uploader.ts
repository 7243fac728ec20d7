import { Injectable } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { makeSingleton } from '@/platform/singleton';
import { CoreWSError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { isNotReached, SiteClosedError } from '@/services/sites/failures';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { type CoreLocalFile, CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { type CoreFileTypeList, isAccepted, readAcceptedTypes } from './accepted-types';
import { download, FileIsGone } from './download';
import './draft-files.contract';
import { CoreFile } from './file';
import type { CoreFormFile, CoreSiteFile } from './file-helper';
import { toFileName } from './file-paths';
import { haveOtherFiles, isSameFile, joinFileLists, nameOfFile, namesInDraft } from './file-lists';
import { parentOf } from './folders';

/** People wait while files are compared. In milliseconds. */
const LONGEST_LOOK = 10_000;
/** For one file, on a line that loses answers. */
const MOST_TRIES = 3;
const BETWEEN_TRIES = 1000;
/** A site that has kept silent for so many milliseconds gets the next try later. */
const LONGEST_TRY = 50_000;

/** Names a file in a draft area. */
export type CoreDraftFile = Pick<CoreSiteFile, 'filename' | 'filepath'>;

/** The files that go with unsent work. Keep it with the work. */
export interface CoreStoredFiles {
  files: CoreFormFile[];
}

/** Sends the files of forms to a site, where functions take them from a draft area by its id. */
@Injectable({ providedIn: 'root' })
export class CoreFileUploaderProvider {
  // Draft areas.

  /** Puts the files of this device into a draft area that has the site's own files of the list already. */
  async uploadFiles(
    draftId: number,
    files: CoreFormFile[],
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const names = namesInDraft(files);
    for (const file of files) {
      if (CoreUtils.isFileEntry(file)) {
        await bring(site, draftId, names.get(file)!, await CoreFile.readFile(file));
      }
    }
  }

  /** Puts all files into a new draft area, those of the site again, and answers its id. */
  async uploadOrReuploadFiles(
    files: CoreFormFile[],
    _component?: string,
    _componentId?: string | number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<number> {
    const site = await CoreSites.getSite(siteId);
    const { itemid } = await site.write(
      'core_files_get_unused_draft_itemid',
      {},
      { onlyAsks: true, canRepeat: true },
    );
    const names = namesInDraft(files);
    for (const file of files) {
      if (!CoreUtils.isFileEntry(file)) {
        await bring(site, itemid, names.get(file)!, await loadToKeep(site, file));
      }
    }
    await this.uploadFiles(itemid, files, siteId);

    return itemid;
  }

  async deleteDraftFiles(
    draftId: number,
    files: CoreDraftFile[],
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.write('core_files_delete_draft_files', {
      draftitemid: draftId,
      files: files.map(({ filename = '', filepath }) => ({ filename, filepath: filepath || '/' })),
    });
  }

  // Lists of files, as forms change them.

  /** Resolves when the device has read all files that somebody has just added. Fails when it can't read one. */
  async waitForFiles(files: CoreFormFile[]): Promise<void> {
    await Promise.all(
      files.map((file) => (CoreUtils.isFileEntry(file) ? CoreFile.getArrival(file) : undefined)),
    );
  }

  /** Whether the lists hold other files. */
  areFileListDifferent(a: CoreFormFile[], b: CoreFormFile[]): boolean {
    return haveOtherFiles(a, b);
  }

  /** What somebody has made of the `former` files, and others since: see `joinFileLists`. */
  joinFileLists(
    former: CoreFormFile[],
    own: CoreFormFile[],
    onSite: CoreFormFile[],
  ): CoreFormFile[] {
    return joinFileLists(former, own, onSite);
  }

  /** The files of the site that somebody has taken out of the list. */
  getFilesToDelete(originalFiles: CoreFormFile[], currentFiles: CoreFormFile[]): CoreDraftFile[] {
    return originalFiles.filter(
      (file): file is CoreSiteFile =>
        !CoreUtils.isFileEntry(file) && !currentFiles.some((other) => isSameFile(file, other)),
    );
  }

  /** Whether the lists hold the same, be it in copies. A file that can't be looked into counts as another one. */
  async haveSameContents(
    a: CoreFormFile[],
    b: CoreFormFile[],
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    if (a.length !== b.length) {
      return false;
    }
    const site = await CoreSites.getSite(siteId);
    const pairs = a.map((file, index) => isSameInside(site, file, b[index]));

    return (await Promise.all(pairs)).every(Boolean);
  }

  // Files of unsent work.

  /**
   * Keeps the files of a form in a folder below the site's `offline` one until they can be sent, in place of those that
   * lie there. `CoreOfflineSend` does this by itself.
   */
  async storeFilesToUpload(folderPath: string, files: CoreFormFile[]): Promise<CoreStoredFiles> {
    const former = await CoreFile.getFilesBelow(folderPath);
    const stored = await this.copyFilesToUpload(folderPath, files);
    await this.removeStoredFiles(former, stored.files);

    return stored;
  }

  /**
   * Adds the files that aren't there yet, all or none. Whoever saves while somebody writes names the `former` files, so that
   * large ones are copied once.
   */
  async copyFilesToUpload(
    folderPath: string,
    files: CoreFormFile[],
    former: CoreFormFile[] = [],
  ): Promise<CoreStoredFiles> {
    const stored: CoreFormFile[] = [];
    try {
      for (const file of files) {
        if (!CoreUtils.isFileEntry(file)) {
          stored.push({ ...file, offline: true });
        } else if (file.fullPath.startsWith(`${folderPath}/`)) {
          stored.push(file);
        } else {
          const from = file.fullPath;
          stored.push(
            former.find((other) => 'from' in other && other.from === from) ?? {
              ...(await copyInto(folderPath, file)),
              from,
            },
          );
        }
      }
    } catch (error) {
      await this.removeStoredFiles(stored, [...files, ...former]);
      throw error;
    }

    return { files: stored };
  }

  /**
   * The files of unsent work for a form in which somebody changes it. Those of this device are copies: the work may be
   * sent and deleted while the form is open.
   */
  copyFilesToEdit(files: CoreFormFile[]): Promise<CoreFormFile[]> {
    return Promise.all(
      files.map(async (file) => {
        if (!CoreUtils.isFileEntry(file)) {
          return file;
        }
        const content = await CoreFile.readFile(file);

        // A full device has no room for a copy. With the file itself, people can still go on.
        return CoreFile.keepTemporarily(content).catch(() => file);
      }),
    );
  }

  /** Deletes files of work that was sent or given up, all but those of the second list. */
  async removeStoredFiles(files: CoreFormFile[], kept: CoreFormFile[] = []): Promise<void> {
    const pathOf = (file: CoreFormFile) => (CoreUtils.isFileEntry(file) ? file.fullPath : '');
    const keptPaths = kept.map(pathOf);
    const paths = files.map(pathOf).filter((path) => path && !keptPaths.includes(path));
    // Each has a folder of its own, in which it may have been renamed.
    const placeOf = (path: string) => {
      const { folder } = parentOf(path);
      return keptPaths.some((other) => other.startsWith(`${folder}/`)) ? path : folder;
    };
    await Promise.allSettled(paths.map((path) => CoreFile.removeFolder(placeOf(path))));
  }

  /** Deletes the copies of picked files once their form is done. Those of unsent work stay. */
  async clearTmpFiles(files: CoreFormFile[]): Promise<void> {
    const copies = files.filter((file) => CoreUtils.isFileEntry(file));
    await Promise.allSettled(copies.map((file) => CoreFile.removeTemporaryFile(file)));
  }

  // Types of files.

  /** Reads a site's list of accepted types. */
  prepareFiletypeList(acceptedTypes: string): CoreFileTypeList {
    return readAcceptedTypes(acceptedTypes);
  }

  /** What to say when a file has none of the types; nothing when it has one, or any will do. */
  isInvalidMimetype(mimetypes: string[] | undefined, path: string): string | undefined {
    const name = path.split('/').pop()!;

    return !mimetypes?.length || isAccepted(name, mimetypes)
      ? undefined
      : Translate.instant('core.fileuploader.invalidfiletype', { $a: name });
  }

  /** What to say when a file is too large; nothing when it isn't. */
  getSizeProblem(size: number, maxSize: number): string | undefined {
    return maxSize > 0 && size > maxSize
      ? Translate.instant('core.fileuploader.maxbytesfile', {
          size: CoreText.bytesToSize(size, 1),
          max: CoreText.bytesToSize(maxSize, 1),
        })
      : undefined;
  }
}

export const CoreFileUploader = makeSingleton(CoreFileUploaderProvider);

/**
 * Else one lost answer would have all files begin anew, and many photos might never come through a bad line. Should the site have
 * the file already, it replaces itself there.
 */
async function bring(
  site: CoreSite,
  itemid: number,
  name: string,
  content: Blob,
  tries = MOST_TRIES,
): Promise<void> {
  const began = Date.now();
  try {
    await site.upload(itemid, name, content);
  } catch (error) {
    const isLost = isNotReached(error) && !(error instanceof SiteClosedError);
    if (!isLost || tries === 1 || !CoreNetwork.isOnline() || Date.now() - began > LONGEST_TRY) {
      throw error;
    }
    await CoreWait.wait(BETWEEN_TRIES);
    await bring(site, itemid, name, content, tries - 1);
  }
}

/** In a folder of its own, so that it replaces no other one. */
async function copyInto(folderPath: string, file: CoreLocalFile): Promise<CoreLocalFile> {
  const path = `${folderPath}/${crypto.randomUUID()}/${toFileName(file.name)}`;

  return CoreFile.writeFile(path, await CoreFile.readFile(file));
}

async function isSameInside(site: CoreSite, a: CoreFormFile, b: CoreFormFile): Promise<boolean> {
  if (nameOfFile(a) !== nameOfFile(b)) {
    return false;
  }
  if (!CoreUtils.isFileEntry(a) && !CoreUtils.isFileEntry(b)) {
    // The address stays when another file takes the place.
    return a.filesize === b.filesize && a.timemodified === b.timemodified;
  }
  const sizeOf = async (file: CoreFormFile) =>
    CoreUtils.isFileEntry(file) ? (await CoreFile.readFile(file)).size : file.filesize;
  const abort = new AbortController();
  const bytesOf = async (file: CoreFormFile) => {
    const blob = CoreUtils.isFileEntry(file)
      ? CoreFile.readFile(file)
      : loadFile(site, file, abort.signal);
    return new Uint8Array(await (await blob).arrayBuffer());
  };
  try {
    const sizes = await Promise.all([a, b].map(sizeOf));
    if (sizes[0] && sizes[1] && sizes[0] !== sizes[1]) {
      return false;
    }
    const loading = Promise.all([a, b].map(bytesOf));
    const [first, second] = await CoreUtils.timeoutPromise(loading, LONGEST_LOOK);
    return first.length === second.length && first.every((byte, index) => byte === second[index]);
  } catch {
    return false;
  } finally {
    abort.abort();
  }
}

/** What goes with a file that isn't there any more can't be sent as it is: trying again is no help. */
async function loadToKeep(site: CoreSite, file: CoreSiteFile): Promise<Blob> {
  try {
    return await loadFile(site, file);
  } catch (error) {
    throw error instanceof FileIsGone
      ? new CoreWSError({ message: `${nameOfFile(file)}: ${error.message}` })
      : error;
  }
}

async function loadFile(
  site: CoreSite,
  { fileurl, filesize: size }: CoreSiteFile,
  signal = new AbortController().signal,
): Promise<Blob> {
  if (!site.getTokens().fileKey) {
    // It left with a logout. Without it the site keeps the file back, which would then count as gone.
    await CoreSites.updateSiteInfo(site.id);
  }
  // The site may have moved since the file was listed.
  const present = fileurl.replace(/^[^?#]*?(?=\/pluginfile\/)/, () => site.getURL());
  const url = await site.checkAndFixPluginfileURL(present);
  const { content } = await download(url, { site, size, signal });

  return content instanceof Blob ? content : new Response(content).blob();
}
