import { CoreWait } from '@/services/util/wait';

/** In milliseconds. */
const GATHER_FOR = 30;

/** Has what comes at nearly the same time be done together, one lot after the other. */
export class Gathering<Item> {
  private items: Item[] = [];
  /** The lot that still takes items. */
  private next?: Promise<void>;
  private last: Promise<unknown> = Promise.resolve();

  constructor(private readonly process: (items: Item[]) => Promise<void>) {}

  /** Resolves when the item is done, and fails with all of its lot. */
  add(item: Item): Promise<void> {
    this.items.push(item);

    return (this.next ??= this.gather());
  }

  private async gather(): Promise<void> {
    await Promise.all([CoreWait.wait(GATHER_FOR), this.last]);
    const items = this.items;
    this.items = [];
    this.next = undefined;
    const lot = this.process(items);
    this.last = lot.catch(() => undefined);

    return lot;
  }
}
