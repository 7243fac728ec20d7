import { CoreUtils } from '@/services/util/utils';
import {
  gradeOf,
  isWritten,
  ownAssessment,
  ownSubmission,
  type ShownAssessment,
  type ShownSubmission,
  type ShownWorkshop,
} from '../shown-workshop';
import { type AddonModWorkshopTask, WORKSHOP_PHASES } from '../workshop.contract';

/** A submission that the person was asked to assess. */
export interface AssignedSubmission extends ShownSubmission {
  isAssessed: boolean;
  unsentAssessment: ShownAssessment['unsent'];
  /** Whether the site still counts it among those to assess. */
  isUncounted: boolean;
}

/** What the screen of a workshop shows, as the workshop stands. `siteUrl` is its page on the site. */
export function viewOf(workshop: ShownWorkshop, siteUrl?: string) {
  const { setup, submission, assessment, closed } = WORKSHOP_PHASES;
  const { phase: code, submissions, userId, access, participants } = workshop;
  const own = ownSubmission(workshop);
  const assigned = submissions.flatMap((each) => {
    const said = ownAssessment(each, workshop);

    return said ? [{ ...each, ...stateOf(said) }] : [];
  });
  const phases = workshop.phases.map((phase) => ({
    ...phase,
    tasks: phase.tasks.map((task) => withUnsent(task, own, assigned)),
  }));
  const current = phases.find((phase) => phase.code === code);
  const ends: Record<number, number> = {
    [submission]: workshop.submissionend,
    [assessment]: workshop.assessmentend,
  };
  const texts: Record<number, string> = {
    [setup]: '',
    [submission]: workshop.instructauthors,
    [assessment]: workshop.instructreviewers,
    [closed]: workshop.conclusion,
  };

  return {
    own,
    canSubmit: !own && access.cansubmit && access.creatingsubmissionallowed,
    assigned,
    assignedLists: listsOf(assigned, code <= assessment),
    published:
      code === closed && !participants
        ? submissions.filter(({ published, authorid }) => published && authorid !== userId)
        : [],
    phases,
    phase: current && {
      ...current,
      tasks: current.tasks.map((task) => ({ ...task, link: linkOf(task, siteUrl) })),
      number: phases.indexOf(current) + 1,
      end: ends[code] ?? 0,
    },
    /** What people should know in this phase. */
    instructions: texts[code] ?? '',
    grades: code === closed ? gradesOf(workshop, own) : [],
  };
}

/** Where a task leads. Examples can only be seen on the site. */
export const linkOf = ({ link, code }: AddonModWorkshopTask, siteUrl?: string) =>
  link ?? (/^(prepare)?examples$/.test(code) ? siteUrl : undefined);

const stateOf = (said: ShownAssessment) => ({
  isAssessed: isWritten(said),
  unsentAssessment: said.unsent,
  isUncounted: !!said.unsent && !said.unsent.problem && !said.timemodified,
});

/** While people assess, all stand together; then, what they have assessed, and what they haven't. */
function listsOf(assigned: AssignedSubmission[], isAssessing: boolean) {
  const lists = isAssessing
    ? [{ title: 'assignedassessments', submissions: assigned }]
    : [
        { title: 'ownassessments', submissions: assigned.filter(({ isAssessed }) => isAssessed) },
        {
          title: 'missedassessments',
          submissions: assigned.filter(({ isAssessed }) => !isAssessed),
        },
      ];

  return lists
    .filter(({ submissions }) => submissions.length)
    .map((list) => ({ ...list, hasState: isAssessing }));
}

const gradesOf = (workshop: ShownWorkshop, own?: ShownSubmission) =>
  [
    { name: 'submissiongrade', grade: own && gradeOf(own), max: workshop.grade },
    { name: 'gradinggrade', grade: workshop.ownassessmentgrade, max: workshop.gradinggrade },
  ].flatMap(({ grade, ...others }) =>
    grade === undefined ? [] : [{ ...others, grade: CoreUtils.formatFloat(grade) }],
  );

/** The site doesn't know yet what was done here. */
function withUnsent(
  { details, ...task }: AddonModWorkshopTask,
  own: ShownSubmission | undefined,
  assigned: AssignedSubmission[],
): AddonModWorkshopTask {
  const isOutdated = task.code === 'assess' && assigned.some(({ isUncounted }) => isUncounted);
  const unsent = own?.unsent;
  const isRefused = assigned.some(({ unsentAssessment }) => unsentAssessment?.problem);
  const isDone =
    task.code === 'submit'
      ? !!own && !unsent?.problem && !unsent?.data.isDeleted
      : task.code === 'assess' &&
        assigned.length > 0 &&
        !isRefused &&
        assigned.every(({ isAssessed }) => isAssessed);
  const isWaiting =
    task.code === 'submit' ? !!unsent : assigned.some(({ unsentAssessment }) => unsentAssessment);

  return {
    ...task,
    ...(isDone && task.completed === null && { completed: isWaiting ? 'unsent' : '1' }),
    // How many are done.
    details: isOutdated ? undefined : details,
  };
}
