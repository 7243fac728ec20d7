import { CoreConstants } from '@/services/constants';
import { SITE_BATCH_LIMIT, type SiteAnswer } from './protocol.contract';
import { answerOf, type SiteCall } from './ws';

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
    const { wsrequestqueuelimit, wsrequestqueuedelay } = CoreConstants.CONFIG;
    const answer = new Promise<unknown>((resolve, reject) =>
      this.waiting.push({ call, onSent, resolve, reject }),
    );

    if (this.waiting.length >= Math.min(wsrequestqueuelimit, SITE_BATCH_LIMIT)) {
      void this.sendWaiting();
    } else {
      this.timer ??= setTimeout(
        () => void this.sendWaiting(),
        this.batchesUnderWay ? wsrequestqueuedelay : 0,
      );
    }

    return answer;
  }

  private async sendWaiting(): Promise<void> {
    clearTimeout(this.timer);
    this.timer = undefined;
    const batch = this.waiting.splice(0);
    batch.forEach((read) => read.onSent());
    this.batchesUnderWay++;

    try {
      const answers = await this.send(batch.map(({ call }) => call));
      batch.forEach((read, index) => settle(read, answers[index]));
    } catch (error) {
      batch.forEach((read) => read.reject(error));
    } finally {
      this.batchesUnderWay--;
    }
  }
}

function settle(read: WaitingRead, answer: SiteAnswer): void {
  try {
    read.resolve(answerOf(answer, read.call.function));
  } catch (error) {
    read.reject(error);
  }
}
