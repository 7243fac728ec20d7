import { hasBecome } from './has-become';
import type { CoreOfflineEntry } from './offline-store';

const WRITTEN = 1_800_000_000;

describe('hasBecome', () => {
  it.each([
    ['its twin, when no answer came', { isUncertain: true }, {}, true],
    [
      'its twin, though the clock here is fast',
      {
        isUncertain: true,
        created: (WRITTEN + 7200) * 1000,
        onItsWay: { data: '', left: WRITTEN },
      },
      {},
      true,
    ],
    ['nothing, before it was sent', {}, {}, false],
    ['no older item of its name', { isUncertain: true }, { timecreated: WRITTEN - 86_400 }, false],
    ['no item of another name', { isUncertain: true }, { isAlike: false }, false],
    ['no twin that was sent by itself', { isUncertain: true, otherAnswers: [7] }, {}, false],
    [
      'what the site has named, though it was changed',
      { formerAnswer: 7 },
      { isAlike: false },
      true,
    ],
    ['no twin of what the site has named', { formerAnswer: 8 }, {}, false],
  ])('takes for a waiting entry %s', (_, state, differences, expected) => {
    const entry = { created: WRITTEN * 1000, ...state } as CoreOfflineEntry;
    const item = { timecreated: WRITTEN, isAlike: true, isNamedIn: (id: number) => id === 7 };

    expect(hasBecome(entry, { ...item, ...differences })).toBe(expected);
  });
});
