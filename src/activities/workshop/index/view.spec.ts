import type { ShownWorkshop } from '../shown-workshop';
import { WORKSHOP_PHASES } from '../workshop.contract';
import { viewOf } from './view';

const ME = 4;
/** Somebody has assessed the first of two works. */
const workshop = {
  userId: ME,
  phases: [],
  access: {},
  submissions: [1, 0].map((timemodified, index) => ({
    id: index + 1,
    assessments: [{ reviewerid: ME, timemodified }],
  })),
} as unknown as ShownWorkshop;

it.each([
  [WORKSHOP_PHASES.assessment, { assignedassessments: [1, 2] }],
  [WORKSHOP_PHASES.evaluation, { ownassessments: [1], missedassessments: [2] }],
])('says in phase %i which works somebody has assessed', (phase, expected) => {
  const { assignedLists } = viewOf({ ...workshop, phase });

  expect(
    Object.fromEntries(
      assignedLists.map(({ title, submissions }) => [title, submissions.map(({ id }) => id)]),
    ),
  ).toEqual(expected);
});

it.each([
  ['waits', { problem: null }, undefined],
  ['was refused', { problem: 'Too late.' }, '1 of 2 are done'],
])('says how many are done as long as that is true: an assessment %s', (_, unsent, details) => {
  const phase = WORKSHOP_PHASES.assessment;
  const [first, { id, assessments }] = workshop.submissions;
  const assessed = { id, assessments: [{ ...assessments[0], unsent }] };
  const task = { code: 'assess', completed: null, details: '1 of 2 are done' };
  const view = viewOf({
    ...workshop,
    ...{ phase, phases: [{ code: phase, tasks: [task] }], submissions: [first, assessed] },
  } as unknown as ShownWorkshop);

  expect(view.phase?.tasks[0].details).toBe(details);
});

it('leads to the site where only that has something to show', () => {
  const { setup: phase } = WORKSHOP_PHASES;
  const tasks = ['prepareexamples', 'editform'].map((code) => ({ code }));
  const view = viewOf({ ...workshop, phase, phases: [{ code: phase, tasks }] } as never, '/site');

  expect(view.phase?.tasks.map(({ link }) => link)).toEqual(['/site', undefined]);
});
