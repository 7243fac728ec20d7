import type { SiteAnswerOf } from '@/services/sites/protocol.contract';
import type { CoreSite } from '@/services/sites/site';
import type { CoreSentThing } from '@/services/sync/offline-send';
import type { CoreWritten } from '@/services/sync/offline-store';
import type { AddonModAssignRecord, AddonModAssignStatus } from '../assign.contract';
import { AddonModAssign } from '../assign-service';
import type { GradeWork, SubmissionWork } from '../assign-sync';
import { AddonModAssignFeedbackDelegate, AddonModAssignSubmissionDelegate } from '../kinds/kinds';

/*
 * What people have just sent, as the site will tell of it: these bring up to date what it has answered before.
 */

/** Shows the person's own work, or that they have taken it back. */
export async function updateSubmission(sent: CoreSentThing<SubmissionWork>): Promise<void> {
  const { site, id: assignid, time } = sent;
  const assign = await findAssignment(site, assignid);
  await AddonModAssignSubmissionDelegate.ready();
  await site.updateAnswers(
    'mod_assign_get_submission_status',
    { assignid },
    (status, { userid }) =>
      userid === undefined ? withWork(assign, status, sent, site.getUserId(), time) : status,
  );
}

/** Shows a grade that the person has given. */
export async function updateGrade({ site, data, time }: CoreSentThing<GradeWork>): Promise<void> {
  const { assignid, userid } = data;
  const assign = await findAssignment(site, assignid);
  await AddonModAssignFeedbackDelegate.ready();
  const update = (status: AddonModAssignStatus) =>
    withGrade(assign, status, data, site.getUserId(), time);
  const inList = <Person extends { id: number }>(
    people: Person[],
    change: (one: Person) => Person,
  ) => people.map((one) => (one.id === userid ? change(one) : one));
  await site.updateAnswers('mod_assign_get_submission_status', { assignid, userid }, update);
  await site.updateAnswers('mod_assign_get_submissions', { assignid }, (all) =>
    inList(all, (one) => ({ ...one, status: update(one.status) })),
  );
  const state = { requiregrading: false, gradingstatus: gradingStatusOf(assign, data) };
  await site.updateAnswers('mod_assign_list_participants', { assignid }, (people) =>
    inList(people, (one) => ({ ...one, ...state })),
  );
}

async function findAssignment(site: CoreSite, id: number): Promise<AddonModAssignRecord> {
  const { component } = AddonModAssign;
  const all = await site.getStoredAnswers('mod_assign_get_assignment', { component });

  return all.find((assign) => assign.id === id)!;
}

export function withWork(
  { submissiondrafts, submissionplugins }: AddonModAssignRecord,
  status: SiteAnswerOf<'mod_assign_get_submission_status'>,
  { data, files }: CoreWritten<SubmissionWork>,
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
