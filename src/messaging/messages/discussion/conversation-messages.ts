import { computed, signal } from '@angular/core';

import { CoreTaskQueue } from '@/services/util/task-queue';
import { type AddonMessagesMessage, sortMessages } from '../services/message';
import { type AddonMessagesLoaded, AddonMessagesProvider } from '../services/messages';

/** Reads some messages from the newest on, after skipping so many. */
export type ReadPage = (limitFrom: number, limitNum: number) => Promise<AddonMessagesLoaded>;

/** A message from this screen that the loaded ones don't tell of yet. */
interface Outgoing {
  message: AddonMessagesMessage;
  /** Whether the site or the device has taken it. */
  isTaken: boolean;
  /** The version from which on the site's answers know it. */
  version?: number;
}

const PAGE = AddonMessagesProvider.LIMIT_MESSAGES;

/**
 * The messages that a conversation shows: what the site has, from the newest on, then what still waits here. Messages may
 * come and go while others are read, and answers may be old; still nothing shows twice or goes missing.
 */
export class ConversationMessages {
  readonly canLoadMore = computed(() => this.older() > 0);
  /** The oldest one that the user hasn't read. */
  readonly firstUnreadId = signal<number | undefined>(undefined);
  readonly all = computed(() => this.join());
  /** Whether some wait on this device. What is just leaving doesn't, unless the site takes its time. */
  readonly areWaiting = computed(() => {
    const leaving = this.outgoing().flatMap(({ message, isTaken }) => (isTaken ? [] : message));

    return this.all().some((one) => one.pending && !one.problem && !leaving.includes(one));
  });

  // What the site repeats isn't drawn again.
  private readonly loaded = signal<AddonMessagesMessage[]>([], { equal: isSame });
  /** How many the site has that are older than the loaded ones. */
  private readonly older = signal(0);
  private readonly outgoing = signal<Outgoing[]>([]);
  private readonly loads = new CoreTaskQueue();

  /** Reads the newest page, and joins it to the older messages that are loaded. */
  load(read: ReadPage): Promise<void> {
    return this.loads.run(async () => {
      const page = await read(0, PAGE);
      const oldestId = page.messages.find(({ id }) => id)?.id ?? 0;
      const before = this.loaded().filter(({ id }) => id && id < oldestId);
      if (!before.length) {
        return this.show(page);
      }

      // Otherwise very many have come, or an older one was deleted.
      return page.older === this.older() + before.length
        ? this.show({ ...page, messages: [...before, ...page.messages], older: this.older() })
        : this.show(await read(0, before.length + PAGE));
    });
  }

  /** Reads a page of older ones. */
  loadPrevious(read: ReadPage): Promise<void> {
    return this.loads.run(async () => {
      const { length } = this.loaded().filter(({ id }) => id);
      const page = await read(length, PAGE);
      if (page.older + page.messages.length !== this.older()) {
        // Others have written meanwhile.
        return this.show(await read(0, length + PAGE));
      }
      this.loaded.update((all) => [...page.messages, ...all]);
      this.older.set(page.older);
    });
  }

  /** Lets go of all but the newest page. */
  shorten(): void {
    const count = this.loaded().length - PAGE;
    if (count > 0) {
      this.loaded.update((all) => all.slice(count));
      this.older.update((older) => older + count);
    }
  }

  /** Keeps the newest page for when the conversation is opened again. */
  rest(): void {
    this.shorten();
    this.firstUnreadId.set(undefined);
  }

  /** Shows a message that is being sent. */
  add(message: AddonMessagesMessage): void {
    this.outgoing.update((all) => [...all, { message, isTaken: false }]);
  }

  /** Shows what became of it. */
  settle(message: AddonMessagesMessage, version?: number): void {
    const settled = { message, version, isTaken: true };
    this.outgoing.update((all) =>
      all.map((entry) => (entry.message.clientId === message.clientId ? settled : entry)),
    );
  }

  /** Takes away one message: by what the site calls it, else by what this device does. */
  remove({ id, clientId }: AddonMessagesMessage): void {
    const isOther = (message: AddonMessagesMessage) =>
      id ? message.id !== id : message.clientId !== clientId;
    this.loaded.update((all) => all.filter(isOther));
    this.outgoing.update((all) => all.filter(({ message }) => isOther(message)));
  }

  clear(): void {
    this.older.set(0);
    this.loaded.set([]);
    this.outgoing.set([]);
  }

  private show({ messages, older, version, firstUnreadId }: AddonMessagesLoaded): void {
    const known = new Set(messages.map(({ clientId }) => clientId));
    this.loaded.set(sortMessages(messages));
    this.older.set(older);
    this.firstUnreadId.set(firstUnreadId);
    this.outgoing.update((all) =>
      all.filter(
        (entry) =>
          !entry.isTaken ||
          !(known.has(entry.message.clientId) || version >= (entry.version ?? Infinity)),
      ),
    );
  }

  private join(): AddonMessagesMessage[] {
    const loaded = this.loaded();
    const onSite = new Set(loaded.map(({ id, clientId }) => id && clientId));
    const outgoing = this.outgoing()
      .map(({ message }) => message)
      .filter(({ clientId }) => !onSite.has(clientId));
    // They know more than what was stored of them.
    const newer = new Set(outgoing.map(({ clientId }) => clientId));

    return sortMessages([
      ...loaded.filter(({ id, clientId }) => id || !newer.has(clientId)),
      ...outgoing,
    ]);
  }
}

const isSame = (before: unknown, after: unknown) =>
  JSON.stringify(before) === JSON.stringify(after);
