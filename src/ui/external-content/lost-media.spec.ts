/*
 * Checks how often `untilLoadable` tries a picture again, and when it gives up. Fake timers
 * replace the waiting and a mocked `src` setter the network, so that each attempt is counted and
 * ends at once.
 */
import { CoreNetwork } from '@/platform/network';
import { untilLoadable } from './lost-media';

const PICTURE = 'https://school.example/reef.png';

let isThere: boolean;
let tries: number;

beforeEach(() => {
  isThere = false;
  tries = 0;
  vi.useFakeTimers();
  // The event fires while `src` is being set, so it reaches only listeners that were attached
  // before.
  vi.spyOn(HTMLImageElement.prototype, 'src', 'set').mockImplementation(function (
    this: HTMLImageElement,
  ) {
    tries++;
    this.dispatchEvent(new Event(isThere ? 'load' : 'error'));
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('finds a picture again that the connection had lost, once for all places', async () => {
  const found = Promise.all([untilLoadable(PICTURE), untilLoadable(PICTURE)]);
  await vi.advanceTimersByTimeAsync(2000);
  expect(tries).toBe(1);

  isThere = true;
  await vi.advanceTimersByTimeAsync(2000);
  CoreNetwork.noteAnswer();
  expect(await found).toEqual([true, true]);
  expect(tries).toBe(2);
});

it('soon asks no more for a picture that isn’t there, whatever else the site answers', async () => {
  const found = untilLoadable(PICTURE);
  // An hour with 60 answers from the site: a try at each of them would break the limit below.
  for (let minute = 0; minute < 60; minute++) {
    await vi.advanceTimersByTimeAsync(60_000);
    CoreNetwork.noteAnswer();
  }
  expect(await found).toBe(false);
  expect(tries).toBeLessThan(10);
});
