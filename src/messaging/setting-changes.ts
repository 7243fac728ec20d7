/** The changes that somebody makes on a page of settings. What the site has answered before takes none of them back. */
export class SettingChanges {
  private readonly running = new Set<Promise<unknown>>();
  private count = 0;

  /** For a change that is on its way to the site. */
  async save(change: Promise<unknown>): Promise<void> {
    this.count++;
    this.running.add(change);
    try {
      await change;
    } finally {
      this.running.delete(change);
    }
  }

  /** Reads the settings, and again when something was changed meanwhile; `expire` has the site be asked then. */
  async read<Settings>(
    read: () => Promise<Settings>,
    expire: () => Promise<unknown>,
  ): Promise<Settings> {
    const { count } = this;
    const isSettled = !this.running.size;
    const settings = await read();
    if (isSettled && count === this.count) {
      return settings;
    }
    await Promise.allSettled(this.running);
    await expire();

    return this.read(read, expire);
  }
}
