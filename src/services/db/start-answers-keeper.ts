import { ANSWERS_FILE, isReading, keyOf, toText } from './answers-file';
import type { DbRequest, DbResult } from './messages';

/** How long a start may take, in milliseconds. */
const START = 5000;
/** After the last request, in milliseconds. */
const REST = 500;
/** In characters. Reading longer answers would hold up the start. */
const LONGEST_ANSWER = 200_000;

/** Keeps the answers to what this start has asked, for the next one: see `StartAnswers`. */
export class StartAnswersKeeper {
  private readonly asked = new Map<string, DbRequest>();
  private isKept = true;
  private timer?: ReturnType<typeof setTimeout>;

  /** `whenFree` runs something between two requests. */
  constructor(
    private readonly answer: (request: DbRequest) => Promise<DbResult[]>,
    private readonly whenFree: (task: () => Promise<void>) => void,
  ) {}

  /** The databases have come to this tab. Another one may have kept answers meanwhile. */
  begin(): void {
    this.isKept = true;
  }

  /** Must end before the request runs: whatever happens then, no answer is kept that is no longer true. */
  async prepareFor(request: DbRequest): Promise<void> {
    if (isReading(request)) {
      if (performance.now() < START) {
        this.asked.set(keyOf(request), request);
        this.keepSoon();
      }
      return;
    }

    if (request.remove) {
      this.asked.forEach(
        ({ database }, key) => database === request.database && this.asked.delete(key),
      );
    }
    if (this.isKept) {
      this.isKept = false;
      await removeAnswers();
    }
    this.keepSoon();
  }

  /** The databases leave this tab. */
  end(): void {
    clearTimeout(this.timer);
  }

  private keepSoon(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.whenFree(() => this.keep()), REST);
  }

  private async keep(): Promise<void> {
    this.isKept = true;
    try {
      const answers: [string, DbResult[]][] = [];
      for (const [key, request] of this.asked) {
        const answer = await this.answer(request);
        if (toText(answer).length <= LONGEST_ANSWER) {
          answers.push([key, answer]);
        }
      }
      await storeAnswers(answers);
    } catch {
      // As in a full storage: the next start waits for the databases.
      await removeAnswers();
    }
  }
}

async function storeAnswers(answers: [string, DbResult[]][]): Promise<void> {
  const folder = await navigator.storage.getDirectory();
  const handle = await folder.getFileHandle(ANSWERS_FILE, { create: true });
  const file = await handle.createWritable();
  await file.write(toText(answers));
  await file.close();
}

async function removeAnswers(): Promise<void> {
  const folder = await navigator.storage.getDirectory();
  // Mostly there is none.
  await folder.removeEntry(ANSWERS_FILE).catch(() => undefined);
}
