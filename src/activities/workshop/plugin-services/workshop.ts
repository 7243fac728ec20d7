import { Injectable } from '@angular/core';

import { CoreCourse } from '@/services/course/course';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend, type CoreSendResult } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import type { AddonModWorkshopAccessRecord, AddonModWorkshopRecord } from '../workshop.contract';
import { AddonModWorkshop } from '../workshop-service';
import {
  AddonModWorkshopSync,
  ASSESSMENT,
  EVALUATION,
  evaluationId,
  SUBMISSION,
} from '../workshop-sync';
import { moduleIdOf, readAssessment, readById, type WorkshopReadOptions } from './read';
import {
  type AssessmentInput,
  assessmentToSend,
  type Attachments,
  submissionToSend,
  type ToSend,
} from './to-send';

/** All that was read of a workshop expires together. */
const expire = async (workshopId: number): Promise<void> =>
  AddonModWorkshop.invalidateContent(await moduleIdOf(workshopId));

/** Workshops as scripts of site plug-ins know them. The app itself reads and sends more at once. */
@Injectable({ providedIn: 'root' })
export class WorkshopForPlugins {
  readonly invalidateWorkshopAccessInformationData = expire;
  readonly invalidateReviewerAssesmentsData = expire;
  readonly invalidateAssessmentFormData = expire;
  readonly invalidateAssessmentData = expire;
  readonly invalidateSubmissionData = expire;

  getWorkshop(
    _courseId: number,
    cmId: number,
    options?: WorkshopReadOptions,
  ): Promise<AddonModWorkshopRecord> {
    return AddonModWorkshop.getWorkshop(cmId, options);
  }

  getWorkshopById(
    _courseId: number,
    workshopId: number,
    options?: WorkshopReadOptions,
  ): Promise<AddonModWorkshopRecord> {
    return readById(workshopId, options);
  }

  async getWorkshopAccessInformation(
    workshopId: number,
    options?: WorkshopReadOptions,
  ): Promise<AddonModWorkshopAccessRecord> {
    return (await readById(workshopId, options)).access;
  }

  /** Answers the submission's id; false when it waits on this device, which only what has no draft area can. */
  addSubmission(
    workshopId: number,
    courseId: number,
    title: string,
    content: string,
    attachmentsId?: Attachments,
    siteId?: string,
    allowOffline?: boolean,
  ): Promise<number | false> {
    const text = [title, content] as const;

    return this.updateSubmission(
      workshopId,
      0,
      courseId,
      ...text,
      attachmentsId,
      siteId,
      allowOffline,
    );
  }

  async updateSubmission(
    workshopId: number,
    submissionId: number,
    _courseId: number,
    title: string,
    content: string,
    attachmentsId?: Attachments,
    siteId = CoreSites.getCurrentSiteId(),
    allowOffline = false,
  ): Promise<number | false> {
    const text = { title, content };
    const toSend = await submissionToSend(workshopId, submissionId, text, attachmentsId, siteId);
    const result = await send(SUBMISSION, toSend, attachmentsId, allowOffline);

    return result.state === 'sent' && (result.answer.submissionid ?? submissionId);
  }

  /** Answers whether the site has it now; else it waits on this device. */
  async updateAssessment(
    workshopId: number,
    assessmentId: number,
    _courseId: number,
    input: AssessmentInput,
    siteId = CoreSites.getCurrentSiteId(),
    allowOffline = false,
  ): Promise<boolean> {
    const toSend = await assessmentToSend(workshopId, assessmentId, input, siteId);
    const files = input.feedbackauthorattachmentsid;
    const { state } = await send(ASSESSMENT, toSend, files, allowOffline);

    return state === 'sent';
  }

  /** The same for what a teacher decides about an assessment. Without a grade, the calculated one counts. */
  async evaluateAssessment(
    workshopId: number,
    assessmentId: number,
    _courseId: number,
    feedback = '',
    weight?: number,
    gradingGradeOver = '',
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST };
    const read = await readAssessment(workshopId, assessmentId, options);
    const { canallocate, canoverridegrades } = read.workshop.access;
    const grade = gradingGradeOver === '' ? null : Number(gradingGradeOver);
    const { state } = await AddonModWorkshopSync.send(EVALUATION, {
      id: evaluationId('assessment', assessmentId),
      instance: workshopId,
      siteId,
      data: {
        kind: 'assessment',
        itemid: assessmentId,
        title: read.submission.title,
        ...(canallocate && { weight }),
        ...(canoverridegrades && { grade, feedback }),
        timemodified: read.assessment.timeevaluated,
        editid: crypto.randomUUID(),
      },
    });

    return state === 'sent';
  }

  /** For all workshops of a course. */
  async invalidateWorkshopData(courseId: number): Promise<void> {
    const readingStrategy = CoreSitesReadingStrategy.CACHE_FIRST;
    const sections = await CoreCourse.getSections(courseId, { readingStrategy });
    const workshops = CoreCourse.getSectionsModules(sections).filter(
      ({ modname }) => modname === AddonModWorkshop.modName,
    );
    await Promise.all(workshops.map(({ id }) => AddonModWorkshop.invalidateContent(id)));
  }
}

/** What has a draft area on the site can't wait on this device. */
async function send<Data, Answer>(
  work: CoreOfflineWork<Data, Answer>,
  toSend: ToSend<Data>,
  attachments: Attachments,
  allowOffline: boolean,
): Promise<CoreSendResult<Answer>> {
  const isInDraft = typeof attachments === 'number';
  const inDraft: CoreOfflineWork<Data, Answer> = {
    ...work,
    send: (sending) => work.send({ ...sending, uploadFiles: async () => Number(attachments) }),
  };
  const result = await AddonModWorkshopSync.send(isInDraft ? inDraft : work, {
    ...toSend,
    canStore: allowOffline && !isInDraft,
  });
  if (result.state === 'sent') {
    // Nor may an older version follow.
    await CoreOfflineSend.drop(work, toSend.siteId, toSend.id);
  }

  return result;
}
