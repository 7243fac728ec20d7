/*
 * Several tabs work on the same files. Whoever makes files and notes them afterwards holds a lock meanwhile, beside others
 * who do the same; whoever deletes what nobody has noted needs it alone.
 */

/** Runs a task, during which nobody cleans up. */
export async function keepFromCleaning<Result>(
  name: string,
  task: () => Promise<Result>,
): Promise<Result> {
  return navigator.locks ? navigator.locks.request(name, { mode: 'shared' }, task) : task();
}

/** Runs a task when nobody works on these files any more. */
export async function cleanWhenUnused(name: string, clean: () => Promise<void>): Promise<void> {
  await (navigator.locks ? navigator.locks.request(name, clean) : clean());
}

/** Runs a task if nobody works on these files now. */
export async function cleanIfUnused(name: string, clean: () => Promise<void>): Promise<void> {
  await navigator.locks?.request(name, { ifAvailable: true }, async (lock) => lock && clean());
}

/*
 * Browsers keep a page that was left for the way back. In Safari it sleeps with all its locks, and others would wait for it, so
 * it lets go of these.
 */

/** Runs the task while no other tab runs one of that name. A page that is left in the middle may end its task later. */
export async function inAllTabs<Result>(
  name: string,
  task: () => Promise<Result>,
): Promise<Result> {
  let run = navigator.locks ? undefined : task();
  while (!run) {
    const isHere = new AbortController();
    const { signal } = isHere;
    const leave = () => isHere.abort();
    window.addEventListener('pagehide', leave);
    const isLeft = new Promise((resolve) => signal.addEventListener('abort', resolve));
    await navigator.locks
      .request(name, { signal }, () => {
        run = task();
        return Promise.race([run, isLeft]);
      })
      .catch((error) => {
        if (!run && !signal.aborted) {
          throw error;
        }
      });
    window.removeEventListener('pagehide', leave);
    if (!run) {
      await new Promise((resolve) => window.addEventListener('pageshow', resolve, { once: true }));
    }
  }

  return run;
}

/** Tells the other tabs that something goes on here, until the answered function is called. */
export function holdLock(name: string): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let release = () => {};
  const hold = () => {
    const released = new Promise<void>((resolve) => (release = resolve));
    void navigator.locks?.request(name, { mode: 'shared' }, () => released);
  };
  hold();
  window.addEventListener('pagehide', () => release(), { signal });
  window.addEventListener('pageshow', ({ persisted }) => persisted && hold(), { signal });

  return () => {
    listening.abort();
    release();
  };
}
