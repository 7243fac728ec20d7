import { Injectable } from '@angular/core';

import { CoreError } from '@/services/errors/errors';
import type { CoreStoredFiles } from '@/services/files/file-uploader';
import { CoreSites } from '@/services/sites/sites';
import { siteIdOf } from '@/services/sync/item-ids';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import {
  AddonModWorkshopSync,
  ASSESSMENT,
  EVALUATION,
  evaluationId,
  SUBMISSION,
  type SubmissionWork,
} from '../workshop-sync';
import { type AssessmentInput, assessmentToSend, submissionToSend } from './to-send';

type SubmissionAction = 'add' | 'update' | 'delete';

/** What somebody has done with their submission, and the site doesn't know yet. */
export interface StoredSubmission {
  workshopid: number;
  /** 0 for a new one. */
  submissionid: number;
  action: SubmissionAction;
  title: string;
  content: string;
  /** Absent where the files stay as they are. */
  attachmentsid?: CoreStoredFiles;
}

/** What waits in workshops on this device, as scripts of site plug-ins know it. */
@Injectable({ providedIn: 'root' })
export class WorkshopOfflineForPlugins {
  async getSubmissions(
    workshopId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<StoredSubmission[]> {
    return (await entriesOf(workshopId, siteId)).map(toStored);
  }

  async saveSubmission(
    workshopId: number,
    _courseId: number,
    title: string,
    content: string,
    files?: CoreStoredFiles,
    submissionId?: number,
    _action?: SubmissionAction,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const text = { title, content };
    const toSend = await submissionToSend(workshopId, submissionId, text, files, siteId);
    await AddonModWorkshopSync.send(SUBMISSION, { ...toSend, canSend: false });
  }

  async deleteSubmissionAction(
    workshopId: number,
    action: SubmissionAction,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    for (const entry of await entriesOf(workshopId, siteId)) {
      if (toStored(entry).action === action) {
        await AddonModWorkshopSync.discard(workshopId, { work: SUBMISSION, entry }, siteId);
      }
    }
  }

  /** Fails when nothing waits. */
  async getAssessment(
    workshopid: number,
    assessmentid: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<{ workshopid: number; assessmentid: number; inputdata: AssessmentInput }> {
    const entry = await CoreOfflineSend.getEntry(ASSESSMENT, siteId, String(assessmentid));
    const { data, files } = entry ?? nothing();
    const { answers, feedbackauthor, weight, hasSameFiles } = data;
    const feedbackauthorattachmentsid = hasSameFiles ? undefined : { files };
    const inputdata = { answers, feedbackauthor, weight, feedbackauthorattachmentsid };

    return { workshopid, assessmentid, inputdata };
  }

  async saveAssessment(
    workshopId: number,
    assessmentId: number,
    _courseId: number,
    input: AssessmentInput,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const toSend = await assessmentToSend(workshopId, assessmentId, input, siteId);
    await AddonModWorkshopSync.send(ASSESSMENT, { ...toSend, canSend: false });
  }

  /** What a teacher has decided about an assessment. Fails when nothing waits. */
  async getEvaluateAssessment(
    workshopid: number,
    assessmentid: number,
    siteId = CoreSites.getCurrentSiteId(),
  ) {
    const id = evaluationId('assessment', assessmentid);
    const { data } = (await CoreOfflineSend.getEntry(EVALUATION, siteId, id)) ?? nothing();
    const { weight, feedback = '', grade } = data;

    return {
      ...{ workshopid, assessmentid, weight, feedbacktext: feedback },
      /** Empty where the calculated one counts. */
      gradinggradeover: String(grade ?? ''),
    };
  }
}

const entriesOf = (workshopId: number, siteId: string) =>
  CoreOfflineSend.getEntries(SUBMISSION, siteId, String(workshopId));

function toStored({ id, data, files }: CoreOfflineEntry<SubmissionWork>): StoredSubmission {
  const { workshopid, title, content, isDeleted, hasSameFiles } = data;
  const submissionid = siteIdOf(id) ?? 0;

  return {
    ...{ workshopid, submissionid, title, content },
    action: isDeleted ? 'delete' : submissionid ? 'update' : 'add',
    attachmentsid: hasSameFiles ? undefined : { files },
  };
}

function nothing(): never {
  throw new CoreError('Nothing waits on this device');
}
