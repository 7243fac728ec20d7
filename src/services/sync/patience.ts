import { notReachedError } from '@/services/sites/failures';
import { CoreUtils } from '@/services/util/utils';

/** For how many milliseconds people wait for a site when what they did is safe on the device. */
const PATIENCE = 4000;

/** What a task answers, unless it fails or takes longer. */
export function answerSoon<Answer>(task: Promise<Answer>): Promise<Answer | undefined> {
  return CoreUtils.ignoreErrors(CoreUtils.timeoutPromise(task, PATIENCE));
}

/** Waits for a task, but not for long. Answers whether it has ended, well or badly; else it goes on. */
export function endsSoon(task: Promise<unknown>, patience = PATIENCE): Promise<boolean> {
  return CoreUtils.promiseWorks(CoreUtils.timeoutPromise(Promise.allSettled([task]), patience));
}

/** The result of a task, unless the site keeps silent: that counts as not reached, though its answer may still come. */
export async function unlessSilent<Result>(
  task: Promise<Result>,
  patience: number,
): Promise<Result> {
  if (!(await endsSoon(task, patience))) {
    throw notReachedError();
  }

  return task;
}
