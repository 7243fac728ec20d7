import type { CoreOfflineEntry } from './offline-store';
import { newOf, withChanges, withoutNew } from './with-unsent';

const WRITTEN = 1_800_000_000;
const entry = (id: string, data: string, state: Partial<CoreOfflineEntry> = {}) =>
  ({ id, data, created: WRITTEN * 1000, ...state }) as CoreOfflineEntry<string>;
const item = (id: number, text: string, timecreated = WRITTEN) => ({ id, text, timecreated });
const compare = ({ id, text, timecreated }: ReturnType<typeof item>, written: string) => ({
  timecreated,
  isAlike: text === written,
  isNamedIn: (answer: number) => answer === id,
});

describe('what people write', () => {
  it('begins with what the site doesn’t have, the newest first', () => {
    const unsent = [entry('new-1', 'Crab'), entry('7', 'Eel'), entry('-2', 'Gull')];

    expect(newOf(unsent).map(({ data }) => data)).toEqual(['Gull', 'Crab']);
  });

  it('shows nothing twice, and hides nothing else, while an answer is missing', () => {
    const items = [item(3, 'Crab'), item(2, 'Gull'), item(1, 'Crab', WRITTEN - 86_400)];
    const shown = (written: CoreOfflineEntry<string>[], givenUp: CoreOfflineEntry<string>[] = []) =>
      withoutNew(items, { written, givenUp }, compare).map(({ id }) => id);

    expect(shown([entry('new-1', 'Crab', { isUncertain: true })])).toEqual([2, 1]);
    expect(shown([entry('new-1', 'Crab')])).toEqual([3, 2, 1]);
    // Somebody has changed it since it left, or given it up.
    const onItsWay = { data: 'Crab', left: WRITTEN };
    expect(shown([entry('new-1', 'A crab', { isUncertain: true, onItsWay })])).toEqual([2, 1]);
    expect(shown([], [entry('new-1', 'Crab', { isUncertain: true })])).toEqual([2, 1]);
    // The change of an item may be on its way, too.
    expect(shown([entry('3', 'Crab', { isUncertain: true })])).toEqual([3, 2, 1]);
  });

  it('shows changes in their place', () => {
    const texts = withChanges(
      [item(1, 'Crab'), item(2, 'Eel')],
      [entry('2', 'An eel')],
      (of, change) => (change ? change.data : of.text),
    );

    expect(texts).toEqual(['Crab', 'An eel']);
  });
});
