const COPY = 'start-settings';

/** The settings that the first screen depends on, by their names; null for those without a value. */
export type StartCopy = Record<string, string | number | null>;

/** The copy that `StartSettings` keeps; nothing in browsers that don't let pages store anything. */
export function readStartCopy(): StartCopy | undefined {
  try {
    return JSON.parse(localStorage.getItem(COPY) ?? '{}') as StartCopy;
  } catch {
    return undefined;
  }
}

/** In a full storage the former copy stays. The next start finds that out. */
export function writeStartCopy(copy: StartCopy): void {
  try {
    localStorage.setItem(COPY, JSON.stringify(copy));
  } catch {
    // See above.
  }
}
