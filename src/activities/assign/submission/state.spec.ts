import type { AddonModAssignRecord, AddonModAssignStatus } from '../assign.contract';
import type { SubmissionWork } from '../assign-sync';
import { AddonModAssignSubmissionDelegate } from '../kinds/kinds';
import { getTiming, getWorkState, replaceNewer, startsClock, type WorkState } from './state';

const hour = 3600;
const due = 100 * hour;

describe('How much time is left, or how early the work came', () => {
  it.each<
    [
      what: string,
      times: { duedate?: number; cutoffdate?: number; timelimit?: number; extension?: number },
      work: { status?: string; timestarted?: number; timemodified?: number },
      now: number,
      expected?: { kind: string; text?: string; endTime?: number },
    ]
  >([
    ['neither due nor begun', { timelimit: hour }, {}, 0],
    ['a limit that was taken away', {}, { timestarted: hour }, 2 * hour],
    ['some time left', { duedate: due }, {}, 0, { kind: 'timeremaining' }],
    ['too late', { duedate: due }, {}, due, { kind: 'overdue', text: 'overdue' }],
    [
      'too late for anything',
      { duedate: due, cutoffdate: due + hour },
      {},
      due + hour,
      { kind: 'overdue', text: 'duedatereached' },
    ],
    ['more time', { duedate: due, extension: due + hour }, {}, due, { kind: 'timeremaining' }],
    [
      'against the clock',
      { duedate: due, timelimit: hour },
      { timestarted: hour },
      hour + 60,
      { kind: 'timeremaining', endTime: 2 * hour },
    ],
    [
      'within the limit',
      { duedate: due, timelimit: hour },
      { status: 'submitted', timestarted: hour, timemodified: hour + 600 },
      3 * hour,
      { kind: 'earlysubmission', text: 'submittedundertime' },
    ],
    [
      'the same, seen after the due date',
      { duedate: due, timelimit: hour },
      { status: 'submitted', timestarted: hour, timemodified: hour + 600 },
      due + 1,
      { kind: 'earlysubmission', text: 'submittedearly' },
    ],
    [
      'late, but with more time',
      { duedate: due, extension: due + 2 * hour },
      { status: 'submitted', timemodified: due + hour },
      due + 3 * hour,
      { kind: 'earlysubmission', text: 'submittedearly' },
    ],
  ])('%s', (_, { extension = 0, ...times }, work, now, expected) => {
    const assign = { duedate: 0, timelimit: 0, ...times } as AddonModAssignRecord;
    const submission = { status: 'draft', timemodified: 0, ...work };
    const lastattempt = { submission, extensionduedate: extension, submissionsenabled: true };
    const timing = getTiming(assign, { lastattempt } as unknown as AddonModAssignStatus, now);

    expect(timing?.kind).toBe(expected?.kind);
    expect(timing?.endTime).toBe(expected?.endTime);
    expect(timing?.text ?? '').toContain(expected?.text ?? '');
  });
});

it('starts the clock of those who begin, not of those who change what is older than the limit', () => {
  const assign = { timelimit: hour };
  const starts = (status: 'new' | 'draft' | 'reopened' | 'submitted') =>
    startsClock(assign, { status });

  expect(startsClock(assign)).toBe(true);
  expect([starts('new'), starts('reopened')]).toEqual([true, true]);
  expect([starts('draft'), starts('submitted')]).toEqual([false, false]);
  expect(startsClock(assign, { status: 'new', timestarted: 1 })).toBe(false);
});

describe('What stands on the page, and what can be done', () => {
  const mine = { onlinetext_editor: { text: 'mine' } };
  const sent = { canedit: true, cansubmit: true, time: 10 };
  const handedIn = { canedit: false, cansubmit: false, time: 20, status: 'submitted' };

  it.each<
    [
      what: string,
      site: { canedit: boolean; cansubmit: boolean; time: number; status?: string },
      work: Partial<SubmissionWork> | undefined,
      problem: string | null,
      expected: { text: string; badge: string; other?: string; can: string },
    ]
  >([
    [
      'a draft on the site',
      sent,
      undefined,
      null,
      { text: 'site', badge: 'addon.mod_assign.submissionstatus_draft', can: 'edit, hand in' },
    ],
    [
      'a change that waits',
      sent,
      { plugindata: mine, timemodified: 10 },
      null,
      { text: 'mine', badge: 'core.notsent', can: 'edit, hand in' },
    ],
    [
      'a change of a version that the site no longer has',
      { ...sent, time: 20 },
      { plugindata: mine, timemodified: 10 },
      'Changed',
      { text: 'mine', badge: 'core.notaccepted', other: 'site', can: 'edit' },
    ],
    [
      'the same, refused although it was chosen over the newer one',
      { ...sent, time: 20 },
      { plugindata: mine, timemodified: 20, begunOn: 10 },
      'Too long',
      { text: 'mine', badge: 'core.notaccepted', other: 'site', can: 'edit' },
    ],
    [
      'a change of what was handed in elsewhere',
      handedIn,
      { plugindata: mine, timemodified: 10 },
      'Handed in',
      { text: 'site', badge: 'addon.mod_assign.submissionstatus_submitted', can: '' },
    ],
    [
      'work that only has to be handed in',
      { ...sent, canedit: false },
      { isHandedIn: true, timemodified: 10 },
      null,
      { text: 'site', badge: 'core.notsent', can: '' },
    ],
  ])('%s', (_, { time, status = 'draft', ...may }, work, problem, expected) => {
    const kind = { type: 'onlinetext', field: 'onlinetext_editor', edits: 'text' } as never;
    vi.spyOn(AddonModAssignSubmissionDelegate, 'getKind').mockReturnValue(kind);
    const plugins = [{ type: 'onlinetext', name: 'Text', text: 'site' }];
    const submission = { status, timemodified: time, plugins };
    const state = getWorkState({
      assign: { submissiondrafts: true, submissionplugins: plugins } as never,
      status: { lastattempt: { submission, ...may }, previousattempts: [] } as never,
      unsent: work && ({ data: work, files: [], problem } as never),
      now: 0,
    });

    expect({
      text: state.contents['onlinetext'].text,
      badge: state.badge?.text,
      other: state.siteContents?.['onlinetext'].text ?? undefined,
      can: [state.canEdit && 'edit', state.canSubmit && 'hand in'].filter(Boolean).join(', '),
    }).toEqual({ other: undefined, ...expected });
  });
});

it('leaves files that others have added, where what waits takes the place of a newer version', () => {
  const fileOf = (filename: string, timemodified: number) => ({
    ...{ filename, timemodified, fileurl: `https://school.example/${filename}` },
  });
  const [kept, takenOut] = [fileOf('kept', 10), fileOf('taken out', 10)];
  const added = fileOf('added elsewhere', 20);
  const own = { name: 'own', fullPath: 'offline/own' };
  const replace = (data: Partial<SubmissionWork>, maxfiles = 3) =>
    replaceNewer({
      base: { timemodified: 20 },
      plugins: [{ type: 'file', name: 'Files', maxfiles }],
      siteContents: { file: { text: null, files: [kept, takenOut, added] } },
      waiting: { data: { timemodified: 10, ...data }, files: [kept, own] },
    } as unknown as WorkState).files;

  expect(replace({ filesField: 'files', formerFiles: [kept, takenOut] })).toEqual([
    ...[kept, added, own],
  ]);
  // What was stored by a former version of the app doesn't tell them.
  expect(replace({ filesField: 'files' })).toEqual([kept, added, own]);
  expect(replace({ isRemoved: true })).toEqual([kept, own]);
  // The site would refuse all of them.
  expect(replace({ filesField: 'files' }, 2)).toEqual([kept, own]);
});
