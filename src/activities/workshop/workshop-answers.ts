import type { CoreSentItem, CoreSentThing } from '@/services/sync/offline-work';
import { updateOne } from '@/services/sync/update-one';
import { asWritten, withItem } from '@/services/sync/with-item';
import type {
  AddonModWorkshopAssessmentRecord,
  AddonModWorkshopRecord,
  AddonModWorkshopSubmissionRecord,
  AddonModWorkshopTask,
} from './workshop.contract';
import type { AssessmentWork, EvaluationWork, SubmissionWork } from './workshop-sync';

/*
 * What people have just sent, as the site will tell of it: these bring up to date what it has answered before.
 */

export function updateSubmission(sent: CoreSentThing<SubmissionWork>): Promise<void> {
  const { site, id, data, time: timemodified } = sent;
  const { title, content, isDeleted, workshopid } = data;
  const { userid: authorid, fullname: authorfullname, userpictureurl } = site.getInfo()!;
  const text = { title, content, attachmentfiles: sent.files };
  const blank = {
    ...{ ...text, id, workshopid, timemodified, authorid, authorfullname },
    ...{ authorpictureurl: userpictureurl, published: false, feedbackauthor: '' },
    ...{ timeevaluated: 0, assessments: [] },
  };

  return update(sent, ({ submissions, ...workshop }) => ({
    ...(isDeleted ? withTask(workshop, 'submit', { completed: null }) : workshop),
    submissions: withItem(submissions, id, (former) =>
      isDeleted ? undefined : asWritten(former, sent, text, blank),
    ),
  }));
}

export function updateAssessment(sent: CoreSentThing<AssessmentWork>): Promise<void> {
  const { answers: current, feedbackauthor, weight } = sent.data;
  const text = { current, feedbackauthor, feedbackattachmentfiles: sent.files };

  return update(sent, (workshop) => ({
    // Only the site can say again how many are done, and what they give.
    ...withTask(workshop, 'assess', { details: undefined }),
    submissions: withAssessment(workshop.submissions, sent.id, (former) => ({
      ...asWritten(former, sent, { ...text, grade: undefined }, former)!,
      weight: weight ?? former.weight,
    })),
  }));
}

export function updateEvaluation(sent: CoreSentThing<EvaluationWork>): Promise<void> {
  const { kind, itemid, grade, feedback, weight, published } = sent.data;
  const timeevaluated = sent.time;
  const given = grade ?? undefined;
  const by = sent.site.getUserId();
  if (kind === 'assessment') {
    return update(sent, (workshop) => ({
      ...workshop,
      submissions: withAssessment(workshop.submissions, itemid, (former) => ({
        ...{ ...former, timeevaluated, weight: weight ?? former.weight },
        ...(grade !== undefined && { gradinggradeover: given, gradinggradeoverby: by }),
        feedbackreviewer: feedback ?? former.feedbackreviewer,
      })),
    }));
  }

  return update(sent, ({ submissions, participants, ...workshop }) => ({
    ...workshop,
    submissions: withItem(
      submissions,
      itemid,
      (former) =>
        former && {
          ...{ ...former, timeevaluated, published: published ?? former.published },
          ...(grade !== undefined && { gradeover: given, gradeoverby: by }),
          feedbackauthor: feedback ?? former.feedbackauthor,
        },
    ),
    participants: participants?.map((one) =>
      one.submissionid === itemid && grade !== undefined
        ? { ...one, grade: given ?? submissions.find(({ id }) => id === itemid)?.grade }
        : one,
    ),
  }));
}

const update = (
  { site, group }: CoreSentItem,
  change: (workshop: AddonModWorkshopRecord) => AddonModWorkshopRecord,
) => updateOne(site, 'mod_workshop_get_workshop', group, change);

const withTask = <Workshop extends Pick<AddonModWorkshopRecord, 'phases'>>(
  workshop: Workshop,
  code: string,
  changes: Partial<AddonModWorkshopTask>,
): Workshop => ({
  ...workshop,
  phases: workshop.phases.map((phase) => ({
    ...phase,
    tasks: phase.tasks.map((task) => (task.code === code ? { ...task, ...changes } : task)),
  })),
});

const withAssessment = (
  submissions: AddonModWorkshopSubmissionRecord[],
  id: number,
  change: (former: AddonModWorkshopAssessmentRecord) => AddonModWorkshopAssessmentRecord,
) =>
  submissions.map((submission) => ({
    ...submission,
    assessments: withItem(submission.assessments, id, (former) => former && change(former)),
  }));
