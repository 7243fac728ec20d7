import type { SentWork } from '@/services/sync/sent-store';
import type { AddonModAssignRecord, AddonModAssignStatus } from '../assign.contract';
import type { GradeWork, SubmissionWork } from '../assign-sync';
import { AddonModAssignFeedbackDelegate, AddonModAssignSubmissionDelegate } from '../kinds/kinds';

/*
 * What people have just sent shows before the site tells of it: `status` is what it told last, and the answer is what it will
 * tell. `now` is the site's time, in seconds: devices may be hours off, and this tells whether work came in time.
 */

/** With the person's own work, or without it where they have taken it back. */
export function withSentWork(
  { submissiondrafts, submissionplugins }: AddonModAssignRecord,
  status: AddonModAssignStatus,
  sent: SentWork<SubmissionWork> | undefined,
  { userid, now }: { userid: number; now: number },
): AddonModAssignStatus {
  const { lastattempt } = status;
  if (!sent || !lastattempt) {
    return status;
  }
  const { isRemoved, isHandedIn, plugindata } = sent.data;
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
        ...{ id: 0, userid, attemptnumber: 0, ...submission },
        timemodified: timeOf(sent, now),
        status: isRemoved ? 'new' : isDone ? 'submitted' : 'draft',
        // What was only handed in is what the site had before.
        plugins: isRemoved
          ? submissionplugins
          : plugindata
            ? AddonModAssignSubmissionDelegate.withData(plugins, plugindata, sent.files)
            : plugins,
      },
    },
  };
}

/** With a grade that the person has given. */
export function withSentGrade(
  assign: AddonModAssignRecord,
  status: AddonModAssignStatus,
  sent: SentWork<GradeWork> | undefined,
  { userid: grader, now }: { userid: number; now: number },
): AddonModAssignStatus {
  if (!sent) {
    return status;
  }
  const { grade, gradename, plugindata } = sent.data;
  const { lastattempt, feedback } = status;
  const isGiven = grade >= 0;
  const gradingstatus = gradingStatusOf(assign, sent.data);

  return {
    ...status,
    lastattempt: lastattempt && { ...lastattempt, gradingstatus },
    feedback: {
      grader,
      grade: isGiven ? grade : undefined,
      gradefordisplay: isGiven ? gradename : undefined,
      gradeddate: timeOf(sent, now),
      plugins: AddonModAssignFeedbackDelegate.withData(
        feedback?.plugins ?? assign.feedbackplugins,
        plugindata,
      ),
    },
  };
}

export const gradingStatusOf = (
  { markingworkflow }: AddonModAssignRecord,
  { grade, workflowstate }: GradeWork,
): string => (markingworkflow ? workflowstate : grade >= 0 ? 'graded' : 'notgraded');

const timeOf = ({ sent }: SentWork, now: number) => Math.floor(now - (Date.now() - sent) / 1000);
