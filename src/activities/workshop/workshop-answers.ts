import type { SiteFile } from '@/services/sites/protocol.contract';
import type { CoreSentItem, CoreSentThing } from '@/services/sync/offline-send';
import { updateOne } from '@/services/sync/update-one';
import { withItem } from '@/services/sync/with-item';
import type {
  AddonModWorkshopAssessmentRecord,
  AddonModWorkshopSubmissionRecord,
} from './workshop.contract';
import type { AssessmentWork, EvaluationWork, SubmissionWork } from './workshop-sync';

/*
 * What people have just sent, as the site will tell of it: these bring up to date what it has answered before.
 */

export function updateSubmission(sent: CoreSentThing<SubmissionWork>): Promise<void> {
  const { site, id, data, isNew, time: timemodified } = sent;
  const { title, content, isDeleted, workshopid } = data;
  const written = { title, content, timemodified, attachmentfiles: sent.files as SiteFile[] };
  const { userid: authorid, fullname: authorfullname, userpictureurl } = site.getInfo()!;
  const author = { authorid, authorfullname, authorpictureurl: userpictureurl };
  const blank = { published: false, feedbackauthor: '', timeevaluated: 0, assessments: [] };

  return update(sent, (submissions) =>
    withItem(submissions, id, (former) =>
      isDeleted
        ? undefined
        : former || !isNew
          ? former && { ...former, ...written }
          : { id, workshopid, ...author, ...blank, ...written },
    ),
  );
}

export function updateAssessment(sent: CoreSentThing<AssessmentWork>): Promise<void> {
  const { answers: current, feedbackauthor, weight } = sent.data;
  const feedbackattachmentfiles = sent.files as SiteFile[];

  return updateAssessments(sent, sent.id, (former) => ({
    ...former,
    ...{ current, feedbackauthor, feedbackattachmentfiles, timemodified: sent.time },
    weight: weight ?? former.weight,
  }));
}

export function updateEvaluation(sent: CoreSentThing<EvaluationWork>): Promise<void> {
  const { kind, itemid, grade, feedback, weight, published } = sent.data;
  const timeevaluated = sent.time;

  return kind === 'assessment'
    ? updateAssessments(sent, itemid, (former) => ({
        ...former,
        timeevaluated,
        ...(grade !== undefined && { gradinggradeover: grade ?? undefined }),
        feedbackreviewer: feedback ?? former.feedbackreviewer,
        weight: weight ?? former.weight,
      }))
    : update(sent, (submissions) =>
        withItem(
          submissions,
          itemid,
          (former) =>
            former && {
              ...former,
              timeevaluated,
              ...(grade !== undefined && { gradeover: grade ?? undefined }),
              feedbackauthor: feedback ?? former.feedbackauthor,
              published: published ?? former.published,
            },
        ),
      );
}

const update = (
  { site, group }: CoreSentItem,
  change: (submissions: AddonModWorkshopSubmissionRecord[]) => AddonModWorkshopSubmissionRecord[],
) =>
  updateOne(site, 'mod_workshop_get_workshop', group, (workshop) => ({
    ...workshop,
    submissions: change(workshop.submissions),
  }));

const updateAssessments = (
  sent: CoreSentItem,
  id: number,
  change: (former: AddonModWorkshopAssessmentRecord) => AddonModWorkshopAssessmentRecord,
) =>
  update(sent, (submissions) =>
    submissions.map((submission) => ({
      ...submission,
      assessments: withItem(submission.assessments, id, (former) => former && change(former)),
    })),
  );
