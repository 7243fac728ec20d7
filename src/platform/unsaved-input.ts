const LOCK = 'unsaved-input';

/**
 * Tells that this tab holds something that isn't saved yet. Until the answered function is called (leaving the page
 * does the same), no update of the app reloads any tab.
 */
export function holdUnsavedInput(): () => void {
  let release = () => {};
  const released = new Promise<void>((resolve) => (release = resolve));
  void navigator.locks?.request(LOCK, { mode: 'shared' }, () => released);

  return release;
}

/** Runs the action if no tab holds unsaved input, and keeps new input waiting until it has ended. */
export async function withoutUnsavedInput(action: () => Promise<unknown>): Promise<void> {
  await navigator.locks.request(LOCK, { ifAvailable: true }, (lock) => lock && action());
}
