import { updateTasks } from '@/calendar/services/tasks';
import { updateGradebook } from '@/services/grades/given-grade';
import type { SiteAnswerOf } from '@/services/sites/protocol.contract';
import type { CoreSite } from '@/services/sites/site';
import type { CoreSentThing } from '@/services/sync/offline-work';
import type { AddonModAssignRecord, AddonModAssignStatus } from '../assign.contract';
import { AddonModAssign, hidesNames } from '../assign-service';
import type { GradeWork, SubmissionWork } from '../assign-sync';
import { AddonModAssignFeedbackDelegate, AddonModAssignSubmissionDelegate } from '../kinds/kinds';

/** The group of all participants. */
const ALL = 0;

/*
 * What people have just sent, as the site will tell of it: these bring up to date what it has answered before.
 */

/** Shows the person's own work, or that they have taken it back. */
export async function updateSubmission(sent: CoreSentThing<SubmissionWork>): Promise<void> {
  const { site, id: assignid, time } = sent;
  const assign = await findAssignment(site, assignid);
  if (!assign) {
    return;
  }
  await AddonModAssignSubmissionDelegate.ready();
  await site.updateAnswers(
    'mod_assign_get_submission_status',
    { assignid },
    (status, { userid }) =>
      userid === undefined ? withWork(assign, status, sent, site.getUserId(), time) : status,
  );
  if (sent.data.isHandedIn || (sent.data.plugindata && !assign.submissiondrafts)) {
    await updateTasks(site, { modulename: 'assign', instance: assignid }, 0);
  }
}

/** Shows a grade that the person has given, be it to one or to their whole team. */
export async function updateGrade({ site, data, time }: CoreSentThing<GradeWork>): Promise<void> {
  const { assignid } = data;
  const assign = await findAssignment(site, assignid);
  if (!assign) {
    return;
  }
  await AddonModAssignFeedbackDelegate.ready();
  const { graded, toGrade } = await updateParticipants(site, assign, data);
  const update = (status: AddonModAssignStatus, id?: number) =>
    id !== undefined && graded.has(id)
      ? withGrade(assign, status, data, site.getUserId(), time)
      : status;
  await site.updateAnswers('mod_assign_get_submissions', { assignid }, (all) =>
    all.map(({ id, status }) => ({ id, status: update(status, id) })),
  );
  await site.updateAnswers(
    'mod_assign_get_submission_status',
    { assignid },
    (status, { userid, groupid = ALL }) =>
      status.gradingsummary ? withCount(status, toGrade.get(groupid)) : update(status, userid),
  );
  const left = toGrade.get(ALL);
  if (left !== undefined) {
    await updateTasks(site, { modulename: 'assign', instance: assignid }, left);
  }

  const isInGradebook = !assign.markingworkflow || data.workflowstate === 'released';
  // The gradebook knows people by their names.
  for (const userId of isInGradebook && !hidesNames(assign) ? graded : []) {
    const { grade, gradename = '', contents, outcomenames: outcomes } = data;
    await updateGradebook(site, {
      ...{ courseId: assign.course, cmId: assign.cmid, userId, outcomes },
      ...{ grade: grade < 0 ? '-' : gradename, feedback: contents.comments?.text ?? '' },
    });
  }
}

/** Answers who was graded, and by groups how many still have to be. */
async function updateParticipants(
  site: CoreSite,
  assign: AddonModAssignRecord,
  grade: GradeWork,
): Promise<{ graded: Set<number>; toGrade: Map<number, number> }> {
  const graded = new Set([grade.userid]);
  const toGrade = new Map<number, number>();
  const gradingstatus = gradingStatusOf(assign, grade);
  await site.updateAnswers(
    'mod_assign_list_participants',
    { assignid: assign.id },
    (people, { groupid }) => {
      const own = people.find(({ id }) => id === grade.userid);
      if (own && assign.teamsubmission && grade.applytoall) {
        const team = people.filter(({ groupname }) => groupname === own.groupname);
        team.forEach(({ id }) => graded.add(id));
      }
      const updated = people.map((one) =>
        graded.has(one.id) ? { ...one, gradingstatus, requiregrading: false } : one,
      );
      toGrade.set(groupid, updated.filter(({ requiregrading }) => requiregrading).length);

      return updated;
    },
  );

  return { graded, toGrade };
}

/** Nothing when nobody has asked for it, so that there is nothing to bring up to date. */
async function findAssignment(
  site: CoreSite,
  id: number,
): Promise<AddonModAssignRecord | undefined> {
  const { component } = AddonModAssign;
  const all = await site.getStoredAnswers('mod_assign_get_assignment', { component });

  return all.find((assign) => assign.id === id);
}

export function withWork(
  { submissiondrafts, submissionplugins }: AddonModAssignRecord,
  status: SiteAnswerOf<'mod_assign_get_submission_status'>,
  { data, files }: Pick<CoreSentThing<SubmissionWork>, 'data' | 'files'>,
  userid: number,
  timemodified: number,
): AddonModAssignStatus {
  const { lastattempt } = status;
  if (!lastattempt) {
    return status;
  }
  const { isRemoved, isHandedIn, plugindata } = data;
  const { submission, submissiongroupmemberswhoneedtosubmit: members = [] } = lastattempt;
  const others = members.filter((id) => id !== userid);
  const isDone = submissiondrafts ? isHandedIn && !others.length : !!plugindata;
  const isOpen = submissiondrafts && !isHandedIn;
  const { plugins = submissionplugins } = submission ?? {};

  return {
    ...status,
    lastattempt: {
      ...lastattempt,
      submissiongroupmemberswhoneedtosubmit: isHandedIn ? others : members,
      canedit: lastattempt.canedit && (isOpen || !submissiondrafts),
      cansubmit: !isRemoved && isOpen,
      submission: {
        ...{ id: 0, userid, attemptnumber: 0, ...submission, timemodified },
        status: isRemoved ? 'new' : isDone ? 'submitted' : 'draft',
        // What was only handed in is what the site had before.
        plugins: isRemoved
          ? submissionplugins
          : plugindata
            ? AddonModAssignSubmissionDelegate.withData(plugins, plugindata, files)
            : plugins,
      },
    },
  };
}

/** The number of those who need a grade is that of the list, where the site has sent one. */
const withCount = (
  { gradingsummary, ...status }: AddonModAssignStatus,
  submissionsneedgradingcount = gradingsummary!.submissionsneedgradingcount,
): AddonModAssignStatus => ({
  ...status,
  gradingsummary: { ...gradingsummary!, submissionsneedgradingcount },
});

function withGrade(
  assign: AddonModAssignRecord,
  { lastattempt, feedback, ...status }: AddonModAssignStatus,
  sent: GradeWork,
  grader: number,
  gradeddate: number,
): AddonModAssignStatus {
  const { grade, gradename, plugindata } = sent;
  const isGiven = grade >= 0;
  const gradingstatus = gradingStatusOf(assign, sent);

  return {
    ...status,
    lastattempt: lastattempt && { ...lastattempt, gradingstatus },
    feedback: {
      ...{ grader, gradeddate },
      grade: isGiven ? grade : undefined,
      gradefordisplay: isGiven ? gradename : undefined,
      plugins: AddonModAssignFeedbackDelegate.withData(
        feedback?.plugins ?? assign.feedbackplugins,
        plugindata,
      ),
    },
  };
}

const gradingStatusOf = (
  { markingworkflow }: AddonModAssignRecord,
  { grade, workflowstate }: GradeWork,
): string => (markingworkflow ? workflowstate : grade >= 0 ? 'graded' : 'notgraded');
