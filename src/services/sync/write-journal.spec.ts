import { CoreWSError } from '@/services/errors/errors';
import { notReachedError } from '@/services/sites/failures';
import type { SiteFunction } from '@/services/sites/protocol.contract';
import type { CoreSite } from '@/services/sites/site';
import { SiteClock } from '@/services/time/site-clock';
import { WriteJournal, type WriteStep } from './write-journal';

declare global {
  interface SiteFunctions {
    test_add_text: SiteFunction<{ text: string }, { id: number }>;
    test_change_text: SiteFunction<{ id: number; text: string }, { status: boolean }>;
    test_keep_newest: SiteFunction<{ text: string; age: number }, { id: number }>;
  }
}

/** A site that keeps one text. It remembers the keys of writes, as sites do. */
class TestSite {
  text = '';
  /** When that was done, as sites reckon it: they only know when it has arrived, and how old it was. In seconds. */
  time = 0;
  /** How long writes are on their way, in milliseconds. */
  way = 0;
  /** What happens to the next write, before its answer gets lost. */
  losing?: 'after the work' | 'before the work' | 'refused';
  /** Lets a write that was lost on its way arrive after all. */
  arriveLate?: () => void;
  private readonly outcomes = new Map<string, object>();

  wsAvailable = () => true;

  async write(
    name: string,
    params: { key: string; text: string; age?: number },
    { writeKey = '' } = {},
  ): Promise<object> {
    if (name === 'core_site_get_write_outcome') {
      const outcome = this.outcomes.get(params.key) ?? { done: false };
      this.outcomes.set(params.key, outcome);
      return outcome;
    }
    const { losing } = this;
    this.losing = undefined;
    if (this.way) {
      vi.advanceTimersByTime(this.way);
    }
    if (losing === 'refused') {
      throw new CoreWSError({ errorcode: 'servererror' });
    }
    const work = () => {
      if (!this.outcomes.has(writeKey)) {
        const time = Math.floor(Date.now() / 1000) - (params.age ?? 0);
        if (time >= this.time) {
          Object.assign(this, { time, text: params.text });
        }
        this.outcomes.set(writeKey, { done: true, answer: { id: 1 } });
      }
    };
    if (losing === 'before the work') {
      this.arriveLate = work;
    } else {
      work();
    }
    if (losing) {
      throw notReachedError();
    }
    return { id: 1 };
  }
}

describe('WriteJournal', () => {
  let site: TestSite;
  let steps: (WriteStep | null)[];

  beforeEach(() => {
    site = new TestSite();
    steps = [];
  });

  /** Tries to send a text, the same for all versions of one thing. */
  const send = (text: string) => {
    const ofThisTry = structuredClone(steps);
    const save = async () => void (steps = structuredClone(ofThisTry));
    const journal = new WriteJournal(site as unknown as CoreSite, text, ofThisTry, save);

    return journal.write(
      'test_add_text',
      { text },
      {
        change: ({ id }, params) => ({
          function: 'test_change_text',
          params: { id, ...params },
        }),
      },
    );
  };
  const lose = async (text: string, when: TestSite['losing']) => {
    site.losing = when;
    await expect(send(text)).rejects.toThrow();
  };

  it('sends a text again that was changed and changed back while no answer came', async () => {
    await lose('First', 'after the work');
    await lose('Second', 'after the work');
    await send('First');
    expect(site.text).toBe('First');
  });

  it('lets no former change arrive after a newer one', async () => {
    await send('First');
    await lose('Second', 'before the work');
    await send('Third');
    site.arriveLate!();
    expect(site.text).toBe('Third');
  });

  it('changes nothing when the site has that version', async () => {
    await send('First');
    await lose('Second', 'after the work');
    const write = vi.spyOn(site, 'write');
    await send('Second');
    expect(write.mock.calls.map(([name]) => name)).toEqual(['core_site_get_write_outcome']);
  });

  it('repeats a write under its key where the site can’t tell what became of it, and none for other words', async () => {
    site.wsAvailable = () => false;
    const write = vi.spyOn(site, 'write');
    await lose('First', 'after the work');
    await send('First');
    await lose('Second', 'after the work');
    await send('Second');
    await send('Third');
    const keys = write.mock.calls.map(([, , options]) => options!.writeKey!);
    const [added, changed, changedAgain] = new Set(keys);
    expect(keys).toEqual([added, added, changed, changed, changedAgain]);
  });

  describe('for sites that keep what is newest', () => {
    beforeEach(() => void vi.useFakeTimers({ now: 1_800_000_000_300 }));
    afterEach(() => void vi.useRealTimers());

    const after = (seconds: number) => vi.advanceTimersByTime(1000 * seconds);
    const sendDone = async (text: string, done: number) => {
      const clock = await SiteClock.of('');
      const ofThisTry = structuredClone(steps);
      const save = async () => void (steps = structuredClone(ofThisTry));
      const journal = new WriteJournal(site as unknown as CoreSite, text, ofThisTry, save);
      await journal.write('test_keep_newest', async (former) => ({
        text,
        age: clock.ageOf(done, former),
      }));
    };
    const fail = async (text: string, done: number, how: TestSite['losing']) => {
      site.losing = how;
      await expect(sendDone(text, done)).rejects.toThrow();
    };

    /** Something was done, and then something else while that was on its way for half a minute. */
    const doBoth = async (losing?: TestSite['losing']) => {
      const done = Date.now() + 400;
      site.way = 30_000;
      site.losing = losing;
      await sendDone('First', Date.now()).catch(() => undefined);
      site.way = 0;
      return done;
    };

    it.each<[string, TestSite['losing'], (done: number) => unknown]>([
      ['at once', undefined, () => undefined],
      ['later', undefined, () => after(600)],
      ['after its answer was lost', 'after the work', () => after(600)],
      ['after a try that got lost', undefined, (done) => fail('Second', done, 'before the work')],
      ['after a refusal', undefined, (done) => fail('Second', done, 'refused')],
      ['after the clock was set', undefined, () => vi.setSystemTime(Date.now() + 3_600_000)],
    ])(
      'counts as newer what was done while the former was on its way: %s',
      async (_, losing, meet) => {
        const done = await doBoth(losing);
        await meet(done);
        await sendDone('Second', done);
        expect(site.text).toBe('Second');
      },
    );

    it('leaves alone what is newer, from another device', async () => {
      const done = await doBoth();
      after(10);
      Object.assign(site, { text: 'Elsewhere', time: Math.floor(Date.now() / 1000) });
      after(600);
      await sendDone('Second', done);
      expect(site.text).toBe('Elsewhere');
    });
  });
});
