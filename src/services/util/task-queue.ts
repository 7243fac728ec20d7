/** Runs tasks one by one, in the order in which they came. */
export class CoreTaskQueue {
  private last: Promise<unknown> = Promise.resolve();

  /** Starts the task once all former ones have ended, and answers its result. */
  run<Result>(task: () => Promise<Result> | Result): Promise<Result> {
    const result = this.last.then(task);
    this.last = result.catch(() => {});

    return result;
  }
}
