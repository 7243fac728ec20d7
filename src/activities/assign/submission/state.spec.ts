import type { AddonModAssignRecord, AddonModAssignStatus } from '../assign.contract';
import { getTiming } from './state';

const hour = 3600;
const due = 100 * hour;

describe('How much time is left, or how early the work came', () => {
  it.each<
    [
      what: string,
      times: { duedate?: number; timelimit?: number; extension?: number },
      work: { status?: string; timestarted?: number; timemodified?: number },
      now: number,
      expected?: { kind: string; text?: string; endTime?: number },
    ]
  >([
    ['neither due nor begun', { timelimit: hour }, {}, 0],
    ['a limit that was taken away', {}, { timestarted: hour }, 2 * hour],
    ['some time left', { duedate: due }, {}, 0, { kind: 'timeremaining' }],
    ['too late', { duedate: due }, {}, due, { kind: 'overdue', text: 'overdue' }],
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
  ])('%s', (_, { duedate = 0, timelimit = 0, extension = 0 }, work, now, expected) => {
    const assign = { duedate, timelimit } as AddonModAssignRecord;
    const submission = { status: 'draft', timemodified: 0, ...work };
    const lastattempt = { submission, extensionduedate: extension, submissionsenabled: true };
    const timing = getTiming(assign, { lastattempt } as unknown as AddonModAssignStatus, now);

    expect(timing?.kind).toBe(expected?.kind);
    expect(timing?.endTime).toBe(expected?.endTime);
    expect(timing?.text ?? '').toContain(expected?.text ?? '');
  });
});
