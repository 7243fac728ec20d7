/*
 * Tests the helpers that put asynchronous work in order: waiting for a condition, keeping just the
 * newest of several requests, and running tasks in turn. The first test moves a fake clock; the
 * other two use short real waits, so it must give the real clock back.
 */
import { CoreSilentError } from '@/services/errors/errors';
import { CoreLatest } from './latest';
import { CoreTaskQueue } from './task-queue';
import { CoreWait } from './wait';

it('waits for a condition, or until the timeout is over', async () => {
  vi.useFakeTimers();
  let isReady = false;
  const ended = vi.fn();
  // Not awaited, because neither wait can end before the clock is moved below.
  void CoreWait.waitFor(() => isReady).then(ended);
  void CoreWait.waitFor(() => false, { timeout: 1000 }).then(ended);

  // The asynchronous variant lets promises continue between timers, which the loop needs to set
  // its next wait of 50 ms.
  await vi.advanceTimersByTimeAsync(999);
  expect(ended).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(ended).toHaveBeenCalledTimes(1);
  isReady = true;
  // The condition is looked at every 50 ms, so a change at 1000 is noticed at 1050.
  await vi.advanceTimersByTimeAsync(50);
  expect(ended).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});

it('lets only the newest request answer', async () => {
  const latest = new CoreLatest();
  const [slow, failing, newest] = await Promise.allSettled([
    latest.run(() => CoreWait.wait(20).then(() => 'slow')),
    latest.run(() => CoreWait.wait(10).then(() => Promise.reject(new Error('late')))),
    latest.run(async () => 'newest'),
  ]);

  // Overtaken requests end alike, whether they succeeded or failed: the 'late' error is replaced
  // too.
  const overtaken = { status: 'rejected', reason: expect.any(CoreSilentError) };
  expect([slow, failing]).toEqual([overtaken, overtaken]);
  expect(newest).toEqual({ status: 'fulfilled', value: 'newest' });
  await expect(latest.run(() => Promise.reject(new Error('no')))).rejects.toThrow('no');
});

it('runs tasks one by one, also after one that failed', async () => {
  const queue = new CoreTaskQueue();
  const steps: string[] = [];
  const task = (name: string, time: number) => async () => {
    steps.push(`${name} starts`);
    await CoreWait.wait(time);
    steps.push(`${name} ends`);
    return name;
  };

  const first = queue.run(task('a', 20));
  const failing = queue.run(() => Promise.reject(new Error('no')));
  const last = queue.run(task('b', 0));

  expect(await first).toBe('a');
  await expect(failing).rejects.toThrow('no');
  expect(await last).toBe('b');
  // Task b needs no time, so side by side with a it would have ended first.
  expect(steps).toEqual(['a starts', 'a ends', 'b starts', 'b ends']);
});
