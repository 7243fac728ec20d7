import { CorePresent } from './present';

const EVENING = new Date(2026, 5, 11, 23, 58).getTime();
const MINUTE = 60_000;

it('tells whoever is looking that another day has begun, also after a night asleep', () => {
  vi.useFakeTimers({ now: EVENING });
  const newDay = vi.fn();
  CorePresent.newDay.subscribe(newDay);
  expect(CorePresent.today()).toBe(new Date(2026, 5, 11).getTime() / 1000);

  vi.advanceTimersByTime(MINUTE);
  expect(newDay).not.toHaveBeenCalled();
  vi.advanceTimersByTime(2 * MINUTE);
  expect(newDay).toHaveBeenCalledTimes(1);
  expect(CorePresent.today()).toBe(new Date(2026, 5, 12).getTime() / 1000);

  // Timers stand still meanwhile.
  vi.setSystemTime(new Date(2026, 5, 13, 7));
  document.dispatchEvent(new Event('visibilitychange'));
  expect(newDay).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});
