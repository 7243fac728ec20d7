import { listFolder, removeEntry } from './folders';

const ROOT = 'tmp';

/**
 * Where picked files wait until their form is sent or given up. Each open tab has a folder of its own and holds a lock
 * as long as it lives, so that nobody sweeps away what a form in any tab still shows.
 */
export class TemporaryFolder {
  private readonly tab = crypto.randomUUID();
  private lastNumber = 0;
  private lock?: Promise<void>;

  /** A new place for a file. Each has a folder of its own, so that two files may have one name. */
  async newPath(name: string): Promise<string> {
    await (this.lock ??= holdLock(lockOf(this.tab)));

    return `${ROOT}/${this.tab}/${++this.lastNumber}/${name}`;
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
