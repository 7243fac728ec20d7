import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import { viewOf } from './index/view';
import { readWorkshop } from './shown-workshop';
import type { AddonModWorkshopRecord } from './workshop.contract';
import { WORKSHOP_PHASES } from './workshop.contract';
import { AddonModWorkshop } from './workshop-service';
import {
  ASSESSMENT,
  AddonModWorkshopSync,
  EVALUATION,
  evaluationId,
  SUBMISSION,
} from './workshop-sync';

describe('What was just done in a workshop, while the site can’t be asked', () => {
  const base = { timemodified: 1, editid: 'edit' };
  let accounts: TestAccounts;

  beforeEach(async () => {
    accounts = new TestAccounts();
    await accounts.signIn('https://school.example');
    const { answers } = accounts.sites;
    const assessment = { id: 3, reviewerid: 5, weight: 1, timemodified: 0, grade: 40 };
    answers.mod_workshop_get_workshop = () =>
      ({
        ...{ id: 7, coursemodule: 130, phase: WORKSHOP_PHASES.assessment },
        access: { cansubmit: true, creatingsubmissionallowed: true },
        phases: [
          { code: 20, title: 'Submissions', tasks: [{ code: 'submit', completed: '1' }] },
          {
            ...{ code: 30, title: 'Assessments' },
            tasks: [{ code: 'assess', completed: null, details: '0 of 1 are done' }],
          },
        ],
        submissions: [
          {
            id: 50,
            authorid: 9,
            title: 'Rice',
            grade: 60,
            timemodified: 1,
            assessments: [assessment],
          },
        ],
        participants: [{ id: 9, submissionid: 50, grade: 60 }],
      }) as unknown as AddonModWorkshopRecord;
    await AddonModWorkshop.getWorkshop(130);
    answers.mod_workshop_add_submission = () => ({ submissionid: 60 });
    answers.mod_workshop_delete_submission = () => ({ status: true });
    answers.mod_workshop_update_assessment = () => ({ status: true });
    answers.mod_workshop_evaluate_submission = () => ({ status: true });
    answers.mod_workshop_evaluate_assessment = () => ({ status: true });
    delete answers.mod_workshop_get_workshop;
  });

  const read = () => readWorkshop(130, { readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST });
  const submit = (id: string, isDeleted?: boolean, title = 'Beans') =>
    AddonModWorkshopSync.send(SUBMISSION, {
      ...{ id, instance: 7 },
      data: {
        ...{ ...base, workshopid: 7, title, content: '', hasSameFiles: true, isDeleted },
      },
    });

  it('has what somebody hands in, until they take it back', async () => {
    await submit('new 1');
    expect((await read()).submissions).toMatchObject([
      { id: 60, title: 'Beans', authorid: 5, authorfullname: 'Ani Wijaya' },
      { id: 50, title: 'Rice' },
    ]);
    await submit('60', true);
    const { submissions, phases } = await read();
    expect(submissions.map(({ id }) => id)).toEqual([50]);
    expect(phases[0].tasks).toEqual([{ code: 'submit', completed: null }]);
  });

  it('has the change of a new submission that the site has by now, and has refused to change', async () => {
    const { answers } = accounts.sites;
    const { submissions, ...workshop } = await AddonModWorkshop.getWorkshop(130);
    const own = { ...submissions[0], id: 60, authorid: 5, title: 'Rice and beans' };
    Object.assign(answers, {
      core_site_get_write_outcome: () => ({ done: true, answer: { submissionid: 60 } }),
      mod_workshop_add_submission: () => Promise.reject(new Error('lost')),
      mod_workshop_update_submission: () => Promise.reject(new Refusal('changedmeanwhile')),
      mod_workshop_get_workshop: () => ({ ...workshop, submissions: [own] }),
    });
    vi.spyOn(await CoreSites.getSite(), 'wsAvailable').mockReturnValue(true);
    await submit('new 1');
    await expect(submit('new 1', false, 'Black beans')).rejects.toThrow('Refused');
    const options = { readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY };
    expect((await readWorkshop(130, options)).submissions).toMatchObject([
      { id: 60, title: 'Black beans', unsent: { id: 'new 1' } },
    ]);
  });

  it('has what somebody says about the work of others, without numbers that only the site knows', async () => {
    const answers = [{ aspectid: 1, grade: 3, comment: 'Good' }];
    const text = { title: 'Rice', answers, feedbackauthor: 'Well done', hasSameFiles: true };
    await AddonModWorkshopSync.send(ASSESSMENT, {
      id: '3',
      instance: 7,
      data: { ...base, ...text },
    });
    const workshop = await read();
    const [assessment] = workshop.submissions[0].assessments;
    expect(assessment).toMatchObject({ current: answers, feedbackauthor: 'Well done', weight: 1 });
    expect(assessment.grade).toBeUndefined();
    const { phase, assigned } = viewOf(workshop);
    expect(assigned).toMatchObject([{ id: 50, isAssessed: true }]);
    expect(phase?.tasks).toEqual([{ code: 'assess', completed: '1' }]);
  });

  it('has the grades of a teacher, and those of the site when they are taken back', async () => {
    const evaluate = (kind: 'submission' | 'assessment', itemid: number, grade: number | null) =>
      AddonModWorkshopSync.send(EVALUATION, {
        ...{ id: evaluationId(kind, itemid), instance: 7 },
        data: { ...base, kind, itemid, grade, title: 'Rice', feedback: 'Fine' },
      });
    await evaluate('submission', 50, 80);
    await evaluate('assessment', 3, 15);
    const given = { gradeover: 80, gradeoverby: 5, feedbackauthor: 'Fine', authorid: 9 };
    expect(await read()).toMatchObject({
      submissions: [{ ...given, assessments: [{ gradinggradeover: 15, reviewerid: 5 }] }],
      participants: [{ grade: 80 }],
    });
    await evaluate('submission', 50, null);
    const { submissions, participants } = await read();
    expect(submissions[0].gradeover).toBeUndefined();
    expect(participants).toMatchObject([{ grade: 60 }]);
  });
});
