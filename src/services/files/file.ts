import { Injectable } from '@angular/core';

import { PrivateFiles } from '@/platform/private-files';
import { makeSingleton } from '@/platform/singleton';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreUrl } from '@/services/text/url';
import { type CoreLocalFile, CoreUtils } from '@/services/util/utils';
import { uniqueName } from './file-lists';
import { isFileName, toFileName } from './file-paths';
import {
  copyFile,
  findFiles,
  listFolder,
  moveFile,
  openFile,
  parentOf,
  removeEntry,
  writeFile,
  type FileContent,
} from './folders';
import { TemporaryFolder } from './temporary-folder';

/**
 * The files on this device. Paths are relative to the app's space, which has these folders:
 * `tmp` for files that somebody has just picked, `sites/<id>/pool` for downloads, `sites/<id>/offline` for what belongs
 * to unsent work, and `sites/<id>/shared` for what other apps have handed over. Whoever cleans up touches their own folder only.
 */
@Injectable({ providedIn: 'root' })
export class CoreFileProvider {
  private readonly temporary = new TemporaryFolder();

  /** Whether there is a file system. Without one nothing can be kept or attached. */
  isAvailable(): boolean {
    return PrivateFiles.isAvailable();
  }

  /** Whether the files lie where the web view itself can open them. */
  usesHTMLAPI(): boolean {
    return true;
  }

  // Addresses and paths.

  /** The address of the app's space. */
  async getBasePath(): Promise<string> {
    return PrivateFiles.getBaseUrl();
  }

  /** The path behind the address of a file on this device. Paths stay as they are. */
  removeBasePath(path: string): string {
    const base = PrivateFiles.getBaseUrl();

    return path.startsWith(base)
      ? path.slice(base.length).split('/').map(CoreUrl.decodeURIComponent).join('/')
      : path;
  }

  /** The address under which pages load a file or a folder. */
  getFileEntryURL({ fullPath }: Pick<CoreLocalFile, 'fullPath'>): string {
    return PrivateFiles.getBaseUrl() + fullPath.split('/').map(encodeURIComponent).join('/');
  }

  /** The address under which the web view loads a file; here it is the same. */
  convertFileSrc(url: string): string {
    return url;
  }

  getFileAndDirectoryFromPath(path: string): { directory: string; name: string } {
    const [, directory, name] = /^(?:(.*)\/)?([^/]*)$/s.exec(path)!;

    return { directory: directory ?? '', name };
  }

  /** The name of a file on this device, or of a path; nothing for a file of a site. */
  getFileName(file: string | object): string | undefined {
    return typeof file === 'string'
      ? this.getFileAndDirectoryFromPath(file).name
      : CoreUtils.isFileEntry(file)
        ? file.name
        : undefined;
  }

  // Files.

  /** The file at a path. Fails when there is none. */
  async getFile(path: string): Promise<CoreLocalFile> {
    const { name } = await this.open(path);

    return { name, fullPath: path };
  }

  /** What is in a file. Nothing is read before it is used. */
  async readFile({ fullPath }: CoreLocalFile): Promise<File> {
    return this.open(fullPath);
  }

  /** Writes a file wholly or not at all, in place of a former one. Says so when the device is full. */
  async writeFile(path: string, content: FileContent): Promise<CoreLocalFile> {
    await writeFile(path, content);

    return { name: this.getFileAndDirectoryFromPath(path).name, fullPath: path };
  }

  async getMetadata(file: CoreLocalFile): Promise<{ modificationTime: Date; size: number }> {
    const { lastModified, size } = await this.readFile(file);

    return { modificationTime: new Date(lastModified), size };
  }

  /** Moves a file, in place of one that is there. One that belongs to unsent work also stays where it is. */
  async moveFile(from: string, to: string): Promise<CoreLocalFile> {
    await this.temporary.getArrival(from);
    await (belongsToUnsentWork(from) ? copyFile(from, to) : moveFile(from, to));

    return this.getFile(to);
  }

  /** Gives a file the name that somebody typed. Refuses names that files can't have, and those of others. */
  async renameFile({ fullPath }: CoreLocalFile, typedName: string): Promise<CoreLocalFile> {
    const name = typedName.trim();
    if (!isFileName(name)) {
      throw new CoreError(Translate.instant('core.errorfilename'));
    }
    if (belongsToUnsentWork(fullPath)) {
      const content = await this.readFile({ name, fullPath });
      return this.keepTemporarily(new File([content], name));
    }
    const path = `${parentOf(fullPath).folder}/${name}`;
    if (await CoreUtils.promiseWorks(this.getFile(path))) {
      throw new CoreError(Translate.instant('core.errorfileexistssamename'));
    }

    return this.moveFile(fullPath, path);
  }

  /**
   * Deletes a file. One that belongs to unsent work stays until that is sent or stored anew: whoever took it out of a
   * form may still leave the form without saving.
   */
  async removeFile(path: string): Promise<void> {
    if (isTemporary(path)) {
      await this.temporary.remove(path);
    } else if (!belongsToUnsentWork(path)) {
      await removeEntry(path);
    }
  }

  async removeFileByFileEntry({ fullPath }: CoreLocalFile): Promise<void> {
    await this.removeFile(fullPath);
  }

  /** The file that another app has handed over. Browsers hand over none. */
  async getExternalFile(url: string): Promise<CoreLocalFile> {
    if (!CoreUrl.isLocalFileUrl(url)) {
      throw new CoreError('Only files of this app can be read');
    }

    return this.getFile(this.removeBasePath(url));
  }

  // Folders.

  /** The files in a folder, by name; none when it doesn't exist. */
  async getFiles(folder: string): Promise<CoreLocalFile[]> {
    return (await listFolder(folder)).map((name) => ({ name, fullPath: `${folder}/${name}` }));
  }

  /** The files in the folders of a folder. */
  async getFilesBelow(path: string): Promise<CoreLocalFile[]> {
    const folders = await this.getFiles(path);

    return (await Promise.all(folders.map(({ fullPath }) => this.getFiles(fullPath)))).flat();
  }

  /** The paths of all files below a folder. */
  findFiles(path: string): Promise<string[]> {
    return findFiles(path);
  }

  /** Deletes a folder, or a file, with all that is in it. */
  async removeFolder(path: string): Promise<void> {
    await removeEntry(path);
  }

  /** The name, or one like it that the folder doesn't have yet. */
  async getUniqueNameInFolder(folder: string, name: string): Promise<string> {
    return uniqueName(toFileName(name), await listFolder(folder));
  }

  // Temporary files, and what is left of deleted accounts.

  /** Keeps a file that somebody has picked until its form is done. */
  async keepTemporarily(file: File): Promise<CoreLocalFile> {
    return this.writeTemporarily(file.name, file);
  }

  /** Writes a file that is needed for a while. Whoever needs it deletes it; else it goes with this tab. */
  async writeTemporarily(name: string, content: FileContent): Promise<CoreLocalFile> {
    const kept = this.take(name, content);
    await this.getArrival(kept);

    return kept;
  }

  /**
   * The same for those who don't want to wait until the device has read the file: a form has it at once, and whoever reads
   * it waits.
   */
  takeTemporarily(file: File): CoreLocalFile {
    return this.take(file.name, file);
  }

  /** For a file that was just taken: resolves when it is there, and fails when it can't be read. Nothing for any other. */
  getArrival({ fullPath }: CoreLocalFile): Promise<void> | undefined {
    return this.temporary.getArrival(fullPath);
  }

  /** Deletes such a file. Any other file stays. */
  async removeTemporaryFile({ fullPath }: CoreLocalFile): Promise<void> {
    if (isTemporary(fullPath)) {
      await this.temporary.remove(fullPath);
    }
  }

  /** Deletes the temporary files of forms that are no longer open. */
  async clearTmpFolder(): Promise<void> {
    await this.temporary.clearLeftovers();
  }

  /** Deletes the files of accounts that aren't in the list. */
  async clearDeletedSitesFolder(existingSiteIds: string[]): Promise<void> {
    const siteIds = await listFolder('sites');
    const deleted = siteIds.filter((id) => !existingSiteIds.includes(id));
    await Promise.all(deleted.map((id) => removeEntry(`sites/${id}`)));
  }

  private take(name: string, content: FileContent): CoreLocalFile {
    const fullPath = this.temporary.take(name, content);

    return { name: this.getFileAndDirectoryFromPath(fullPath).name, fullPath };
  }

  private async open(path: string): Promise<File> {
    await this.temporary.getArrival(path);

    return openFile(path);
  }
}

export const CoreFile = makeSingleton(CoreFileProvider);

const isTemporary = (path: string) => path.startsWith('tmp/');
const belongsToUnsentWork = (path: string) => /^sites\/[^/]+\/offline\//.test(path);
