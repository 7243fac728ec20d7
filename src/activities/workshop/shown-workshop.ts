import { CoreError } from '@/services/errors/errors';
import type { CoreFormFile } from '@/services/files/file-helper';
import { Translate } from '@/services/lang/translate';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { newOf, withChanges } from '@/services/sync/with-unsent';
import type {
  AddonModWorkshopAssessmentRecord,
  AddonModWorkshopRecord,
  AddonModWorkshopSubmissionRecord,
} from './workshop.contract';
import { AddonModWorkshop } from './workshop-service';
import {
  ASSESSMENT,
  type AssessmentWork,
  type EvaluatedKind,
  EVALUATION,
  evaluationId,
  type EvaluationWork,
  SUBMISSION,
  type SubmissionWork,
} from './workshop-sync';

/** An assessment as somebody sees it: as the site has it, with what waits on this device. */
export interface ShownAssessment extends Omit<
  AddonModWorkshopAssessmentRecord,
  'feedbackattachmentfiles'
> {
  feedbackattachmentfiles: CoreFormFile[];
  unsent?: CoreOfflineEntry<AssessmentWork>;
  /** What a teacher has decided about it here, and the site doesn't know yet. */
  decision?: CoreOfflineEntry<EvaluationWork>;
}

/** The same for a submission. Its id is 0 while the site doesn't have it. */
export interface ShownSubmission extends Omit<
  AddonModWorkshopSubmissionRecord,
  'attachmentfiles' | 'assessments'
> {
  attachmentfiles: CoreFormFile[];
  assessments: ShownAssessment[];
  unsent?: CoreOfflineEntry<SubmissionWork>;
  decision?: CoreOfflineEntry<EvaluationWork>;
  /** Its deletion waits on this device, and can be undone. */
  deleted?: boolean;
}

export interface ShownWorkshop extends Omit<AddonModWorkshopRecord, 'submissions'> {
  submissions: ShownSubmission[];
  /** Who looks at it. */
  userId: number;
}

/** A workshop with what waits on this device. */
export async function readWorkshop(
  cmId: number,
  options: CoreSitesCommonWSOptions = {},
): Promise<ShownWorkshop> {
  const site = await CoreSites.getSite(options.siteId);
  const workshop = await AddonModWorkshop.getWorkshop(cmId, options);
  const group = String(workshop.id);
  const [written, givenUp, assessed, decided] = await Promise.all([
    CoreOfflineSend.getEntries(SUBMISSION, site.id, group),
    CoreOfflineSend.getGivenUp(SUBMISSION, site.id, group),
    CoreOfflineSend.getEntries(ASSESSMENT, site.id, group),
    CoreOfflineSend.getEntries(EVALUATION, site.id, group),
  ]);
  const decisionOn = (kind: EvaluatedKind, itemId: number) =>
    decided.find(({ id }) => id === evaluationId(kind, itemId));
  const userId = site.getUserId();
  // Everybody has one.
  const isGivenUp = ({ authorid }: { authorid: number }) => !!givenUp.length && authorid === userId;
  const there = workshop.submissions.filter((submission) => !isGivenUp(submission));
  // What the site has made of a new one still waits by its former id when it was changed here since.
  const newChangeOf = ({ id }: { id: number }) =>
    written.find(({ formerAnswer }) => Object(formerAnswer).submissionid === id);
  const submissions = withChanges(
    there,
    written,
    (submission, change = newChangeOf(submission)) => ({
      ...withUnsent(submission, change),
      decision: decisionOn('submission', submission.id),
      assessments: withChanges(submission.assessments, assessed, (assessment, own) => ({
        ...withUnsentAssessment(assessment, own),
        decision: decisionOn('assessment', assessment.id),
      })),
    }),
  );
  const [added] = newOf(written).filter(({ data }) => !data.isDeleted);
  if (added && !submissions.some(({ authorid }) => authorid === userId)) {
    const { fullname, userpictureurl } = site.getInfo()!;
    const author = { authorid: userId, authorfullname: fullname, authorpictureurl: userpictureurl };
    submissions.push({
      ...withUnsent({ ...NEW, ...author }, added),
      decision: undefined,
      assessments: [],
    });
  }

  return { ...workshop, submissions, userId };
}

/** What the person has handed in, or wants to. */
export const ownSubmission = ({ submissions, userId }: ShownWorkshop) =>
  submissions.find(({ authorid }) => authorid === userId);

/** What the person has to say, or has said, about a submission. */
export const ownAssessment = ({ assessments }: ShownSubmission, { userId }: ShownWorkshop) =>
  assessments.find(({ reviewerid }) => reviewerid === userId);

/** Whether something was said in it, also if the site doesn't know it yet. */
export const isWritten = ({ timemodified, unsent }: ShownAssessment) => !!(timemodified || unsent);

/** A grade that counts: that of a teacher, or the calculated one. */
export const gradeOf = ({ grade, gradeover }: Pick<ShownSubmission, 'grade' | 'gradeover'>) =>
  gradeover ?? grade;

const NEW = {
  id: 0,
  workshopid: 0,
  timemodified: 0,
  published: false,
  feedbackauthor: '',
  timeevaluated: 0,
  attachmentfiles: [],
  title: '',
  content: '',
};

function withUnsent<
  Submission extends Omit<AddonModWorkshopSubmissionRecord, 'assessments' | 'authorpictureurl'>,
>(submission: Submission, unsent?: CoreOfflineEntry<SubmissionWork>) {
  if (!unsent || unsent.data.isDeleted) {
    return { ...submission, unsent, deleted: !!unsent };
  }
  const { title, content } = unsent.data;

  return {
    ...{ ...submission, title, content, attachmentfiles: unsent.files },
    unsent,
    deleted: false,
  };
}

function withUnsentAssessment(
  assessment: AddonModWorkshopAssessmentRecord,
  unsent?: CoreOfflineEntry<AssessmentWork>,
): ShownAssessment {
  if (!unsent) {
    return assessment;
  }
  const { answers, feedbackauthor, weight = assessment.weight } = unsent.data;
  const feedbackattachmentfiles = unsent.files;

  return {
    ...assessment,
    current: answers,
    feedbackauthor,
    feedbackattachmentfiles,
    weight,
    unsent,
  };
}

/** A submission with its workshop; with the id 0 the person's own. */
export async function readSubmission(
  cmId: number,
  submissionId: number,
  options: CoreSitesCommonWSOptions,
): Promise<{ workshop: ShownWorkshop; submission: ShownSubmission }> {
  // What is stored may be older than the submission.
  for (const readingStrategy of [options.readingStrategy, CoreSitesReadingStrategy.SERVER_FIRST]) {
    const workshop = await readWorkshop(cmId, { ...options, readingStrategy });
    const submission = submissionId
      ? workshop.submissions.find(({ id }) => id === submissionId)
      : ownSubmission(workshop);
    if (submission) {
      return { workshop, submission };
    }
  }

  throw new CoreError(Translate.instant('addon.mod_workshop.submissiongone'));
}
