import { CoreSlidesItemsManager } from './slides-items-manager';
import {
  CoreDynamicSlidesItemsSource,
  type CoreDynamicSlide,
  CoreSlidesItemsSource,
} from './slides-items-source';

interface Day extends CoreDynamicSlide {
  day: number;
  events?: string;
}

class Days extends CoreDynamicSlidesItemsSource<Day> {
  readonly reads: number[] = [];
  answer = async (day: number) => `events of ${day}`;

  getItemId({ day }: Day): number {
    return day;
  }
  getPreviousItem({ day }: Day): Day {
    return { day: day - 1 };
  }
  getNextItem({ day }: Day): Day {
    return { day: day + 1 };
  }
  async loadItemData(item: Day, preferOffline?: boolean): Promise<Day> {
    if (preferOffline) {
      return { ...item, events: 'unknown' };
    }
    this.reads.push(item.day);
    return { ...item, events: await this.answer(item.day) };
  }
}

class Chapters extends CoreSlidesItemsSource<{ id: number }> {
  ids = [1, 2, 3];

  getItemId({ id }: { id: number }): number {
    return id;
  }
  async loadItems() {
    return this.ids.map((id) => ({ id }));
  }
}

describe('Slides', () => {
  it('load one by one, as they are shown', async () => {
    const source = new Days({ day: 10 });
    const manager = new CoreSlidesItemsManager(source);
    const seen: number[] = [];
    manager.addListener({ onSelectedItemUpdated: ({ day }) => seen.push(day) });

    await source.load(manager.getSelectedItem());
    const next = source.getNeighbour(manager.getSelectedItem()!, 1)!;
    await Promise.resolve();
    expect(source.reads).toEqual([10]);
    manager.setSelectedItem(next);
    await source.load(next);
    expect(next).toMatchObject({ events: 'events of 11', loaded: true });
    expect(seen).toEqual([10, 11]);

    // Back again: all is still there.
    manager.setSelectedItem(source.getNeighbour(next, -1)!);
    expect(source.reads).toEqual([10, 11]);
  });

  it('show one that is far away before it has come', () => {
    const source = new Days({ day: 10 });
    const manager = new CoreSlidesItemsManager(source);
    source.answer = () => new Promise(() => {});
    manager.setSelectedItem(source.getWantedItem({ day: 99 }));

    expect(source.reads).toEqual([99]);
    expect(manager.getSelectedItem()).toMatchObject({ day: 99 });
  });

  it('load anew what has changed, even while it was being loaded', async () => {
    const source = new Days({ day: 10 });
    let finish = (_: string) => {};
    source.answer = () => new Promise((resolve) => (finish = resolve));
    const first = source.load();
    const [day] = source.getItems()!;
    const finishFirst = finish;
    source.markAllItemsDirty();
    const second = source.load(day);
    finish('new');
    await second;
    finishFirst('old');
    await first;
    expect(day).toMatchObject({ events: 'new', loaded: true, dirty: false });

    source.answer = () => Promise.reject(new Error('offline'));
    source.markAllItemsDirty();
    await expect(source.load(day)).rejects.toThrow('offline');
    expect(day).toMatchObject({ events: 'new', dirty: true });
  });

  it('stay at the item shown when all are loaded again', async () => {
    const source = new Chapters({ id: 2 });
    const manager = new CoreSlidesItemsManager(source);
    const onSelectedItemUpdated = vi.fn();
    const stop = manager.addListener({ onSelectedItemUpdated });

    await source.load();
    manager.setSelectedItem(source.getItems()![2]);
    await source.load();
    expect(manager.getSelectedItem()).toBe(source.getItems()![2]);
    expect(onSelectedItemUpdated.mock.calls).toEqual([[{ id: 2 }], [{ id: 3 }]]);

    stop();
    source.ids = [1];
    await source.load();
    expect(manager.getSelectedItem()).toEqual({ id: 1 });
    expect(onSelectedItemUpdated).toHaveBeenCalledTimes(2);
  });
});
