import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { toFileName } from './file-paths';
import { type FileContent, listFolder, parentOf, removeEntry, writeFile } from './folders';
import { claimTabFolder, findLeftFolders, ownTabFolder, TAB_FOLDERS } from './tab-folder';

/** Where picked files wait until their form is sent or given up. What a form in any tab still shows stays. */
export class TemporaryFolder {
  private lastNumber = 0;
  /** What the device is still reading, or couldn't read, by its path. */
  private readonly arrivals = new Map<string, Promise<void>>();

  /**
   * Takes a file, and answers at once where it will lie. Each has a folder of its own, so that two files may have one name.
   */
  take(name: string, content: FileContent): string {
    const path = `${ownTabFolder}/${++this.lastNumber}/${toFileName(name)}`;
    const arrival = this.write(path, name, content);
    this.arrivals.set(path, arrival);
    arrival.then(
      () => this.arrivals.delete(path),
      () => undefined,
    );

    return path;
  }

  /** Resolves when the file is there, and fails when it can't be read; nothing when it was there before. */
  getArrival(path: string): Promise<void> | undefined {
    return this.arrivals.get(path);
  }

  /** Deletes a file with its folder. Nobody waits for one that is still being read. */
  async remove(path: string): Promise<void> {
    const arrival = this.arrivals.get(path);
    const remove = () => removeEntry(parentOf(path).folder);
    this.arrivals.delete(path);
    if (arrival) {
      arrival.then(remove, remove).catch(() => undefined);
    } else {
      await remove();
    }
  }

  /** Deletes what tabs have left that were closed since. */
  async clearLeftovers(): Promise<void> {
    // In this order: whoever has a folder had its lock before.
    const closed = await findLeftFolders(await listFolder(TAB_FOLDERS));
    await Promise.all(closed.map((tab) => removeEntry(`${TAB_FOLDERS}/${tab}`)));
  }

  private async write(path: string, name: string, content: FileContent): Promise<void> {
    await claimTabFolder();
    try {
      await writeFile(path, content);
    } catch (error) {
      throw error instanceof CoreError
        ? error
        : new CoreError(Translate.instant('core.fileuploader.errorreading', { $a: name }));
    }
  }
}
