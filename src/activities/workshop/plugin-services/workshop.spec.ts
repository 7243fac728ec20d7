import { TestBed } from '@angular/core/testing';

import { CoreNetwork } from '@/platform/network';
import { TestAccounts } from '@/testing/accounts';
import type {
  AddonModWorkshopRecord,
  AddonModWorkshopSubmissionRecord,
} from '../workshop.contract';
import { WorkshopHelperForPlugins } from './helper';
import { WorkshopOfflineForPlugins } from './offline';
import { WorkshopForPlugins } from './workshop';

const WORKSHOP = 12;
const COURSE = 11;

it('has scripts of plug-ins hand in work and assess it, also without a connection', async () => {
  const accounts = new TestAccounts();
  const { answers } = accounts.sites;
  const sent: object[] = [];
  const note = (params: object) => sent.push(params);
  const assessment = { id: 3, timemodified: 50 };
  const submission = { id: 7, title: 'Rice', timemodified: 40, assessments: [assessment] };
  answers.core_course_get_module_by_instance = () => ({ id: 1200, course: COURSE }) as never;
  answers.mod_workshop_get_workshop = () =>
    ({
      id: WORKSHOP,
      access: { canallocate: false },
      phases: [] as AddonModWorkshopRecord['phases'],
      submissions: [submission as AddonModWorkshopSubmissionRecord],
    }) as AddonModWorkshopRecord;
  answers.mod_workshop_add_submission = (params) => (note(params), { submissionid: 8 });
  answers.mod_workshop_update_assessment = (params) => (note(params), { status: true });
  const siteId = await accounts.signIn('https://school.example');
  const workshops = TestBed.inject(WorkshopForPlugins);
  const offline = TestBed.inject(WorkshopOfflineForPlugins);
  const helper = TestBed.inject(WorkshopHelperForPlugins);
  await workshops.getWorkshopById(COURSE, WORKSHOP);
  const isOnline = vi.spyOn(CoreNetwork, 'isOnline').mockReturnValue(false);

  const add = (title: string, draftId?: number) =>
    workshops.addSubmission(WORKSHOP, COURSE, title, '', draftId, siteId, true);
  expect(await add('Beans')).toBe(false);
  await expect(add('Beans', 34)).rejects.toThrow();
  const waiting = await offline.getSubmissions(WORKSHOP);
  expect(waiting).toMatchObject([{ action: 'add', submissionid: 0, title: 'Beans' }]);
  expect(await helper.applyOfflineData(undefined, waiting)).toMatchObject({ title: 'Beans' });

  const input = { answers: [], feedbackauthor: 'Well done' };
  await offline.saveAssessment(WORKSHOP, 3, COURSE, input);
  expect((await offline.getAssessment(WORKSHOP, 3)).inputdata).toMatchObject(input);
  await expect(offline.getAssessment(WORKSHOP, 4)).rejects.toThrow();

  isOnline.mockReturnValue(true);
  expect(await add('Peas', 34)).toBe(8);
  expect(await workshops.updateAssessment(WORKSHOP, 3, COURSE, input)).toBe(true);
  expect(sent).toMatchObject([
    { workshopid: WORKSHOP, title: 'Peas', attachmentsid: 34 },
    { assessmentid: 3, timemodified: 50, feedbackauthor: 'Well done' },
  ]);
  expect(await offline.getSubmissions(WORKSHOP)).toEqual([]);
});
