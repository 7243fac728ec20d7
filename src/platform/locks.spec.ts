import { inAllTabs } from './locks';

/** Plays the browser's locks for several tabs. */
class Locks {
  private last: Promise<unknown> = Promise.resolve();

  async request<Result>(
    _: string,
    { signal }: LockOptions,
    task: () => Promise<Result>,
  ): Promise<Result> {
    const turn = this.last;
    const run = turn.then(() => {
      signal!.throwIfAborted();
      return task();
    });
    this.last = run.catch(() => undefined);
    const aborted = new Promise<never>((_, reject) =>
      signal!.addEventListener('abort', () => void turn.then(() => reject(signal!.reason))),
    );

    return Promise.race([run, aborted]);
  }
}

describe('inAllTabs', () => {
  beforeEach(() => vi.stubGlobal('navigator', { locks: new Locks() }));
  afterEach(() => vi.unstubAllGlobals());

  it('runs one task after the other, and tells how each ended', async () => {
    const order: string[] = [];
    const first = inAllTabs('a', async () => {
      await Promise.resolve();
      order.push('first');
      throw new Error('refused');
    });
    const second = inAllTabs('a', async () => order.push('second'));

    await expect(first).rejects.toThrow('refused');
    expect(await second).toBe(2);
    expect(order).toEqual(['first', 'second']);
  });

  it('lets others go on when the page was left, and begins what waited when somebody comes back', async () => {
    let end = (_: string) => {};
    const slow = inAllTabs('a', () => new Promise<string>((resolve) => (end = resolve)));
    const task = vi.fn(async () => 'later');
    const waiting = inAllTabs('a', task);
    await Promise.resolve();
    window.dispatchEvent(new Event('pagehide'));

    await new Promise((resolve) => setTimeout(resolve));
    expect(task).not.toHaveBeenCalled();
    expect(
      await navigator.locks.request(
        'a',
        { signal: new AbortController().signal },
        async () => 'other tab',
      ),
    ).toBe('other tab');

    window.dispatchEvent(new Event('pageshow'));
    expect(await waiting).toBe('later');
    end('done');
    expect(await slow).toBe('done');
  });
});
