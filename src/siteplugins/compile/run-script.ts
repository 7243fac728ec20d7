import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { hashAsciiStr } from '@/services/util/hash';

const NOTE = 'CoreSitePluginsScript:';
/** A younger note may be that of another tab, which runs the same script at this moment. In milliseconds. */
const MAX_TIME_TO_START = 1000;

/** The note of the script that has begun last on this page, until the next task. */
let running: string | undefined;

/** For a script that has kept a page busy until that was closed. */
export class CoreEndlessScriptError extends CoreError {
  constructor(private readonly note: string) {
    super(Translate.instant('core.siteplugins.endless'));
  }

  /** Has it run again at the next start. */
  forget(): void {
    localStorage.removeItem(this.note);
  }
}

/**
 * Runs the script of a plug-in as the body of a function, and answers what it returns. Nothing but what the site of the
 * current account has answered may come here.
 *
 * One that never ends would close the account for good, since it runs again at each start. So this device notes a script before
 * it runs, and runs none whose note has outlasted its page.
 */
export function runScript(javascript: string, self: object): unknown {
  const note = NOTE + hashAsciiStr(javascript);
  if (note !== running && isLeftOver(note)) {
    throw new CoreEndlessScriptError(note);
  }

  noteUntilNextTask(note);
  return new Function(javascript).call(self);
}

function isLeftOver(note: string): boolean {
  try {
    const begun = localStorage.getItem(note);
    return !!begun && Date.now() - Number(begun) > MAX_TIME_TO_START;
  } catch {
    return false;
  }
}

function noteUntilNextTask(note: string): void {
  try {
    endNote();
    localStorage.setItem(note, String(Date.now()));
    running = note;
  } catch {
    // Without that storage, or with a full one, it runs all the same.
  }
  setTimeout(() => note === running && endNote());
}

function endNote(): void {
  if (running) {
    localStorage.removeItem(running);
  }
  running = undefined;
}

// A page that is left before its next task was not kept busy.
window.addEventListener('pagehide', endNote);
