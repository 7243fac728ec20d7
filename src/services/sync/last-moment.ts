import { CoreEvents } from '@/services/events/events';

const PREFIX = 'offline_send';

/** For what is saved in the last moment of a page, which has no time left for the database: the next page stores it. */
export class LastMoment<Thing> {
  /** What is on its way into the database, by the name under which it would be left behind. */
  private readonly unstored = new Map<string, Thing>();

  constructor() {
    window.addEventListener('pagehide', () =>
      this.unstored.forEach((thing, name) => localStorage.setItem(name, JSON.stringify(thing))),
    );
    CoreEvents.on(CoreEvents.SITE_DELETED, ({ siteId }) =>
      namesOf(`${siteId} `).forEach((name) => localStorage.removeItem(name)),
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
    try {
      return await storing;
    } finally {
      this.unstored.delete(name);
      localStorage.removeItem(name);
    }
  }

  /** Stores what former pages have left behind. */
  async takeOver(
    siteId: string,
    kind: string,
    store: (thing: Thing) => Promise<void>,
  ): Promise<void> {
    for (const name of namesOf(`${siteId} ${kind} `)) {
      await store(JSON.parse(localStorage.getItem(name)!));
      localStorage.removeItem(name);
    }
  }
}

const namesOf = (start: string) =>
  Object.keys(localStorage).filter((name) => name.startsWith(`${PREFIX} ${start}`));
