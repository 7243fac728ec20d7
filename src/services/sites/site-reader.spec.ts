import { firstValueFrom } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { CoreConstants, type CoreAppConfig } from '@/services/constants';
import { CoreDb } from '@/services/db/db';
import { CoreError, CoreSiteError, CoreWSError } from '@/services/errors/errors';
import { nextMoment } from '@/services/util/moments';
import {
  CoreSitesReadingStrategy as Strategy,
  type CoreSiteWSPreSets,
  STILL_GOOD,
} from './read-options';
import { SiteCache } from './site-cache';
import { SiteReader } from './site-reader';
import type { SiteCall } from './ws';

const MINUTE = 60_000;
const CALL = { function: 'mod_book_get_chapters', params: { bookid: 3 } };
const PRESETS = { cacheKey: 'book:3' };

const notReached = new CoreError('No connection');
const refused = new CoreWSError({ errorcode: 'nopermissions', message: 'You may not' });
const sessionEnded = new CoreSiteError({ errorcode: 'sessionended', message: 'Sign in again' });

/** Questions to the site that wait for the test to answer them. */
class Site {
  readonly questions: { call: SiteCall; answer(value: unknown): void; fail(error: Error): void }[] =
    [];

  readonly ask = (call: SiteCall, onSent: () => void) => {
    onSent();
    return new Promise<unknown>((answer, fail) => this.questions.push({ call, answer, fail }));
  };

  async next(): Promise<(typeof this.questions)[0]> {
    await vi.waitFor(() => expect(this.questions).not.toHaveLength(0), { interval: 1 });
    return this.questions.shift()!;
  }
}

describe('SiteReader', () => {
  let site: Site;
  let reader: SiteReader;

  beforeEach(() => {
    CoreConstants.CONFIG = { cache_update_frequency_usually: 7 * MINUTE } as CoreAppConfig;
    // Later than all moments of the tests before, which may be those of other files.
    vi.useFakeTimers({ toFake: ['Date'], now: nextMoment() });
    site = new Site();
    reader = new SiteReader(site.ask, new SiteCache('a'));
  });

  afterEach(() => void vi.useRealTimers());

  const read = async (preSets: CoreSiteWSPreSets = {}) =>
    (await reader.read(CALL, { ...PRESETS, ...preSets })).answer;
  const wait = (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE);

  /** Reads, and has the site answer. */
  async function store(answer: unknown): Promise<void> {
    const reading = read({ getFromCache: false });
    (await site.next()).answer(answer);
    await reading;
  }

  // What a read gives when "old" is stored, and the site answers "new" or fails.
  const NORMAL = {};
  const CACHE_FIRST = { readingStrategy: Strategy.CACHE_FIRST };
  const SERVER_ONLY = { readingStrategy: Strategy.SERVER_ONLY };
  const SERVER_FIRST = { readingStrategy: Strategy.SERVER_FIRST };
  const NEWEST = { getNewest: true };
  const NO_CACHE = { getFromCache: false };

  it.each([
    ['fresh', NORMAL, undefined, 'old'],
    ['fresh', CACHE_FIRST, undefined, 'old'],
    ['fresh', SERVER_ONLY, 'new', 'new'],
    ['fresh', SERVER_ONLY, notReached, notReached],
    ['fresh', SERVER_FIRST, 'new', 'new'],
    ['fresh', NEWEST, 'new', 'new'],
    ['fresh', NEWEST, notReached, 'old'],
    ['fresh', NO_CACHE, 'new', 'new'],
    ['fresh', NO_CACHE, notReached, notReached],
    ['expired', NORMAL, 'new', 'new'],
    ['expired', NORMAL, notReached, 'old'],
    ['expired', NORMAL, refused, refused],
    ['expired', CACHE_FIRST, undefined, 'old'],
    ['expired', SERVER_FIRST, notReached, 'old'],
    ['expired', SERVER_FIRST, sessionEnded, 'old'],
    ['fresh', SERVER_FIRST, refused, refused],
    ['invalidated', NORMAL, 'new', 'new'],
    ['invalidated', NORMAL, notReached, 'old'],
    ['invalidated', CACHE_FIRST, undefined, 'old'],
    ['absent', CACHE_FIRST, 'new', 'new'],
    ['absent', SERVER_FIRST, notReached, notReached],
    ['absent', NORMAL, notReached, notReached],
  ])('%s answer, %o, site says %s: %s', async (state, preSets, siteAnswer, expected) => {
    if (state !== 'absent') {
      await store('old');
    }
    wait(state === 'expired' ? 8 : 6);
    if (state === 'invalidated') {
      await reader.invalidate({ cacheKey: 'book:3' });
    }

    const result = read(preSets).then(JSON.parse, (error) => error);
    if (siteAnswer instanceof Error) {
      (await site.next()).fail(siteAnswer);
    } else if (siteAnswer) {
      (await site.next()).answer(siteAnswer);
    }

    expect(await result).toBe(expected);
    expect(site.questions).toHaveLength(0);
    if (siteAnswer === 'new') {
      expect(JSON.parse(await read(CACHE_FIRST))).toBe('new');
    }
  });

  it('takes a site that keeps silent for one that can’t be reached, and tells when it has spoken', async () => {
    const toFake = ['Date', 'setTimeout', 'clearTimeout'] as const;
    vi.useFakeTimers({ toFake: [...toFake], now: nextMoment(), shouldAdvanceTime: true });
    const hasSpoken = firstValueFrom(CoreNetwork.lateAnswers);
    await store('old');
    wait(8);
    const reading = read();
    const question = await site.next();
    await vi.advanceTimersByTimeAsync(6000);
    expect(await reading).toBe('"old"');

    // By now, nobody else waits that long.
    const other = read(SERVER_FIRST);
    await site.next();
    await vi.advanceTimersByTimeAsync(1000);
    expect(await other).toBe('"old"');
    question.answer('new');
    await hasSpoken;
    expect(await read(CACHE_FIRST)).toBe('"new"');

    // Whoever shows that already rather waits.
    await reader.invalidate();
    const patient = read({ readingStrategy: STILL_GOOD });
    const late = await site.next();
    await vi.advanceTimersByTimeAsync(9000);
    late.answer('newest');
    expect(await patient).toBe('"newest"');
  });

  it('keeps answers apart by parameters, in any order, and invalidates them by key or beginning', async () => {
    await store('old');
    const same = { function: CALL.function, params: { extra: undefined, bookid: 3 } };
    expect((await reader.read(same, {})).answer).toBe('"old"');

    const other = reader.read({ ...CALL, params: { bookid: 4 } }, { cacheKey: 'book:4' });
    (await site.next()).answer('other');
    await other;
    await reader.invalidate({ cacheKey: 'book:4' });
    await reader.invalidate({ prefix: 'mod_forum_' });
    expect(JSON.parse(await read())).toBe('old');

    await reader.invalidate({ prefix: 'mod_book_' });
    void read();
    await site.next();
  });

  it('asks anew on a full device, too, which has no room to note that an answer has expired', async () => {
    vi.spyOn(console, 'error').mockReturnValue();
    await store('old');
    await CoreDb.site('a').execute('pragma query_only = 1');
    await reader.invalidate({ cacheKey: 'book:4' });
    expect(await read()).toBe('"old"');

    await reader.invalidate(PRESETS);
    const reading = read();
    (await site.next()).answer('new');
    expect(await reading).toBe('"new"');

    // With some room again, what people do themselves is noted there, and doesn't make it any newer.
    await CoreDb.site('a').execute('pragma query_only = 0');
    await reader.update({ prefix: 'mod_book_', of: {}, apply: (text) => `${text} and mine` });
    const readingOn = read();
    (await site.next()).answer('newest');
    expect(await readingOn).toBe('"newest"');
    expect(await read()).toBe('"newest"');
    vi.restoreAllMocks();
  });

  it('tells of no late answer that a full device can’t store: people would ask for it for ever', async () => {
    const toFake = ['Date', 'setTimeout', 'clearTimeout'] as const;
    vi.useFakeTimers({ toFake: [...toFake], now: nextMoment(), shouldAdvanceTime: true });
    vi.spyOn(console, 'error').mockReturnValue();
    const tell = vi.spyOn(CoreNetwork, 'noteLateAnswer');
    await store('old');
    await CoreDb.site('a').execute('pragma query_only = 1');
    await reader.invalidate(PRESETS);
    const reading = read();
    const question = await site.next();
    await vi.advanceTimersByTimeAsync(6000);
    expect(await reading).toBe('"old"');
    question.answer('new');
    await vi.advanceTimersByTimeAsync(100);
    expect(tell).not.toHaveBeenCalled();
    vi.restoreAllMocks();
  });

  it('asks anew when the clock of the device was set back', async () => {
    await store('old');
    wait(-60);
    const reading = read();
    (await site.next()).answer('new');

    expect(JSON.parse(await reading)).toBe('new');
  });

  it('asks once for equal reads, unless the answer may be older than what the reader needs', async () => {
    const readings = [read(), read()];
    const first = await site.next();
    const afterSending = read(SERVER_ONLY);
    const second = await site.next();
    first.answer('first');
    second.answer('second');

    expect(await Promise.all([...readings, afterSending])).toEqual(
      ['first', 'first', 'second'].map((text) => JSON.stringify(text)),
    );
  });

  it('takes an answer that was on its way during an invalidation for an expired one', async () => {
    const before = read();
    const first = await site.next();
    await reader.invalidate({ cacheKey: 'book:3' });
    first.answer('before');
    await before;
    expect(JSON.parse(await read(CACHE_FIRST))).toBe('before');

    const after = read();
    (await site.next()).answer('after');
    expect(JSON.parse(await after)).toBe('after');
  });

  it('never gives or stores an answer that is older than one it has given', async () => {
    const before = read();
    const first = await site.next();
    await reader.invalidate({ cacheKey: 'book:3' });
    await store('after');
    first.answer('before');

    expect(JSON.parse(await before)).toBe('after');
    expect(JSON.parse(await read())).toBe('after');
  });

  it('asks once for what has to be newer than a moment', async () => {
    const readSince = (moment: number) =>
      read({ getNewest: true, readingStrategy: { askedSince: moment } });
    await store('old');
    const opened = nextMoment();
    const first = readSince(opened);
    const question = await site.next();
    const joined = readSince(opened);
    question.answer('new');
    expect(await Promise.all([first, joined])).toEqual(['"new"', '"new"']);
    expect(await readSince(opened)).toBe('"new"');
    expect(site.questions).toHaveLength(0);

    const offline = readSince(nextMoment());
    (await site.next()).fail(notReached);
    expect(await offline).toBe('"new"');

    // What was refused since isn't shown from what was stored before.
    const later = nextMoment();
    for (let turn = 0; turn < 2; turn++) {
      const reading = readSince(later);
      (await site.next()).fail(refused);
      await expect(reading).rejects.toBe(refused);
    }
  });

  it('brings answers up to date, also those on their way, and none that the site gives later', async () => {
    await store(['Crab']);
    const slow = read(SERVER_FIRST);
    const late = await site.next();
    const update = (bookid: number, apply: (answer: unknown) => unknown) =>
      reader.update({ prefix: 'mod_book_get_chapters:', of: { bookid }, apply });
    await update(3, (chapters) => [...(chapters as string[]), 'Eel']);
    await update(4, () => []);
    expect(await read(CACHE_FIRST)).toBe('["Crab","Eel"]');
    late.answer(['Crabs']);
    expect(await slow).toBe('["Crabs","Eel"]');
    expect(await read(CACHE_FIRST)).toBe('["Crabs","Eel"]');

    await store(['Crabs']);
    expect(await read(CACHE_FIRST)).toBe('["Crabs"]');
    await update(3, () => undefined);
    const gone = read(CACHE_FIRST);
    (await site.next()).fail(notReached);
    await expect(gone).rejects.toBe(notReached);
  });

  it('asks again for what the site would refuse by now', async () => {
    const reading = read();
    const late = await site.next();
    const apply = () => undefined;
    await reader.update({ prefix: 'mod_book_get_chapters:', of: { bookid: 3 }, apply });
    late.answer(['Crab']);
    (await site.next()).fail(refused);

    await expect(reading).rejects.toBe(refused);
  });

  it('keeps what another tab knows when an older answer comes late', async () => {
    const otherTab = new SiteReader(site.ask, new SiteCache('a'));
    const apply = (chapters: unknown) => [...(chapters as string[]), 'Eel'];
    const changes: [() => Promise<unknown>, string][] = [
      [
        () => otherTab.update({ prefix: 'mod_book_get_chapters:', of: { bookid: '3' }, apply }),
        '["Crab","Eel"]',
      ],
      [() => otherTab.invalidate({ cacheKey: 'book:3' }), '["Crab"]'],
      [
        async () => {
          const reading = otherTab.read(CALL, SERVER_ONLY);
          (await site.next()).answer(['Crab', 'Gull']);
          await reading;
        },
        '["Crab","Gull"]',
      ],
    ];
    for (const [change, expected] of changes) {
      await store(['Crab']);
      const slow = read(SERVER_FIRST);
      const late = await site.next();
      await change();
      late.answer(['Late']);
      await slow;

      expect((await otherTab.read(CALL, CACHE_FIRST)).answer).toBe(expected);
    }
  });

  it('observes: the expired answer first, then the new one if it differs', async () => {
    const observe = () => {
      const seen: unknown[] = [];
      const ended = new Promise<void>((resolve) =>
        reader.observe(CALL, PRESETS).subscribe({
          next: ({ answer }) => seen.push(JSON.parse(answer)),
          error: (error) => resolve(void seen.push(error)),
          complete: resolve,
        }),
      );
      return { seen, ended };
    };
    await store('old');
    const results: [unknown, unknown[]][] = [
      ['old', ['old']],
      [notReached, ['old']],
      [refused, ['old', refused]],
      ['new', ['old', 'new']],
    ];

    for (const [siteAnswer, expected] of results) {
      await reader.invalidate();
      const { seen, ended } = observe();
      const question = await site.next();
      expect(seen).toEqual(['old']);
      if (siteAnswer instanceof Error) {
        question.fail(siteAnswer);
      } else {
        question.answer(siteAnswer);
      }
      await ended;
      expect(seen).toEqual(expected);
    }

    const { seen, ended } = observe();
    await ended;
    expect(seen).toEqual(['new']);
  });

  it('sends secrets, but keeps them nowhere', async () => {
    const reading = read({ secrets: { password: 'sesame' } });
    const question = await site.next();
    expect(question.call.params).toEqual({ bookid: 3, password: 'sesame' });
    question.answer('opened');
    await reading;
    // The answer is found without them.
    expect(await read()).toBe('"opened"');
  });
});

it('reads what a former version has stored, whose table a full device keeps as it was', async () => {
  const cache = new SiteCache('a');
  await cache.store('f:{}', { answer: '3', asked: 5 }, {}, { known: 5, hasExpired: false });
  await CoreDb.site('a').execute('alter table site_answers drop column asked');

  expect(await cache.get('f:{}')).toMatchObject({ answer: '3', asked: 0 });
});
