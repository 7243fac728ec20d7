import { filter, fromEvent, map, merge } from 'rxjs';

import { currentTurn, fallsAsleep } from './tab-turn';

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

/**
 * Deletes something when nobody works on these files any more. Others don't wait for a tab whose turn is over: what it would do
 * then is left to the next cleaning, so look at `turn` after whatever may take that long.
 */
export async function cleanWhenUnused(name: string, clean: Cleaning): Promise<void> {
  const run = () => untilTurnEnds(clean);
  await (navigator.locks ? navigator.locks.request(name, run) : run());
}

/** The same if nobody works on these files now. */
export async function cleanIfUnused(name: string, clean: Cleaning): Promise<void> {
  await navigator.locks?.request(
    name,
    { ifAvailable: true },
    async (lock) => lock && untilTurnEnds(clean),
  );
}

type Cleaning = (turn: AbortSignal) => Promise<void>;

function untilTurnEnds(clean: Cleaning): Promise<void> {
  const turn = currentTurn();
  const isOver = new Promise<void>((resolve) =>
    turn.aborted ? resolve() : turn.addEventListener('abort', () => resolve(), { once: true }),
  );

  return Promise.race([turn.aborted ? undefined : clean(turn), isOver]);
}

/**
 * Tells the other tabs that somebody works on something here, until the answered function is called. A page that may fall asleep
 * lets go of it until somebody comes back: nobody could wake it.
 */
export function holdLock(name: string): () => void {
  let release: (() => void) | undefined;
  const hold = () => {
    if (!release) {
      const released = new Promise<void>((resolve) => (release = resolve));
      void navigator.locks?.request(name, { mode: 'shared' }, () => released);
    }
  };
  const letGo = () => {
    release?.();
    release = undefined;
  };
  hold();
  const isAway = merge(
    // Browsers keep a page that was left for the way back.
    fromEvent(window, 'pagehide').pipe(map(() => true)),
    fromEvent(window, 'pageshow').pipe(map(() => false)),
    fromEvent(document, 'visibilitychange').pipe(
      filter(fallsAsleep),
      map(() => document.hidden),
    ),
  );
  const following = isAway.subscribe((away) => (away ? letGo() : hold()));

  return () => {
    following.unsubscribe();
    letGo();
  };
}

/** Whether somebody works on it, in any tab. */
export async function isLocked(name: string): Promise<boolean> {
  const { held = [] } = (await navigator.locks?.query()) ?? {};

  return held.some((lock) => lock.name === name);
}
