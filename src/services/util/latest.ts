import { CoreSilentError } from '@/services/errors/errors';

/**
 * Lets only the newest of several requests answer: `this.posts = await this.latest.run(() => read(filter))`.
 * One that was overtaken fails with `CoreSilentError`, which nobody shows, whatever became of it.
 */
export class CoreLatest {
  private newest = 0;

  /** Starts a request that overtakes all former ones. */
  async run<Answer>(request: () => Promise<Answer>): Promise<Answer> {
    const number = ++this.newest;
    const answer = request();
    await answer.catch(() => {});

    if (number !== this.newest) {
      throw new CoreSilentError('Overtaken by a newer request');
    }

    return answer;
  }
}
