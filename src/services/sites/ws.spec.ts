import { CoreConstants, type CoreAppConfig } from '@/services/constants';
import { CoreWait } from '@/services/util/wait';
import { ReadQueue } from './read-queue';
import { checkSite } from './site-check';
import { CoreWS } from './ws';

const config = (wwwroot: string) => ({ answer: { wwwroot, sitename: 'School', typeoflogin: 1 } });
const refusal = { errorcode: 'webservicesnotenabled', message: 'No apps here' };

describe('CoreWS', () => {
  beforeEach(() => {
    CoreConstants.CONFIG = {
      sites: [],
      wsservice: 'app',
    } as Partial<CoreAppConfig> as CoreAppConfig;
    vi.spyOn(console, 'warn').mockReturnValue();
  });

  afterEach(() => {
    vi.unstubAllGlobals();
    vi.useRealTimers();
  });

  it.each([
    ['a refusal', () => Response.json({ error: refusal }), 'CoreWSError'],
    [
      'an ended session',
      () => Response.json({ error: { errorcode: 'sessionended' } }),
      'CoreSiteError',
    ],
    ['the page of a network', () => new Response('<p>Pay here</p>'), 'CoreError'],
    ['JSON of something else', () => Response.json({ result: 3 }), 'CoreError'],
    ['the error of a network', () => Response.json({ error: 'Sign in first' }), 'CoreError'],
    ['a broken server', () => new Response('', { status: 500 }), 'CoreError'],
    [
      'too many at once',
      () => Response.json({ error: { errorcode: 'toomany' } }, { status: 429 }),
      'SiteClosedError',
    ],
    ['a closed site', () => new Response('<h1>503</h1>', { status: 503 }), 'SiteClosedError'],
    [
      'a closed site that says more',
      () => Response.json({ error: { errorcode: 'sitemaintenance' } }, { status: 503 }),
      'SiteClosedError',
    ],
    ['no connection', () => Promise.reject(new TypeError('Failed to fetch')), 'CoreError'],
  ])('takes %s for what it is', async (_, answer, expected) => {
    vi.stubGlobal('fetch', async () => answer());
    const calls = [
      { function: 'a', params: {} },
      { function: 'b', params: {} },
    ];

    await expect(CoreWS.call('https://a.example', calls[0])).rejects.toHaveProperty(
      'name',
      expected,
    );
    await expect(CoreWS.callBatch('https://a.example', calls, 'token')).rejects.toHaveProperty(
      'name',
      expected,
    );
  });

  it('takes null for absent, as many servers mean it, unless it says something', async () => {
    const course = { id: 1, contacts: null, progress: 0, cells: [null, { note: null }] };
    const answer = { courses: [course], success: null };
    vi.stubGlobal('fetch', async (url: string) =>
      Response.json(url.endsWith('/batch') ? [{ answer }, { answer: null }] : { answer }),
    );
    const call = { function: 'a', params: {} };
    const expected = { courses: [{ id: 1, progress: 0, cells: [null, {}] }], success: null };

    expect(await CoreWS.call('https://a.example', call)).toEqual(expected);
    expect(await CoreWS.call('https://a.example', call, '', { keepsNulls: true })).toEqual(answer);
    const queue = new ReadQueue((calls) => CoreWS.callBatch('https://a.example', calls, 'token'));
    const reads = [1, 2].map(() => queue.ask(call, () => {}));
    expect(await Promise.all(reads)).toEqual([expected, null]);
  });

  it.each([1, 5, 10])('asks for much with a few requests at a time, of up to %i', async (limit) => {
    Object.assign(CoreConstants.CONFIG, { wsrequestqueuelimit: limit, wsrequestqueuedelay: 0 });
    let underWay = 0;
    const atOnce: number[] = [];
    const sizes: number[] = [];
    const queue = new ReadQueue(async (calls) => {
      atOnce.push(++underWay);
      sizes.push(calls.length);
      await new Promise((resolve) => setTimeout(resolve));
      underWay--;
      return calls.map(({ params }) => ({ answer: params }));
    });
    const numbers = Array.from({ length: 205 }, (_, index) => index);
    const reads = numbers.map((params) => queue.ask({ function: 'a', params }, () => {}));

    expect(await Promise.all(reads)).toEqual(numbers);
    expect(Math.max(...atOnce)).toBe(6);
    expect(Math.max(...sizes)).toBe(limit);
  });

  it('keeps nobody behind the download of a course, or behind requests that hang', async () => {
    Object.assign(CoreConstants.CONFIG, { wsrequestqueuelimit: 10, wsrequestqueuedelay: 0 });
    vi.useFakeTimers();
    const asked: unknown[] = [];
    const queue = new ReadQueue((calls) => {
      asked.push(...calls.map(({ params }) => params));
      return asked.length > 10 ? new Promise(() => {}) : CoreWait.wait(100).then(() => []);
    });
    const ask = (params: unknown) =>
      void queue.ask({ function: 'a', params }, () => {}).catch(() => {});
    Array.from({ length: 200 }).forEach(() => ask('download'));
    ask('tapped');
    await vi.advanceTimersByTimeAsync(200);
    expect(asked).toContain('tapped');

    ask('tapped later');
    await vi.advanceTimersByTimeAsync(12_000);
    expect(asked).toContain('tapped later');
  });

  it.each([
    ['a call', {}, false, [60, 60]],
    ['a small write that may be repeated', {}, true, [15, 60]],
    ['a large one', { text: 'a'.repeat(50_000) }, true, [60, 60]],
  ])('gives up %s when no answer comes', async (_, params, canRepeat, limits) => {
    vi.useFakeTimers();
    vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
      return new Promise((_, reject) =>
        signal!.addEventListener('abort', () => reject(new Error())),
      );
    });
    for (const seconds of limits) {
      const start = Date.now();
      const call = CoreWS.call('https://a.example', { function: 'a', params }, '', { canRepeat });
      const result = call.catch((error) => [error.name, Date.now() - start]);
      await vi.runAllTimersAsync();

      expect(await result).toEqual(['CoreError', seconds * 1000]);
    }
  });

  describe('checkSite', () => {
    let asked: string[];

    /** Sites by address: what they answer, or where they have moved. */
    function offer(sites: Record<string, object | string>): void {
      asked = [];
      vi.stubGlobal('fetch', async (address: string) => {
        const [url, path] = address.split('/webservice');
        asked.push(url);
        const site = sites[url];
        if (!site) {
          throw new TypeError('Failed to fetch');
        }
        const response = Response.json(site);
        return typeof site === 'string'
          ? Object.defineProperties(response, {
              redirected: { value: true },
              url: { value: `${site}/webservice${path}` },
            })
          : response;
      });
    }

    const HTTPS = 'https://a.example';
    const WWW = 'https://www.a.example';
    const HTTP = 'http://a.example';

    it.each([
      ['the typed address', 'a.example/', { [HTTPS]: config(HTTPS) }, HTTPS, [HTTPS]],
      ['with "www."', 'a.example', { [WWW]: config(WWW) }, WWW, [HTTPS, WWW]],
      ['without "www."', WWW, { [HTTPS]: config(HTTPS) }, HTTPS, [WWW, HTTPS]],
      ['without https', 'a.example', { [HTTP]: config(HTTP) }, HTTP, [HTTPS, WWW, HTTP]],
      ['never less safe than typed', HTTPS, { [HTTP]: config(HTTP) }, undefined, [HTTPS, WWW]],
      [
        'where redirects lead',
        HTTP,
        { [HTTP]: `${WWW}/learn`, [`${WWW}/learn`]: config(`${WWW}/learn`) },
        `${WWW}/learn`,
        [HTTP, `${WWW}/learn`],
      ],
      [
        "the site's own address",
        HTTPS,
        { [HTTPS]: config(WWW), [WWW]: config(WWW) },
        WWW,
        [HTTPS, WWW],
      ],
      ['not an own address that is dead', HTTPS, { [HTTPS]: config(WWW) }, HTTPS, [HTTPS, WWW]],
      ['not an own address without https', HTTPS, { [HTTPS]: config(HTTP) }, HTTPS, [HTTPS]],
    ])('finds %s', async (_, typed, sites, siteUrl, expectedAsked) => {
      offer(sites);
      const check = await checkSite(typed).catch(() => undefined);

      expect(check?.siteUrl).toBe(siteUrl);
      expect(asked).toEqual(expectedAsked);
    });

    it('tells why a site refuses the app, and asks no neighbour then', async () => {
      offer({ [HTTPS]: { error: refusal } });
      await expect(checkSite(HTTPS)).rejects.toMatchObject({
        name: 'CoreSiteError',
        message: 'No apps here',
        debug: { code: 'webservicesnotenabled' },
      });
      expect(asked).toEqual([HTTPS]);
    });
  });
});
