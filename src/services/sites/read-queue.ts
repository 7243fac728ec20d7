import { CoreConstants } from '@/services/constants';
import { endsSoon } from '@/services/sync/patience';
import { SITE_BATCH_LIMIT, type SiteAnswer } from './protocol.contract';
import { answerOf, type SiteCall } from './ws';

/**
 * So many requests are under way at once, as browsers have it over HTTP/1.1. Over HTTP/2 they set no limit, and the download of a
 * course would keep a whole site busy.
 */
const MOST_AT_ONCE = 6;
/** After so many milliseconds, one that hangs keeps no other back. */
const LONGEST_HOLD = 10_000;

interface WaitingRead {
  call: SiteCall;
  onSent(): void;
  resolve(answer: unknown): void;
  reject(error: unknown): void;
}

/**
 * Gathers reads that are asked for at about the same time, so that they travel together. The first ones leave at once;
 * only while others are under way is it worth waiting for more.
 */
export class ReadQueue {
  private waiting: WaitingRead[] = [];
  private timer?: ReturnType<typeof setTimeout>;
  private batchesUnderWay = 0;

  constructor(private readonly send: (calls: SiteCall[]) => Promise<SiteAnswer[]>) {}

  /** Answers what the site says. `onSent` is called when the read leaves. */
  ask(call: SiteCall, onSent: () => void): Promise<unknown> {
    const answer = new Promise<unknown>((resolve, reject) =>
      this.waiting.push({ call, onSent, resolve, reject }),
    );

    if (this.waiting.length >= mostTogether()) {
      void this.sendWaiting();
    } else {
      this.timer ??= setTimeout(
        () => void this.sendWaiting(),
        this.batchesUnderWay ? CoreConstants.CONFIG.wsrequestqueuedelay : 0,
      );
    }

    return answer;
  }

  private async sendWaiting(): Promise<void> {
    clearTimeout(this.timer);
    this.timer = undefined;
    if (this.batchesUnderWay >= MOST_AT_ONCE) {
      return;
    }
    // Half of them are the newest: whoever opens something doesn't wait for the whole download of a course.
    const half = Math.floor(mostTogether() / 2);
    const oldest = this.waiting.splice(0, mostTogether() - half);
    const batch = [...oldest, ...this.waiting.splice(Math.max(0, this.waiting.length - half))];
    batch.forEach((read) => read.onSent());
    this.batchesUnderWay++;

    const sending = this.send(batch.map(({ call }) => call));
    void endsSoon(sending, LONGEST_HOLD).then(() => {
      this.batchesUnderWay--;
      if (this.waiting.length && !this.timer) {
        void this.sendWaiting();
      }
    });
    try {
      const answers = await sending;
      batch.forEach((read, index) => settle(read, answers[index]));
    } catch (error) {
      batch.forEach((read) => read.reject(error));
    }
  }
}

/** How many reads may travel in one request. */
const mostTogether = () =>
  Math.max(1, Math.min(CoreConstants.CONFIG.wsrequestqueuelimit, SITE_BATCH_LIMIT));

function settle(read: WaitingRead, answer: SiteAnswer): void {
  try {
    read.resolve(answerOf(answer, read.call.function));
  } catch (error) {
    read.reject(error);
  }
}
