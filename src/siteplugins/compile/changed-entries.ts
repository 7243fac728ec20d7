/** Follows a record that changes in place. */
export class ChangedEntries {
  private known: Record<string, unknown> = {};

  /** The entries that are new or other than the last time; those that have gone, without a value. */
  take(record: Record<string, unknown> = {}): Record<string, unknown> {
    const { known } = this;
    this.known = { ...record };

    return Object.fromEntries(
      Object.keys({ ...known, ...record })
        .filter((name) => !Object.is(known[name], record[name]))
        .map((name) => [name, record[name]]),
    );
  }
}
