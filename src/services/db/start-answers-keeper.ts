import { isReading, type KeptAnswers, keyOf, toText, writeAnswers } from './answers-file';
import type { DbRequest, DbResult } from './messages';

/** How long a start may take, in milliseconds. */
const START = 3000;
/** After the last request, in milliseconds. */
const REST = 500;
/** In characters. Reading longer answers would hold up the start. */
const LONGEST_ANSWER = 200_000;

/** An open file, whose changes take effect at once. */
interface OpenFile {
  truncate(size: number): void;
  write(content: Uint8Array, options: { at: number }): number;
}

/** Keeps the answers to what this start has asked, for the next one: see `StartAnswers`. */
export class StartAnswersKeeper {
  private readonly asked = new Map<string, DbRequest>();
  /** The file, while it is known to hold nothing. Emptying it again would cost time. */
  private emptyFile?: OpenFile;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(
    /** Gives the file while this tab has the databases. */
    private readonly getFile: () => OpenFile | undefined,
    private readonly answer: (request: DbRequest) => Promise<DbResult[]>,
    /** Runs something between two requests. */
    private readonly whenFree: (task: () => Promise<void>) => void,
  ) {}

  /** Call this before a request runs: then, whatever happens, no answer is kept that is no longer true. */
  prepareFor(request: DbRequest): void {
    if (!isReading(request)) {
      this.empty();
      if (request.remove) {
        this.forget(request.database);
      }
    } else if (performance.now() < START) {
      this.asked.set(keyOf(request), request);
    } else {
      return;
    }

    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.whenFree(() => this.keep()), REST);
  }

  private empty(): void {
    const file = this.getFile();
    if (file && file !== this.emptyFile) {
      try {
        file.truncate(0);
        this.emptyFile = file;
      } catch {
        // No write fails for it: the next start finds the difference.
      }
    }
  }

  /** Other databases were asked about the same account. */
  private forget(removed: string): void {
    const account = removed.replace('site-', '');
    this.asked.forEach((_, key) => key.includes(account) && this.asked.delete(key));
  }

  private async keep(): Promise<void> {
    const file = this.getFile();
    if (!file) {
      return;
    }
    try {
      const answers: KeptAnswers = [];
      for (const [key, request] of this.asked) {
        const answer = await this.answer(request);
        if (toText(answer).length <= LONGEST_ANSWER) {
          answers.push([key, answer]);
        }
      }
      this.empty();
      this.emptyFile = undefined;
      file.write(new TextEncoder().encode(writeAnswers(answers)), { at: 0 });
    } catch {
      // As in a full storage: the next start waits for the databases.
      this.empty();
    }
  }
}
