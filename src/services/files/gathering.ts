import { CoreWait } from '@/services/util/wait';

/** Has what comes at nearly the same time be done together, one lot after the other. */
export class Gathering<Item> {
  private items: Item[] = [];
  /** The lot that still takes items. */
  private next?: Promise<void>;
  private last: Promise<unknown> = Promise.resolve();
  private stopWaiting?: () => void;

  constructor(
    private readonly process: (items: Item[]) => Promise<void>,
    /** In milliseconds. */
    private readonly longestWait = 30,
  ) {}

  /** Resolves when the item is done, and fails with all of its lot. After the last one, the lot waits for no more. */
  add(item: Item, isLast = false): Promise<void> {
    this.items.push(item);
    const lot = (this.next ??= this.gather());
    if (isLast) {
      this.stopWaiting?.();
    }

    return lot;
  }

  private async gather(): Promise<void> {
    const hasLast = new Promise<void>((resolve) => (this.stopWaiting = resolve));
    await Promise.all([Promise.race([CoreWait.wait(this.longestWait), hasLast]), this.last]);
    const items = this.items;
    this.items = [];
    this.next = undefined;
    const lot = this.process(items);
    this.last = lot.catch(() => undefined);

    return lot;
  }
}
