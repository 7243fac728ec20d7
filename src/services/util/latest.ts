import { CoreSilentError } from '@/services/errors/errors';

/** The request was overtaken by a newer one, so that its answer counts no longer. */
export class CoreOvertakenError extends CoreSilentError {}

/**
 * Lets only the newest of several requests answer: `this.posts = await this.latest.run(() => read(filter))`.
 * One that was overtaken fails with `CoreOvertakenError`, which nobody shows, whatever became of it.
 */
export class CoreLatest {
  private readonly newest = new Map<string, number>();

  /** Starts a request that overtakes all former ones with the same topic, such as the account that it is about. */
  async run<Answer>(request: () => Promise<Answer>, topic = ''): Promise<Answer> {
    const number = this.overtake(topic);
    const answer = request();
    await answer.catch(() => {});

    if (number !== this.newest.get(topic)) {
      throw new CoreOvertakenError();
    }

    return answer;
  }

  /** Overtakes all former requests with a topic, also where no new one follows. */
  overtake(topic = ''): number {
    const number = 1 + (this.newest.get(topic) ?? 0);
    this.newest.set(topic, number);

    return number;
  }
}
