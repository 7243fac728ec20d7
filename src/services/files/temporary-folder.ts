import { listFolder, removeEntry } from './folders';

const ROOT = 'tmp';

/**
 * Where picked files wait until their form is sent or given up. Each open tab has a folder of its own and holds a lock
 * as long as it lives, so that nobody sweeps away what a form in any tab still shows.
 */
export class TemporaryFolder {
  private readonly tab = crypto.randomUUID();
  private lastNumber = 0;
  private isLocked = false;

  /** A new place for a file. Each has a folder of its own, so that two files may have one name. */
  newPath(name: string): string {
    if (!this.isLocked) {
      this.isLocked = true;
      void navigator.locks?.request(lockOf(this.tab), () => new Promise(() => {}));
    }

    return `${ROOT}/${this.tab}/${++this.lastNumber}/${name}`;
  }

  /** Deletes what tabs have left that were closed since. */
  async clearLeftovers(): Promise<void> {
    const { held = [], pending = [] } = (await navigator.locks?.query()) ?? {};
    const locks = [...held, ...pending].map(({ name }) => name);
    const tabs = (await listFolder(ROOT)).filter(
      (tab) => tab !== this.tab && !locks.includes(lockOf(tab)),
    );
    await Promise.all(tabs.map((tab) => removeEntry(`${ROOT}/${tab}`)));
  }
}

const lockOf = (tab: string) => `temporary-files ${tab}`;
