import { arePrerequisitesMet } from './prerequisites';
import { AddonModScormHelper } from './scorm-helper';

it.each([
  ['', true],
  ['A', true],
  ['B', false],
  ['A & B', false],
  ['A | B', true],
  ['~B & (B | A)', true],
  ['B = incomplete', true],
  ['A <> "passed"', false],
  ['2*{A, B, C}', true],
  ['3*{A,B,C}', false],
  // What nobody can read locks nobody out.
  ['B &', true],
  ['(B', true],
])('what must be done first: "%s" is met: %s', (condition, isMet) => {
  const states: Record<string, string> = { A: 'passed', B: 'incomplete', C: 'completed' };
  expect(arePrerequisitesMet(condition, (name) => states[name])).toBe(isMet);
});

it('lists the contents with what stands for each entry', () => {
  const sco = { organization: 'O', scormtype: 'sco' as const, isvisible: true };
  const scorm = {
    cansavetrack: true,
    organizations: [{ identifier: 'O', title: 'O' }],
    scoes: [
      { ...sco, id: 1, identifier: 'H', title: 'Heading' },
      { ...sco, id: 2, identifier: 'A', title: 'A', parent: 'H', launch: 'a.html' },
      {
        ...sco,
        id: 3,
        identifier: 'B',
        title: 'B',
        parent: 'H',
        launch: 'b.html',
        prerequisites: 'A',
      },
      { ...sco, id: 4, identifier: 'C', title: 'C', launch: 'c.html', isvisible: false },
      { ...sco, id: 5, identifier: 'D', title: 'D', launch: 'd.html' },
      { ...sco, id: 6, identifier: 'X', title: 'X', organization: 'P', launch: 'x.html' },
    ],
  };
  const toc = (userdata: Record<number, Record<string, string>> = {}) =>
    AddonModScormHelper.getToc(
      scorm,
      Object.entries(userdata).map(([scoid, values]) => ({
        scoid: Number(scoid),
        userdata: values,
        defaultdata: {},
      })),
    );
  const begun = toc();
  expect(begun.map(({ id, level, prereq }) => [id, level, prereq])).toEqual([
    [1, 0, true],
    [2, 1, true],
    [3, 1, false],
    [4, 0, true],
    [5, 0, true],
  ]);
  expect(AddonModScormHelper.getFirstSco(begun, 'normal')?.id).toBe(2);
  expect(AddonModScormHelper.getNextScoFromToc(begun, 2)?.id).toBe(5);
  expect(AddonModScormHelper.getPreviousScoFromToc(begun, 2)).toBeUndefined();

  const done = { 'cmi.core.lesson_status': 'completed' };
  const half = toc({
    2: { ...done, 'cmi.core.score.raw': '70' },
    5: { 'cmi.core.lesson_status': 'incomplete' },
  });
  expect(half[1]).toMatchObject({ scoreraw: '70', icon: { icon: 'fas-circle-check' } });
  expect(AddonModScormHelper.getFirstSco(half, 'normal')?.id).toBe(5);
  expect(AddonModScormHelper.isAttemptIncomplete(half)).toBe(true);
  expect(AddonModScormHelper.isAttemptIncomplete(toc({ 2: done, 3: done, 5: done }))).toBe(false);
});

it.each([
  ['nothing yet', 0, false, {}, 'normal, new'],
  ['an attempt is under way', 1, true, { newAttempt: true }, 'normal, 1'],
  ['the last one is finished', 1, false, {}, 'review, 1'],
  ['and a new one is wanted', 1, false, { newAttempt: true }, 'normal, new'],
  ['and there is none left', 2, false, { newAttempt: true }, 'review, 2'],
  ['a preview', 1, true, { mode: 'browse' as const }, 'browse, 1'],
  ['a finished one is named', 2, false, { key: '1' }, 'review, 1'],
  ['a new one is named', 1, false, { key: 'new' }, 'normal, new'],
  ['and another device has begun one meanwhile', 1, true, { key: 'new' }, 'normal, 1'],
  ['and another device has used up all', 2, false, { key: 'new' }, 'review, 2'],
])('%s: people play what comes next', (_, count, isLastIncomplete, wanted, expected) => {
  const attempts = Array.from({ length: count }, (__, index) => ({
    num: index + 1,
    key: `${index + 1}`,
    begun: 0,
    isUnsent: false,
  }));
  const { mode, attempt } = AddonModScormHelper.determineAttemptAndMode(
    { maxattempt: 2, forcenewattempt: false },
    attempts,
    isLastIncomplete,
    wanted,
  );
  expect(`${mode}, ${attempt?.num ?? 'new'}`).toBe(expected);
});
