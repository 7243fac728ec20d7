import { restart } from '@/platform/unsaved-input';
import { ANSWERS_FILE, isReading, keyOf, readAnswers, toText } from './answers-file';
import type { DbRequest, DbResult } from './messages';

const IS_WRONG = 'start-answers-wrong';

/**
 * Answers what every start asks, so that the first screen needn't wait for the databases. The answers come from the file of
 * `StartAnswersKeeper`. The databases have the last word: only after a power cut can they answer differently.
 */
export class StartAnswers {
  /** Whether nothing has ever been stored in this browser. */
  isFirstStart = false;

  private answers = new Map<string, DbResult[]>();
  private readonly given = new Map<string, DbRequest>();
  private readonly changed = new Set<string>();

  /** Resolves when the file has been read. */
  readonly ready = this.read();

  find(request: DbRequest): DbResult[] | undefined {
    if (!isReading(request)) {
      this.changed.add(request.database);
    }
    const key = keyOf(request);
    const answer = this.changed.has(request.database) ? undefined : this.answers.get(key);
    if (answer) {
      this.given.set(key, request);
    }

    return answer;
  }

  /**
   * Asks the databases the same. If one of their answers is another one, the app starts anew and waits for them; what
   * somebody has begun to write meanwhile is saved first.
   */
  async check(ask: (request: DbRequest) => Promise<DbResult[]>): Promise<void> {
    const isSame = async ([key, request]: [string, DbRequest]) =>
      toText(await ask(request).catch(String)) === toText(this.answers.get(key));
    if ((await Promise.all([...this.given].map(isSame))).includes(false)) {
      await restart(() => {
        sessionStorage.setItem(IS_WRONG, '1');
        location.reload();
      });
    }
  }

  private async read(): Promise<void> {
    try {
      const isWrong = sessionStorage.getItem(IS_WRONG);
      sessionStorage.removeItem(IS_WRONG);
      const folder = await navigator.storage.getDirectory();
      this.isFirstStart = !!(await folder.keys().next()).done;
      if (!isWrong && !this.isFirstStart) {
        const file = await (await folder.getFileHandle(ANSWERS_FILE)).getFile();
        this.answers = new Map(readAnswers(await file.text()));
      }
    } catch {
      // There are no answers at the moment, or the browser has no such storage.
    }
  }
}
