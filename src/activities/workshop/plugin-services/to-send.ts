import type { CoreActivityWork } from '@/services/course/activity-sync';
import type { CoreStoredFiles } from '@/services/files/file-uploader';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { newItemId } from '@/services/sync/item-ids';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { newOf } from '@/services/sync/with-unsent';
import type { AddonModWorkshopAspectAnswer } from '../workshop.contract';
import { ASSESSMENT, type AssessmentWork, SUBMISSION, type SubmissionWork } from '../workshop-sync';
import { readAssessment, readSubmission } from './read';

/** The files that go along: in a draft area of the site, or on this device. Without, they stay as they are. */
export type Attachments = number | CoreStoredFiles | null | undefined;

/** What somebody says in an assessment. */
export interface AssessmentInput {
  answers: AddonModWorkshopAspectAnswer[];
  /** Markup. */
  feedbackauthor: string;
  weight?: number;
  feedbackauthorattachmentsid?: Attachments;
}

export type ToSend<Data> = CoreActivityWork<Data> & { siteId: string };

/** A change builds on what the plug-in has read. */
const asRead = (siteId: string) => ({
  siteId,
  readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
});

/** Without an id it is a new one. There is one at most, so a later version takes the place of one that waits. */
export async function submissionToSend(
  workshopid: number,
  submissionId: number | undefined,
  text: { title: string; content: string },
  attachments: Attachments,
  siteId: string,
): Promise<ToSend<SubmissionWork>> {
  const entries = await CoreOfflineSend.getEntries(SUBMISSION, siteId, String(workshopid));
  const former = submissionId
    ? entries.find(({ id }) => id === String(submissionId))
    : newOf(entries)[0];
  const { timemodified } = submissionId
    ? await readSubmission(workshopid, submissionId, asRead(siteId))
    : { timemodified: 0 };
  const { files, hasSameFiles } = filesToSend(attachments, former);

  return {
    id: former?.id ?? String(submissionId || newItemId()),
    instance: workshopid,
    siteId,
    data: { workshopid, ...text, hasSameFiles, timemodified, editid: crypto.randomUUID() },
    files,
  };
}

export async function assessmentToSend(
  workshopId: number,
  assessmentId: number,
  { answers, feedbackauthor, weight, feedbackauthorattachmentsid }: AssessmentInput,
  siteId: string,
): Promise<ToSend<AssessmentWork>> {
  const id = String(assessmentId);
  const former = await CoreOfflineSend.getEntry(ASSESSMENT, siteId, id);
  const read = await readAssessment(workshopId, assessmentId, asRead(siteId));
  const { files, hasSameFiles } = filesToSend(feedbackauthorattachmentsid, former);

  return {
    id,
    instance: workshopId,
    siteId,
    data: {
      title: read.submission.title,
      answers,
      feedbackauthor,
      ...(read.workshop.access.canallocate && { weight }),
      hasSameFiles,
      timemodified: read.assessment.timemodified,
      editid: crypto.randomUUID(),
    },
    files,
  };
}

function filesToSend(
  attachments: Attachments,
  former?: CoreOfflineEntry<{ hasSameFiles: boolean }>,
) {
  if (typeof attachments === 'number') {
    return { files: [], hasSameFiles: false };
  }

  return attachments
    ? { files: attachments.files, hasSameFiles: false }
    : { files: former?.files ?? [], hasSameFiles: former?.data.hasSameFiles ?? true };
}
