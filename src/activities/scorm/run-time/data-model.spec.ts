/*
 * Plays the calls of a part against the data model and checks its answers, its error codes and
 * what it hands over for saving. Most tests begin with `visit`, which builds a model for part 1 of
 * a package with two parts, on a host that records each save. A value goes in through `set`, comes
 * back through `get`, and turns up in `saved` after a commit, a finish or a change of parts.
 * Writes need `LMSInitialize` first, or they end with 301. The last cases check the adding of
 * times without a model.
 */
import { AddonModScormDataModel12, type ScormTrack, type ScormVisit } from './data-model';
import { addTime } from './time-span';

/**
 * The empty status is deliberate input: the model turns it into "not attempted" when it makes the
 * part. Total time starts at ten minutes, so the sums below start there too.
 */
const DEFAULTS = {
  'cmi.core.student_id': 'siti',
  'cmi.core.lesson_status': '',
  'cmi.core.lesson_location': '',
  'cmi.core.score.raw': '',
  'cmi.core.total_time': '00:10:00',
  'cmi.core.exit': '',
  'cmi.core.entry': 'ab-initio',
  'cmi.suspend_data': '',
  'cmi.comments': '',
  'cmi.student_data.mastery_score': '',
};

/** A visit to the parts 1 and 2 of a package, and what comes of it. */
function visit({
  scorm = {},
  defaultdata = {},
  userdata = {},
  ...options
}: Partial<Omit<ScormVisit, 'scorm' | 'userData'>> & {
  scorm?: Partial<ScormVisit['scorm']>;
  defaultdata?: Record<string, string>;
  /**
   * Index names may come as "cmi.interactions_0.id" or "cmi.interactions.0.id".
   */
  userdata?: Record<string, string>;
} = {}) {
  // One entry for each call of `save`, refused ones included, with the names as they are sent.
  const saved: [scoId: number, values: Record<string, unknown>][] = [];
  const host = {
    isSafe: true,
    // Reads `host.isSafe` at the time of the call, so a test can let one save fail and the next
    // succeed.
    save: (scoId: number, tracks: ScormTrack[]) => {
      saved.push([scoId, Object.fromEntries(tracks.map(({ element, value }) => [element, value]))]);
      return host.isSafe;
    },
    onSaved: vi.fn(),
    onMove: vi.fn(),
  };
  // Both parts get the same object, but the model copies it into maps of its own for each, so
  // values set in one don't show in the other.
  const part = { userdata, defaultdata: { ...DEFAULTS, ...defaultdata } };
  const api = new AddonModScormDataModel12(
    {
      scorm: { scormStandard: true, autocommit: false, auto: false, ...scorm },
      userData: { 1: part, 2: part },
      mode: 'normal',
      canSaveTracks: true,
      ...options,
    },
    host,
    1,
  );
  /** The answer of a call with its error. */
  const get = (name: string) => [api.LMSGetValue(name), api.LMSGetLastError()];
  // Array items are evaluated from left to right, so the error belongs to the write before it.
  const set = (name: string, value: unknown) => [
    api.LMSSetValue(name, value),
    api.LMSGetLastError(),
  ];

  return { api, host, saved, get, set };
}

it('answers reads as the standard wants it', () => {
  const { api, get } = visit();
  expect(get('cmi._version')).toEqual(['', '301']);
  // A parameter is refused before anything begins, so the call after it can still succeed.
  expect([api.LMSInitialize('x'), api.LMSGetLastError()]).toEqual(['false', '201']);
  expect(api.LMSInitialize('')).toBe('true');
  expect([api.LMSInitialize(''), api.LMSGetLastError()]).toEqual(['false', '101']);

  // "constructor" checks that names inherited by plain objects don't pass for elements. The
  // endings `_children` and `_count` get errors of their own only if the name before them is an
  // element.
  for (const [name, value, error] of [
    ['cmi._version', '3.4', '0'],
    ['cmi.core.student_id', 'siti', '0'],
    ['cmi.core.lesson_status', 'not attempted', '0'],
    ['cmi.core.credit', 'credit', '0'],
    ['cmi.core.exit', '', '404'],
    ['cmi.core.student_id._children', '', '202'],
    ['cmi.core.lesson_status._count', '', '203'],
    ['cmi.nothing', '', '201'],
    ['constructor', '', '201'],
    ['', '', '201'],
  ]) {
    expect([name, ...get(name)]).toEqual([name, value, error]);
  }
  expect(api.LMSGetErrorString('404')).toBe('Element is write only');
  // Without a parameter it answers the last error, which is still the 201 of the last row: asking
  // for an error's text doesn't change it.
  expect(api.LMSGetDiagnostic('')).toBe('201');
});

it('takes only what fits an element, and lists without gaps', () => {
  const { api, get, set } = visit();
  expect(set('cmi.core.lesson_location', '3')).toEqual(['false', '301']);
  api.LMSInitialize('');

  // 101 has the form of a score and fails at the range. Objective 1 is refused because there is no
  // objective 0 yet, and 4097 signs are one more than the limit.
  for (const [name, value, error] of [
    ['cmi.core.student_id', 'made', '403'],
    ['cmi._version', '4', '402'],
    ['cmi.core.score.raw', 101, '405'],
    ['cmi.core.score.raw', 'a', '405'],
    ['cmi.core.lesson_status', 'not attempted', '405'],
    ['cmi.core.session_time', '5 minutes', '405'],
    ['cmi.suspend_data', 'x'.repeat(4097), '405'],
    ['cmi.objectives.1.id', 'a', '201'],
    ['cmi.interactions.0.objectives.5.id', 'a', '201'],
    ['cmi.core.score.raw', '75.5', '0'],
    ['cmi.objectives.0.id', 'a', '0'],
    ['cmi.objectives.0.status', 'not attempted', '0'],
  ]) {
    const answer = error === '0' ? 'true' : 'false';
    expect([name, ...set(String(name), value)]).toEqual([name, answer, error]);
  }
  // Elements with a range are kept as numbers, so the text "75.5" comes back as 75.5.
  expect(get('cmi.core.score.raw')[0]).toBe(75.5);
  expect(get('cmi.objectives._count')[0]).toBe(1);
  expect(get('cmi.objectives.0.score._children')[0]).toBe('raw,min,max');
  // The refused write to `cmi.interactions.0.objectives.5.id` had already made room for
  // interaction 0 before index 5 failed.
  expect(get('cmi.interactions._count')[0]).toBe(1);
  // Comments are added to what is there. Other elements are replaced.
  set('cmi.comments', 'a');
  set('cmi.comments', 'b');
  expect(get('cmi.comments')[0]).toBe('ab');

  const loose = visit({ scorm: { scormStandard: false } });
  loose.api.LMSInitialize('');
  expect(loose.set('cmi.suspend_data', 'x'.repeat(64_000))[0]).toBe('true');
  expect(loose.set('cmi.suspend_data', 'x'.repeat(64_001))[0]).toBe('false');
});

it('finds stored lists again, in whatever order and form they come', () => {
  // The gap from 2 to 9 is intended: stored entries raise the count to the highest index plus one,
  // here 12, however many there are.
  const userdata = Object.fromEntries(
    [0, 1, 10, 11].map((index) => [`cmi.interactions_${index}.id`, `q${index}`]),
  );
  const { api, get, saved } = visit({
    userdata: { ...userdata, 'cmi.objectives.2.score.raw': '50' },
  });
  api.LMSInitialize('');
  expect(get('cmi.interactions._count')[0]).toBe(12);
  // Stored values aren't turned into numbers, so this stays a text.
  expect(get('cmi.objectives.2.score.raw')[0]).toBe('50');

  // What the site has isn't sent again: another device may have changed it meanwhile.
  api.LMSCommit('');
  expect(saved).toEqual([]);
});

it('sends each change once, and again what was not safe', () => {
  const { api, host, saved, set } = visit();
  api.LMSInitialize('');
  set('cmi.core.lesson_location', '2');
  set('cmi.interactions.0.id', 'q');
  set('cmi.core.session_time', '00:00:05');
  host.isSafe = false;
  // A refused save gives 101 and leaves the values marked as unsaved, so the next commit sends
  // them all again.
  expect([api.LMSCommit(''), api.LMSGetLastError()]).toEqual(['false', '101']);
  host.isSafe = true;
  expect(api.LMSCommit('')).toBe('true');
  // Session time isn't sent under its own name but added to the total: 00:10:00 and 00:00:05 make
  // 00:10:05.
  const values = {
    'cmi.core.lesson_location': '2',
    'cmi.interactions_0.id': 'q',
    'cmi.core.total_time': '00:10:05',
  };
  expect(saved).toEqual([
    [1, values],
    [1, values],
  ]);
  expect(host.onSaved).toHaveBeenCalledTimes(2);
  api.LMSCommit('');
  expect(saved).toHaveLength(2);
});

// Reaching the needed score exactly is enough. Without a score to reach, 10 points count no
// differently from none.
it.each([
  ['', '', 'completed'],
  ['80', '79.5', 'failed'],
  ['80', '80', 'passed'],
  ['', '10', 'completed'],
])('with %j to reach and %j reached, a part ends as %s', (needed, reached, status) => {
  const { api, saved, set } = visit({ defaultdata: { 'cmi.student_data.mastery_score': needed } });
  api.LMSInitialize('');
  if (reached) {
    set('cmi.core.score.raw', reached);
  }
  api.LMSFinish('');
  // Matches loosely, because a score that was set is saved along with the status.
  expect(saved[0][1]).toMatchObject({ 'cmi.core.lesson_status': status });
});

it('begins each visit afresh, with the time so far', () => {
  const { api, host, saved, get, set } = visit();
  api.LMSInitialize('');
  set('nav.event', 'continue');
  set('cmi.core.exit', 'suspend');
  set('cmi.core.session_time', '00:01:00');
  // The part never says that it has ended.
  api.loadSco(2);
  // Leaving doesn't judge the part, so no status is sent. `nav.event` isn't either, as its name
  // doesn't start with "cmi".
  expect(saved).toEqual([[1, { 'cmi.core.exit': 'suspend', 'cmi.core.total_time': '00:11:00' }]]);
  expect(api.LMSInitialize('')).toBe('true');
  expect(get('cmi.core.total_time')[0]).toBe('00:10:00');

  api.loadSco(1);
  api.LMSInitialize('');
  // Beginning again moves the minute of the last visit into the total and sets session time back
  // to zero. Without that reset it would be counted twice.
  expect(get('cmi.core.total_time')[0]).toBe('00:11:00');
  expect(get('cmi.core.entry')[0]).toBe('resume');
  set('cmi.core.session_time', '00:00:30');
  api.LMSFinish('');
  // 00:11:00 and 00:00:30 make 00:11:30. The exit is missing because "suspend" was already saved.
  expect(saved.at(-1)).toEqual([
    1,
    { 'cmi.core.lesson_status': 'completed', 'cmi.core.total_time': '00:11:30' },
  ]);
  // The "continue" of the first visit was emptied when the second began.
  expect(host.onMove).not.toHaveBeenCalled();
});

// A wish of the part goes before `auto`, which by itself leads forward.
it.each([
  ['continue', false, 'next'],
  ['previous', true, 'previous'],
  ['', true, 'next'],
  ['', false, undefined],
])('a part that ends with %j leads (auto: %s) to the %s one', (event, auto, direction) => {
  const { api, host, set } = visit({ scorm: { auto } });
  api.LMSInitialize('');
  if (event) {
    set('nav.event', event);
  }
  api.LMSFinish('');
  expect(host.onMove.mock.calls).toEqual(direction ? [[direction]] : []);
});

it('changes no results for those who only look', () => {
  const done = { 'cmi.core.lesson_status': 'passed', 'cmi.core.score.raw': '90' };
  // A status of "passed" means that the part was begun, so browsing leaves no mark on it. The
  // third row has no results and gets one.
  for (const [options, expected] of [
    [{ mode: 'review' as const, defaultdata: done }, []],
    [{ mode: 'browse' as const, defaultdata: done }, []],
    [{ mode: 'browse' as const }, [[1, { 'cmi.core.lesson_status': 'browsed' }]]],
    [{ canSaveTracks: false }, []],
  ] as const) {
    const { api, saved, set } = visit(options);
    api.LMSInitialize('');
    set('cmi.core.score.raw', '10');
    expect(api.LMSFinish('')).toBe('true');
    // Leaving after the end stores once more, which must not send "browsed" a second time.
    api.leave();
    expect(saved).toEqual(expected);
  }
});

it('saves by itself after a minute where the package wants it, and never after its end', () => {
  // Has to come before the first write, which starts the timer.
  vi.useFakeTimers();
  const { api, saved, set } = visit({ scorm: { autocommit: true } });
  api.LMSInitialize('');
  set('cmi.core.lesson_location', '1');
  vi.advanceTimersByTime(59_000);
  // A second change doesn't start the minute anew: the save comes 60 seconds after the first one,
  // with the newest value.
  set('cmi.core.lesson_location', '2');
  expect(saved).toEqual([]);
  vi.advanceTimersByTime(1000);
  expect(saved).toEqual([[1, { 'cmi.core.lesson_location': '2' }]]);

  set('cmi.core.lesson_location', '3');
  api.leave();
  expect(saved).toHaveLength(2);
  // A timer left running would commit after the part has gone.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

// The rows cover hundredths, a carry through to the hours, more than 99 hours, and an empty time
// that counts as none.
it.each([
  ['00:10:00', '00:05:30.50', '00:15:30.50'],
  ['01:59:59.99', '00:00:00.01', '02:00:00'],
  ['99:30:00', '00:45:00', '100:15:00'],
  ['00:00:00.5', '', '00:00:00.50'],
])('%s and %s are %s', (first, second, sum) => {
  expect(addTime(first, second)).toBe(sum);
});
