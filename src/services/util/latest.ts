import { CoreSilentError } from '@/services/errors/errors';

/** The request was overtaken by a newer one, so that its answer counts no longer. */
export class CoreOvertakenError extends CoreSilentError {}

/**
 * Lets only the newest of several requests answer: `this.posts = await this.latest.run(() => read(filter))`.
 * One that was overtaken fails with `CoreOvertakenError`, which nobody shows, whatever became of it.
 */
export class CoreLatest {
  private newest = 0;

  /** Starts a request that overtakes all former ones. */
  async run<Answer>(request: () => Promise<Answer>): Promise<Answer> {
    const number = ++this.newest;
    const answer = request();
    await answer.catch(() => {});

    if (number !== this.newest) {
      throw new CoreOvertakenError();
    }

    return answer;
  }
}
