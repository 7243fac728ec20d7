import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { toFileName } from './file-paths';
import { type FileContent, listFolder, parentOf, removeEntry, writeFile } from './folders';

const ROOT = 'tmp';

/**
 * Where picked files wait until their form is sent or given up. Each open tab has a folder of its own and holds a lock
 * as long as it lives, so that nobody sweeps away what a form in any tab still shows.
 */
export class TemporaryFolder {
  private readonly tab = crypto.randomUUID();
  private lastNumber = 0;
  private lock?: Promise<void>;
  /** What the device is still reading, or couldn't read, by its path. */
  private readonly arrivals = new Map<string, Promise<void>>();

  /**
   * Takes a file, and answers at once where it will lie. Each has a folder of its own, so that two files may have one name.
   */
  take(name: string, content: FileContent): string {
    const path = `${ROOT}/${this.tab}/${++this.lastNumber}/${toFileName(name)}`;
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
    const tabs = await listFolder(ROOT);
    const { held = [] } = (await navigator.locks?.query()) ?? {};
    const locks = held.map(({ name }) => name);
    const closed = tabs.filter((tab) => tab !== this.tab && !locks.includes(lockOf(tab)));
    await Promise.all(closed.map((tab) => removeEntry(`${ROOT}/${tab}`)));
  }

  private async write(path: string, name: string, content: FileContent): Promise<void> {
    await (this.lock ??= holdLock(lockOf(this.tab)));
    try {
      await writeFile(path, content);
    } catch (error) {
      throw error instanceof CoreError
        ? error
        : new CoreError(Translate.instant('core.fileuploader.errorreading', { $a: name }));
    }
  }
}

const lockOf = (tab: string) => `temporary-files ${tab}`;

/** Resolves when this tab has the lock. It keeps it. */
async function holdLock(name: string): Promise<void> {
  await new Promise<void>((resolve) => {
    const keep = () => {
      resolve();
      return new Promise(() => {});
    };
    void (navigator.locks ? navigator.locks.request(name, keep) : keep());
  });
}
