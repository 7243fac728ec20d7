import { QuickTaps } from './quick-taps';

const tap = (pointerType: string, detail = 1) =>
  Object.assign(new MouseEvent('click', { detail }), { pointerType });

afterEach(() => vi.useRealTimers());

it.each([
  ['a finger that comes again before anybody can have seen the change', tap('touch'), 300, true],
  ['a finger that has waited', tap('touch'), 600, false],
  ['a held key', tap('', 0), 30, true],
  ['a double click', tap('mouse', 2), 800, true],
  ['one more click', tap('mouse'), 300, false],
])('knows %s', (_, next, wait, isRepeated) => {
  vi.useFakeTimers();
  const taps = new QuickTaps();
  expect(taps.isRepeated(tap('touch'))).toBe(false);
  taps.noteChange();
  vi.advanceTimersByTime(wait);
  expect(taps.isRepeated(next)).toBe(isRepeated);
});
