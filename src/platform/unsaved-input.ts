const LOCK = 'unsaved-input';

/** What this tab holds, each until it is released. */
const held = new Set<Promise<void>>();

/**
 * Tells that this tab holds something that isn't saved yet. Until the answered function is called (leaving the page
 * does the same), no update of the app reloads any tab.
 */
export function holdUnsavedInput(): () => void {
  let release = () => {};
  const released = new Promise<void>((resolve) => (release = resolve));
  held.add(released);
  void released.then(() => held.delete(released));
  void navigator.locks?.request(LOCK, { mode: 'shared' }, () => released);

  return release;
}

/** Whether this tab holds something that isn't saved yet. */
export const hasUnsavedInput = () => held.size > 0;

/** Resolves when all that this tab holds was saved or given up. */
export async function waitForUnsavedInput(): Promise<void> {
  while (hasUnsavedInput()) {
    await Promise.all(held);
  }
}

/**
 * Gives up the page, and never resolves then. While this tab holds something that isn't saved yet, the page goes on; it is
 * given up afterwards.
 */
export async function restart(start: () => void): Promise<void> {
  if (hasUnsavedInput()) {
    void waitForUnsavedInput().then(start);
  } else {
    start();
    await new Promise(() => {});
  }
}

/** The same at once, whatever this tab holds. The browser doesn't ask either. */
export async function restartNow(start: () => void): Promise<void> {
  held.clear();
  start();
  await new Promise(() => {});
}

/** Runs the action if no tab holds unsaved input, and keeps new input waiting until it has ended. */
export async function withoutUnsavedInput(action: () => Promise<unknown>): Promise<void> {
  await navigator.locks.request(LOCK, { ifAvailable: true }, (lock) => lock && action());
}
