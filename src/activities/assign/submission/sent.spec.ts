import type { AddonCalendarActionEvents } from '@/calendar/calendar.contract';
import { CoreGrades } from '@/services/grades/grades';
import type { CoreGradeItemRecord } from '@/services/grades/grades.contract';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { TestAccounts } from '@/testing/accounts';
import type {
  AddonModAssignParticipant,
  AddonModAssignRecord,
  AddonModAssignStatus,
} from '../assign.contract';
import { AddonModAssign } from '../assign-service';
import { GRADE, type GradeWork, type SubmissionWork } from '../assign-sync';
import { AddonModAssignSubmissionDelegate } from '../kinds/kinds';
import { withWork } from './sent';

const base = { timemodified: 10, editid: 'a', acceptstatement: false };
const written: SubmissionWork = { ...base, plugindata: { onlinetext_editor: { text: 'Crabs' } } };
const sent = (data: SubmissionWork) => ({ data, files: [] });

describe('Work that was just sent', () => {
  it.each([
    ['a draft', true, written, { status: 'draft', text: 'Crabs', cansubmit: true, canedit: true }],
    [
      'a draft that is handed in',
      true,
      { ...written, isHandedIn: true },
      { status: 'submitted', text: 'Crabs', cansubmit: false, canedit: false },
    ],
    [
      'what needs no handing in',
      false,
      written,
      { status: 'submitted', text: 'Crabs', cansubmit: false, canedit: true },
    ],
    [
      'what was taken back',
      true,
      { ...base, isRemoved: true },
      { status: 'new', text: '', cansubmit: false, canedit: true },
    ],
  ])('shows as the site will tell it: %s', (_, submissiondrafts, data, expected) => {
    const kind = { type: 'onlinetext', field: 'onlinetext_editor', edits: 'text' } as never;
    vi.spyOn(AddonModAssignSubmissionDelegate, 'getKind').mockReturnValue(kind);
    const onlinetext = { type: 'onlinetext', name: 'Text', text: '' };
    const assign = {
      submissiondrafts,
      submissionplugins: [onlinetext],
    } as unknown as AddonModAssignRecord;
    const submission = { status: 'draft', timemodified: 10, plugins: [onlinetext] };
    const lastattempt = { submission, canedit: true, cansubmit: false };
    const status = { lastattempt } as unknown as AddonModAssignStatus;
    const { lastattempt: shown } = withWork(assign, status, sent(data), 5, 1000);
    const { status: state, plugins } = shown!.submission!;

    expect({
      status: state,
      text: plugins[0].text,
      cansubmit: shown!.cansubmit,
      canedit: shown!.canedit,
    }).toEqual(expected);
  });

  it('keeps the files of an earlier draft that is only handed in', () => {
    const kind = { type: 'file', field: 'files_filemanager', edits: 'files' } as never;
    vi.spyOn(AddonModAssignSubmissionDelegate, 'getKind').mockReturnValue(kind);
    const plugins = [{ type: 'file', name: 'Files', files: [{ filename: 'crab.jpg' }] }];
    const assign = { submissiondrafts: true } as AddonModAssignRecord;
    const status = { lastattempt: { submission: { plugins } } } as unknown as AddonModAssignStatus;
    const handedIn = sent({ ...base, isHandedIn: true });

    expect(withWork(assign, status, handedIn, 5, 1000).lastattempt!.submission).toMatchObject({
      status: 'submitted',
      timemodified: 1000,
      plugins,
    });
  });
});

it('A grade that was just given shows in all that the site has told before', async () => {
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  const { answers } = accounts.sites;
  const assign = { id: 1, cmid: 130, course: 3 } as AddonModAssignRecord;
  const person = (id: number) => ({ id, status: 'submitted', requiregrading: true });
  answers.mod_assign_get_assignment = () => assign;
  answers.mod_assign_list_participants = ({ groupid }) =>
    (groupid ? [person(5)] : [person(5), person(6)]) as AddonModAssignParticipant[];
  answers.mod_assign_get_submission_status = ({ groupid }) =>
    ({ gradingsummary: { submissionsneedgradingcount: groupid ? 1 : 2 } }) as AddonModAssignStatus;
  const item = { cmid: 130, gradeformatted: '-' } as CoreGradeItemRecord;
  const outcome = { ...item, outcomeid: 7, itemnumber: 1000 };
  answers.gradereport_user_get_grade_items = () => [item, outcome, { ...item, cmid: 131 }];
  const task = { modulename: 'assign', instance: 1, action: { itemcount: 2 } };
  answers.core_calendar_get_action_events_by_timesort = () =>
    ({ events: [task, { ...task, instance: 2 }] }) as AddonCalendarActionEvents;
  answers.mod_assign_save_grade = () => ({ status: true });
  const options = { readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST };
  const read = async () => {
    const groups = [0, 11].map(async (groupId) => {
      const people = await AddonModAssign.getParticipants(assign, groupId, options);
      const status = await AddonModAssign.getSubmissionStatus(assign, { ...options, groupId });
      const needy = people.filter(({ requiregrading }) => requiregrading).map(({ id }) => id);
      return [needy, status.gradingsummary?.submissionsneedgradingcount];
    });
    return Promise.all(groups);
  };
  await AddonModAssign.getAssignment(130);
  await CoreGrades.getGradeItems(3, 5);
  const readTasks = async () => {
    const site = CoreSites.getRequiredCurrentSite();
    const { events } = await site.read('core_calendar_get_action_events_by_timesort', {}, options);
    return events.map(({ action }) => action?.itemcount);
  };
  expect(await readTasks()).toEqual([2, 2]);
  expect(await read()).toEqual([
    [[5, 6], 2],
    [[5], 1],
  ]);

  const data = {
    ...{ assignid: 1, userid: 5, grade: 70, gradename: '70', contents: {}, plugindata: {} },
    outcomenames: { 1000: 'Good' },
  };
  const toSend = { siteId, id: 'grade 1 5', group: '1', data: data as unknown as GradeWork };
  await CoreOfflineSend.run(GRADE, toSend);
  expect(await read()).toEqual([
    [[6], 1],
    [[], 0],
  ]);
  expect(await readTasks()).toEqual([1, 2]);
  answers.gradereport_user_get_grade_items = () => {
    throw new Error('No connection');
  };
  const items = await CoreGrades.getGradeItems(3, 5);
  expect(items.map(({ gradeformatted }) => gradeformatted)).toEqual(['70', 'Good', '-']);
});
