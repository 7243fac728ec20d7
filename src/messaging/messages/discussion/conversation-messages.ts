import { computed, signal } from '@angular/core';

import { CoreTaskQueue } from '@/services/util/task-queue';
import type { AddonMessagesMember } from '../messages.contract';
import { type AddonMessagesMessage, sortMessages } from '../services/message';
import { type AddonMessagesLoaded, AddonMessagesProvider } from '../services/messages';

/** Reads a page: the newest messages after skipping so many. With `isAgain`, what is stored isn't good enough. */
export type ReadPage = (limitFrom: number, isAgain: boolean) => Promise<AddonMessagesLoaded>;

/** A message from this screen that the loaded ones don't tell of yet. */
interface Outgoing {
  message: AddonMessagesMessage;
  /** Whether the site or the device has taken it. */
  isTaken: boolean;
  /** The version from which on the site's answers know it. */
  version?: number;
}

/** Pages don't fit together when a message comes between. Then they are read again, so often. */
const TRIES = 3;

/**
 * The messages that a conversation shows: what the site has, page by page from the newest on, then what still waits here.
 * A message may be sent while others are read, and answers may be old; still nothing shows twice or goes missing.
 */
export class ConversationMessages {
  readonly canLoadMore = signal(false);
  /** The oldest one that the user hasn't read. */
  readonly firstUnreadId = signal<number | undefined>(undefined);
  readonly all = computed(() => this.join());

  // What the site repeats isn't drawn again.
  private readonly loaded = signal<AddonMessagesMessage[]>([], { equal: isSame });
  private readonly outgoing = signal<Outgoing[]>([]);
  private readonly loads = new CoreTaskQueue();
  private pages = 1;

  /** Reads the pages shown so far anew. Answers who wrote the messages. */
  load(read: ReadPage): Promise<AddonMessagesMember[]> {
    return this.loads.run(() => this.loadPages(read, this.pages));
  }

  /** Reads one page more. */
  loadPrevious(read: ReadPage): Promise<AddonMessagesMember[]> {
    return this.loads.run(() => this.loadPages(read, this.pages + 1));
  }

  /** Lets go of all but the newest page at the next load. */
  shorten(): void {
    this.pages = 1;
  }

  /** Keeps the newest page for when the conversation is opened again. */
  rest(): void {
    const { length } = this.loaded();
    this.shorten();
    this.loaded.update((all) => all.slice(-AddonMessagesProvider.LIMIT_MESSAGES));
    this.canLoadMore.update((canLoadMore) => canLoadMore || this.loaded().length < length);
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
    this.shorten();
    this.canLoadMore.set(false);
    this.loaded.set([]);
    this.outgoing.set([]);
  }

  private async loadPages(read: ReadPage, count: number): Promise<AddonMessagesMember[]> {
    const pages = await readFittingPages(read, count);
    const [{ version, firstUnreadId }] = pages;
    const messages = pages.flatMap((page) => page.messages);
    const known = new Set(messages.map(({ clientId }) => clientId));

    this.pages = pages.length;
    this.loaded.set(sortMessages(messages));
    this.canLoadMore.set(pages.at(-1)!.canLoadMore);
    this.firstUnreadId.set(firstUnreadId);
    this.outgoing.update((all) =>
      all.filter(
        (entry) =>
          !entry.isTaken ||
          !(known.has(entry.message.clientId) || version >= (entry.version ?? Infinity)),
      ),
    );

    return pages.flatMap(({ members }) => members);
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

async function readFittingPages(read: ReadPage, count: number): Promise<AddonMessagesLoaded[]> {
  const starts = Array.from(
    { length: count },
    (_, page) => page * AddonMessagesProvider.LIMIT_MESSAGES,
  );
  for (let tries = 1; ; tries++) {
    const answers = await Promise.all(starts.map((start) => read(start, tries > 1)));
    const last = answers.findIndex(({ canLoadMore }) => !canLoadMore);
    const pages = last < 0 ? answers : answers.slice(0, last + 1);
    const misfit = pages.findIndex(({ version }) => version !== pages[0].version);
    if (misfit < 0) {
      return pages;
    }
    if (tries === TRIES) {
      return pages.slice(0, misfit);
    }
  }
}
