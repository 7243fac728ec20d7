const PREFIX = 'offline_send';

/** For what is saved in the last moment of a page, which has no time left for the database: the next page stores it. */
export class LastMoment<Thing extends { saved: number }> {
  /** What is on its way into the database, by the name under which it would be left behind. */
  private readonly unstored = new Map<string, Thing>();
  /** The names of what this page has left behind, in case that somebody comes back to it. */
  private readonly leftBehind = new Map<Thing, string>();

  constructor() {
    window.addEventListener('pagehide', () =>
      this.unstored.forEach((thing, name) => this.leaveBehind(thing, name)),
    );
  }

  /** Looks after a thing while it is being stored. */
  async guard<Stored>(
    siteId: string,
    kind: string,
    thing: Thing,
    storing: Promise<Stored>,
  ): Promise<Stored> {
    const name = `${PREFIX} ${siteId} ${kind} ${crypto.randomUUID()}`;
    this.unstored.set(name, thing);
    if (document.visibilityState === 'hidden') {
      // This may be what a page does last.
      this.leaveBehind(thing, name);
    }
    try {
      return await storing;
    } finally {
      this.unstored.delete(name);
      this.leftBehind.delete(thing);
      attempt(() => localStorage.removeItem(name));
    }
  }

  private leaveBehind(thing: Thing, name: string): void {
    attempt(() => {
      localStorage.setItem(name, JSON.stringify(thing));
      this.leftBehind.set(thing, name);
    });
  }

  /** Whether another page has stored it, since this one was left before it could. */
  wasTakenOver(thing: Thing): boolean {
    const name = this.leftBehind.get(thing);

    return !!name && attempt(() => localStorage.getItem(name)) === null;
  }

  /** Stores what former pages have left behind, in the order in which it was saved. */
  async takeOver(
    siteId: string,
    kind: string,
    store: (thing: Thing) => Promise<void>,
  ): Promise<void> {
    const found = namesOf(`${siteId} ${kind} `).flatMap((name) => {
      const thing = attempt(() => JSON.parse(localStorage.getItem(name)!) as Thing | null);
      return thing ? [{ name, thing }] : [];
    });
    found.sort((one, other) => one.thing.saved - other.thing.saved);
    for (const { name, thing } of found) {
      await store(thing);
      localStorage.removeItem(name);
    }
  }
}

/** What former pages have left and isn't stored yet, of one account or all. */
export const findLeftBehind = (siteId?: string) => namesOf(siteId ? `${siteId} ` : '');

/** Of which kinds that is, in one account. */
export const findKindsLeft = (siteId: string): Set<string> =>
  new Set(findLeftBehind(siteId).map((name) => name.split(' ')[2]));

const namesOf = (start: string) =>
  (attempt(() => Object.keys(localStorage)) ?? []).filter((name) =>
    name.startsWith(`${PREFIX} ${start}`),
  );

/** The browser may have no such storage, or no room in it. Saving works all the same. */
export function attempt<Result>(access: () => Result): Result | undefined {
  try {
    return access();
  } catch {
    return undefined;
  }
}
