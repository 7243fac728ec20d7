import type { CoreSiteWriteOutcome } from '../../src/services/sites/site.contract.ts';
import type { Person } from './people.ts';
import { refuse } from './refusal.ts';
import type { DemoSite } from './site.ts';

/** What became of a write with a key: its answer, or nothing when it isn't to be done any more. */
export type Write = { answer: unknown } | { withdrawn: true };

const underWay = new WeakMap<DemoSite, Map<string, Promise<unknown>>>();

/** Does what a key stands for, unless it was done before. A refusal leaves the key as if it had never been used. */
export async function doOnce(
  site: DemoSite,
  user: Person,
  key: string,
  work: () => unknown,
): Promise<unknown> {
  const id = idOf(user, key);
  const former = site.state.writes?.[id];
  if (former) {
    return 'answer' in former ? former.answer : refuse('writewithdrawn');
  }

  const running = runningOf(site);
  const run =
    running.get(id) ??
    Promise.resolve(work())
      .then((answer = null) => {
        writesOf(site)[id] = { answer: structuredClone(answer) };
        return answer;
      })
      .finally(() => running.delete(id));
  running.set(id, run);

  return run;
}

/** Tells whether a write was done. One that wasn't is refused from now on, should it still arrive. */
export async function outcomeOf(
  site: DemoSite,
  user: Person,
  key: string,
): Promise<CoreSiteWriteOutcome> {
  const id = idOf(user, key);
  await Promise.allSettled([runningOf(site).get(id)]);
  const write = (writesOf(site)[id] ??= { withdrawn: true });

  return 'answer' in write ? { done: true, answer: write.answer } : { done: false };
}

const idOf = (user: Person, key: string) => `${user.id} ${key}`;
const writesOf = (site: DemoSite) => (site.state.writes ??= {});

function runningOf(site: DemoSite): Map<string, Promise<unknown>> {
  const running = underWay.get(site) ?? new Map<string, Promise<unknown>>();
  underWay.set(site, running);

  return running;
}
