import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { CoreScreenService } from '@/platform/screen';
import { CoreToasts } from '../dialogs/toasts';
import { CoreEvents } from '../events/events';
import { CoreNavigatorService } from '../navigation/navigator';
import { CoreSites } from '../sites/sites';
import { CoreItemsSourcesTracker } from './items-sources-tracker';
import { CorePagedItemsSource } from './paged-items-source';
import { CorePagedListManager } from './paged-list-manager';
import { CoreSiteItemsSource } from './site-items-source';
import { CoreSiteListManager } from './site-list-manager';
import { CoreSwipeItemsNavigator } from './swipe-items-navigator';

interface Person {
  id: number;
}

/** Seven people in pages of three, of which a search leaves out some. */
class People extends CorePagedItemsSource<Person> {
  static readonly reads: number[] = [];
  hidden: number[] = [];
  /** Those who have come first since. */
  newcomers: number[] = [];
  isOffline = false;

  constructor(
    readonly courseId: number,
    readonly search?: string | null,
  ) {
    super();
  }

  async loadPageItems(page: number) {
    People.reads.push(page);
    await Promise.resolve();
    if (this.isOffline) {
      throw new Error('offline');
    }
    const all = [...this.newcomers, 1, 2, 3, 4, 5, 6, 7];
    const items = all.slice(page * 3, page * 3 + 3);

    return {
      items: items.filter((id) => !this.hidden.includes(id)).map((id) => ({ id })),
      hasMoreItems: page < 2,
    };
  }

  getItemPath({ id }: Person): string {
    return String(id);
  }

  override getItemQueryParams() {
    return { search: this.search };
  }
}

const idsOf = (source: CorePagedItemsSource<Person>) => source.getItems()?.map(({ id }) => id);

describe('Lists', () => {
  let people: People;
  let siteId: string;

  const navigator = {
    pageChanges: new Subject<string>(),
    path: '/main/home/course;id=5/people',
    getCurrentRoute: vi.fn((): unknown => undefined),
    getCurrentPath: () => navigator.path,
    getRouteFullPath: () => navigator.path,
    navigate: vi.fn(async (..._: unknown[]) => true),
    openInnerPage: vi.fn(async (..._: unknown[]) => true),
  };
  const screen = { layoutObservable: new Subject<void>() };

  beforeEach(() => {
    vi.clearAllMocks();
    TestBed.overrideProvider(CoreNavigatorService, { useValue: navigator });
    TestBed.overrideProvider(CoreScreenService, { useValue: screen });
    siteId = 'one';
    vi.spyOn(CoreSites, 'getCurrentSiteId').mockImplementation(() => siteId);
    People.reads.length = 0;
    people = new People(5);
  });

  describe('a source', () => {
    it('has each item once, though something new has moved it to the next page', async () => {
      await people.load();
      people.newcomers = [8];
      await people.load();
      expect(idsOf(people)).toEqual([1, 2, 3, 4, 5]);
    });

    it('reads on where it was, also after pages with gaps, until there is no more', async () => {
      people.hidden = [2, 3, 5, 6];
      expect(people.isLoaded()).toBe(false);
      for (let count = 0; count < 5; count++) {
        await Promise.all([people.load(), people.load()]);
      }

      expect(idsOf(people)).toEqual([1, 4, 7]);
      expect(People.reads).toEqual([0, 1, 2]);
      expect(people.isCompleted()).toBe(true);
    });

    it('keeps what it has while it is read anew, and when that fails', async () => {
      await people.load();
      await people.load();
      people.setDirty(true);
      people.isOffline = true;
      const reload = people.load();
      expect(idsOf(people)).toHaveLength(6);
      await expect(reload).rejects.toThrow('offline');
      expect(idsOf(people)).toHaveLength(6);
      expect(people.isDirty()).toBe(true);

      people.isOffline = false;
      await people.load();
      expect(idsOf(people)).toEqual([1, 2, 3]);
      expect(people.isDirty()).toBe(false);
    });

    it('drops the answer to a read that was overtaken', async () => {
      await people.load();
      const next = people.load();
      await Promise.all([people.reload(), next]);
      expect(idsOf(people)).toEqual([1, 2, 3]);

      const late = people.load();
      people.reset();
      await late;
      expect(people.isLoaded()).toBe(false);
    });
  });

  it('shares one source for each account and arguments, for as long as somebody uses it', () => {
    const get = (...args: [number, (string | null)?]) =>
      CoreItemsSourcesTracker.getOrCreateSource(People, args);
    const list = get(5);
    expect(get(5, null)).toBe(list);
    expect(get(5, 'ani')).not.toBe(list);
    expect(get(6)).not.toBe(list);

    siteId = 'two';
    expect(CoreItemsSourcesTracker.getSource(People, [5])).toBeUndefined();
    siteId = 'one';
    const holders = [{}, {}];
    holders.forEach((holder) => CoreItemsSourcesTracker.addReference(list, holder));
    CoreItemsSourcesTracker.removeReference(list, holders[0]);
    expect(get(5)).toBe(list);
    CoreItemsSourcesTracker.removeReference(list, holders[1]);
    expect(CoreItemsSourcesTracker.getSource(People, [5])).toBeUndefined();

    get(5);
    CoreEvents.trigger(CoreEvents.LOGOUT, { siteId }, siteId);
    expect(CoreItemsSourcesTracker.getSource(People, [5])).toBeUndefined();
  });

  describe('a manager', () => {
    class ListPage {}

    const wide = { isWide: true, outletActivated: false };
    const narrow = { isWide: false, outletActivated: false };

    it('opens the first item beside the list, and marks the one shown', async () => {
      const manager = new CorePagedListManager(people, ListPage);
      await manager.load();
      await manager.start(narrow);
      expect(navigator.openInnerPage).not.toHaveBeenCalled();

      await manager.start(wide);
      expect(navigator.openInnerPage).toHaveBeenCalledWith(
        '/main/home/course;id=5/people/1',
        expect.objectContaining({ insteadOf: navigator.path }),
      );
      navigator.pageChanges.next('/main/home/course;id=5/people/2;search=a/grades');
      expect(manager.items.map((item) => manager.getItemAriaCurrent(item))).toEqual([
        null,
        'page',
        null,
      ]);
      navigator.pageChanges.next('/main/messages/people/1');
      expect(manager.items.some((item) => manager.getItemAriaCurrent(item))).toBe(false);
    });

    it('opens what was tapped last, however quick', async () => {
      const manager = new CorePagedListManager(people, ListPage);
      await manager.load();
      await manager.start(narrow);
      await Promise.all(manager.items.map((item) => manager.select(item)));

      expect(navigator.navigate).toHaveBeenLastCalledWith('/main/home/course;id=5/people/3', {
        params: { search: undefined },
        reset: false,
      });
    });

    describe('of what a site has', () => {
      /** Years that come in one answer, of which people choose the later ones. The future needs a connection. */
      class Years extends CoreSiteItemsSource<Person, { from: number }> {
        override choice = { from: 0 };
        onSite = [2024, 2025];
        answer?: Promise<void>;
        private known: number[] = [];

        getItemPath = ({ id }: Person) => String(id);

        protected override async prepare(): Promise<void> {
          await this.answer;
          this.known = [...this.onSite];
        }

        protected async readPage() {
          const { from } = this.choice;
          if (from > 2026) {
            throw new Error('offline');
          }
          return { items: this.known.filter((id) => id >= from).map((id) => ({ id })) };
        }
      }

      it.each([
        ['once', [2025], [[2025]], [2025, 2026]],
        ['and taken back', [2025, 0], [[2025], [2024, 2025]], [2024, 2025, 2026]],
        ['what can’t be had', [2025, 3000], [[2025], [2025]], [2025, 2026]],
      ])('shows what is new after somebody has chosen meanwhile: %s', async (_, ...expected) => {
        const [choices, shownMeanwhile, shownThen] = expected;
        vi.spyOn(CoreToasts, 'show').mockResolvedValue({ dismiss: async () => undefined });
        const years = new Years();
        const manager = new CoreSiteListManager<Person, Years>(years, ListPage);
        await manager.read();

        const { promise, resolve } = Promise.withResolvers<void>();
        Object.assign(years, { onSite: [2024, 2025, 2026], answer: promise });
        const reading = manager.read();
        const shown = [];
        for (const from of choices) {
          await manager.choose({ from });
          shown.push(idsOf(years));
        }
        expect(shown).toEqual(shownMeanwhile);
        resolve();
        await reading;
        expect(idsOf(years)).toEqual(shownThen);
      });

      it('no longer shows the former choice while people wait for the next one', async () => {
        const manager = new CoreSiteListManager<Person, Years>(new Years(), ListPage);
        await manager.read();
        const { promise, resolve } = Promise.withResolvers<void>();
        vi.spyOn(manager, 'reload').mockReturnValueOnce(promise);
        const choosing = manager.choose({ from: 2025 });
        await vi.waitFor(() => expect(manager.isChoosing()).toBe(true));
        resolve();
        await choosing;
        expect(manager.isChoosing()).toBe(false);
      });

      it('leaves the failure of a choice to that', async () => {
        const tell = vi.spyOn(CoreToasts, 'show').mockResolvedValue({ dismiss: async () => {} });
        const years = new Years();
        const manager = new CoreSiteListManager<Person, Years>(years, ListPage);
        await manager.read();
        const reading = manager.read();
        await Promise.all([manager.choose({ from: 3000 }), reading]);
        expect(tell).toHaveBeenCalledOnce();
        expect(idsOf(years)).toEqual([2024, 2025]);
      });
    });

    it('shows an empty list when nothing could be read, until a refresh fills it', async () => {
      const logActivity = vi.fn(() => Promise.reject(new Error('not logged')));
      vi.spyOn(console, 'warn').mockReturnValue();
      const manager = new CorePagedListManager(people, ListPage);
      Object.assign(manager, { logActivity });
      people.isOffline = true;
      await manager.reload().catch(() => manager.reset());
      await manager.start(narrow);
      expect([manager.loaded, manager.empty, manager.completed]).toEqual([true, true, true]);
      expect(logActivity).not.toHaveBeenCalled();

      people.isOffline = false;
      await manager.reload();
      await manager.load();
      expect([manager.loaded, manager.empty, manager.completed]).toEqual([true, false, false]);
      expect(logActivity).toHaveBeenCalledOnce();
    });
  });

  it('swipes from an item to its neighbours, past what is no item, into the next page', async () => {
    class PeopleNavigator extends CoreSwipeItemsNavigator<Person, People> {
      protected override skipItemInSwipe = ({ id }: Person) => id === 2;
    }
    const showing = (id: string) => {
      navigator.path = `/main/home/people/${id};search=a`;
      navigator.getCurrentRoute.mockReturnValue({
        snapshot: { pathFromRoot: [{ url: [{ path: id }] }, { url: [] }] },
      });
      return new PeopleNavigator(people);
    };

    const first = showing('1');
    await first.start();
    expect(first.getNeighbour('previous')).toBeUndefined();
    await first.navigateTo('next');
    expect(navigator.navigate).toHaveBeenCalledWith(
      '/main/home/people/3',
      expect.objectContaining({ replace: true }),
    );

    const last = showing('3');
    await last.start();
    expect(last.getNeighbour('next')).toEqual({ id: 4 });
    expect(showing('99').getNeighbour('next')).toBeUndefined();

    // Opened from its address, before anybody has scrolled down to it.
    people.reset();
    const farBelow = showing('7');
    await farBelow.start();
    expect(farBelow.getNeighbour('previous')).toEqual({ id: 6 });
  });
});
