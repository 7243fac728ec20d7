import { CoreDb } from '@/services/db/db';
import { readStartCopy, type StartCopy, writeStartCopy } from './start-copy';

type Value = StartCopy[string];

const IS_WRONG = 'start-settings-wrong';

/**
 * A copy of the settings that the first screen depends on, in a storage that can be read at once. The databases have the
 * last word: only a browser that was killed right after a change, or has lost one of the two, finds them differing.
 */
export class StartSettings {
  private readonly isTrusted = isCopyTrusted();

  /** The setting that is being read. While the databases are opening, the copy answers. */
  async get(
    key: string,
    reading: Promise<Value>,
    isHarmless: (found: Value) => boolean = () => false,
  ): Promise<Value> {
    const known = readStartCopy()?.[key];
    if (!this.isTrusted || CoreDb.state.value !== 'starting') {
      const value = await reading;
      // Unless it was changed meanwhile.
      if (readStartCopy()?.[key] === known) {
        this.keep(key, value);
      }
      return value;
    }

    const value = known ?? null;
    this.keep(key, value);
    reading.then(
      (found) => found === value || isHarmless(found) || startAnew(),
      // Whoever can't do without the databases tells about it.
      () => undefined,
    );

    return value;
  }

  /** Follows a change of the settings. Of those that no start has asked for, there is no copy. */
  change(key: string, value: Value): void {
    if (key in (readStartCopy() ?? {})) {
      this.keep(key, value);
    }
  }

  private keep(key: string, value: Value): void {
    const copy = readStartCopy();
    if (copy && copy[key] !== value) {
      writeStartCopy({ ...copy, [key]: value });
    }
  }
}

function isCopyTrusted(): boolean {
  if (!readStartCopy()) {
    return false;
  }
  const isWrong = !!sessionStorage.getItem(IS_WRONG);
  sessionStorage.removeItem(IS_WRONG);

  return !isWrong;
}

/** This time, everybody waits for the databases. */
function startAnew(): void {
  sessionStorage.setItem(IS_WRONG, '1');
  location.reload();
}
