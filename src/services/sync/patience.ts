import { notReachedError } from '@/services/sites/failures';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { nextMoment } from '@/services/util/moments';
import { CoreUtils } from '@/services/util/utils';

/** For how many milliseconds people wait for a site when what they did is safe on the device. */
const PATIENCE = 4000;
/** The same where they go on with something, and another device may have been there. */
const PATIENCE_TO_GO_ON = 8000;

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

/**
 * How to read for somebody who goes on with their work: what they did since on another device isn't to be overwritten, so a slow
 * site is worth waiting for. Once it has kept silent to the first question, which `ask` puts, what is stored serves soon.
 */
export async function strategyToGoOn(
  ask: (readingStrategy: CoreSitesReadingStrategy) => Promise<unknown>,
): Promise<CoreSitesReadingStrategy> {
  const newest = { askedSince: nextMoment() };
  const isAnswered = await endsSoon(ask(newest), PATIENCE_TO_GO_ON);

  return isAnswered ? newest : CoreSitesReadingStrategy.SERVER_FIRST;
}
