import { CoreError, CoreSiteError, CoreWSError } from '@/services/errors/errors';
import type { SiteFunction } from '@/services/sites/protocol.contract';
import { siteInfo } from '@/testing/site';
import { CoreSitesFactory } from './sites-factory';
import type { SiteWriteOptions } from './ws';

declare global {
  interface SiteFunctions {
    test_add_file: SiteFunction<Record<never, never>, { id: number }>;
  }
}

const SCHOOL = 'https://school.example';
const ASK = 'core_site_get_write_outcome';
const done = { answer: { id: 1 } };
const refused = { error: { errorcode: 'nopermissions', message: 'No' } };
const ended = { error: { errorcode: 'sessionended', message: 'Sign in' } };
const lost = undefined;

interface Case {
  write: object | undefined;
  /** What the site says became of it. */
  outcome?: object | undefined;
  options?: SiteWriteOptions;
  functions?: string[];
  result: unknown;
  hasAsked?: boolean;
  hasKey?: boolean;
}

const cases: [name: string, test: Case][] = [
  ['one that arrives', { write: done, result: { id: 1 } }],
  ['one that is refused', { write: refused, result: CoreWSError }],
  [
    'one whose answer gets lost',
    {
      write: lost,
      outcome: { answer: { done: true, answer: { id: 1 } } },
      hasAsked: true,
      result: { id: 1 },
    },
  ],
  [
    'one that gets lost itself',
    { write: lost, outcome: { answer: { done: false } }, hasAsked: true, result: CoreError },
  ],
  ['one without a connection', { write: lost, outcome: lost, hasAsked: true, result: CoreError }],
  // The site refuses the question: nobody knows whether it did the work.
  ['one with an unclear end', { write: lost, outcome: refused, hasAsked: true, result: CoreError }],
  [
    'one after which the session ends',
    { write: lost, outcome: ended, hasAsked: true, result: CoreSiteError },
  ],
  [
    'one that only asks',
    { write: lost, options: { onlyAsks: true }, hasKey: false, result: CoreError },
  ],
  ['one with a key of its own', { write: lost, options: { writeKey: 'own' }, result: CoreError }],
  ['one to an old site', { write: lost, functions: [], hasKey: false, result: CoreError }],
];

it.each(cases)('does a write once: %s', async (_, test) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const sent: { name: string; key: string | null; params: { key?: string } }[] = [];
  vi.stubGlobal('fetch', async (url: string, { headers, body }: RequestInit) => {
    const name = url.split('/').at(-1)!;
    sent.push({
      name,
      key: new Headers(headers).get('Write-Key'),
      params: JSON.parse(String(body)),
    });
    const answer = name === ASK ? test.outcome : test.write;
    return answer ? Response.json(answer) : Promise.reject(new TypeError('Failed to fetch'));
  });
  const site = CoreSitesFactory.makeAuthenticatedSite(SCHOOL, 'token', {
    infos: siteInfo(SCHOOL, { functions: test.functions ?? [ASK] }),
  });

  const result = await site
    .write('test_add_file', {}, test.options)
    .catch((error) => error.constructor);

  expect(result).toEqual(test.result);
  const [write, question, ...others] = sent;
  expect(!!write.key).toBe(test.hasKey ?? true);
  expect(question?.params.key).toBe(test.hasAsked ? write.key : undefined);
  expect(others).toEqual([]);
});
