import { Injectable } from '@angular/core';

import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader, type CoreStoredFiles } from '@/services/files/file-uploader';
import { Translate } from '@/services/lang/translate';
import { CoreText } from '@/services/text/text';
import { CoreUtils } from '@/services/util/utils';
import { AddonWorkshopAssessmentStrategyDelegate } from '../strategies/strategies';
import type {
  AddonModWorkshopAspectAnswer,
  AddonModWorkshopAssessmentRecord,
  AddonModWorkshopRecord,
  AddonModWorkshopSubmissionRecord,
} from '../workshop.contract';
import type { StoredSubmission } from './offline';
import { readAssessment, readSubmission, type WorkshopReadOptions } from './read';
import type { AssessmentInput, Attachments } from './to-send';

type Submission = Partial<Omit<AddonModWorkshopSubmissionRecord, 'attachmentfiles'>> & {
  attachmentfiles?: CoreFormFile[];
  /** Its deletion waits on this device. */
  deleted?: boolean;
};

/** Puts the files into a draft area, or has them wait. What is saved with them then keeps them on this device. */
const uploadOrStore = async (
  files: CoreFormFile[],
  isOffline: boolean,
  siteId?: string,
): Promise<number | CoreStoredFiles> =>
  isOffline ? { files: [...files] } : CoreFileUploader.uploadOrReuploadFiles(files, '', '', siteId);

/** What screens of workshops need beside the services, as scripts of site plug-ins know it. */
@Injectable({ providedIn: 'root' })
export class WorkshopHelperForPlugins {
  getSubmissionById(
    workshopId: number,
    submissionId: number,
    options?: WorkshopReadOptions,
  ): Promise<AddonModWorkshopSubmissionRecord> {
    return readSubmission(workshopId, submissionId, options);
  }

  async getReviewerAssessmentById(
    workshopId: number,
    assessmentId: number,
    options?: WorkshopReadOptions,
  ): Promise<
    AddonModWorkshopAssessmentRecord & { form: { current: AddonModWorkshopAspectAnswer[] } }
  > {
    const { assessment } = await readAssessment(workshopId, assessmentId, options);

    return { ...assessment, form: { current: assessment.current } };
  }

  /** The submission with what waits for it. Without one, the new one that waits; nothing when there is none. */
  async applyOfflineData(
    submission: Submission | undefined,
    actions: StoredSubmission[],
  ): Promise<Submission | undefined> {
    const action = actions.find(({ submissionid }) => submissionid === (submission?.id ?? 0));
    if (!action) {
      return submission;
    }
    const { workshopid, title, content, attachmentsid } = action;

    return {
      ...{ id: 0, ...submission, workshopid, title, content },
      attachmentfiles: attachmentsid?.files ?? submission?.attachmentfiles ?? [],
      deleted: action.action === 'delete',
    };
  }

  uploadOrStoreSubmissionFiles(
    _workshopId: number,
    files: CoreFormFile[],
    offline = false,
    siteId?: string,
  ): Promise<number | CoreStoredFiles> {
    return uploadOrStore(files, offline, siteId);
  }

  uploadOrStoreAssessmentFiles(
    _workshopId: number,
    _assessmentId: number,
    files: CoreFormFile[],
    offline = false,
    siteId?: string,
  ): Promise<number | CoreStoredFiles> {
    return uploadOrStore(files, offline, siteId);
  }

  async getAssessmentFilesFromOfflineFilesObject(
    stored?: CoreStoredFiles,
  ): Promise<CoreFormFile[]> {
    return stored?.files ?? [];
  }

  async deleteSubmissionStoredFiles(): Promise<void> {
    // They lie with what was written, and go with it.
  }

  async deleteAssessmentStoredFiles(): Promise<void> {
    // The same.
  }

  /** What is to be sent. Fails with what is missing, by the id of the aspect or the name of the field. */
  async prepareAssessmentData(
    { strategy, form, overallfeedbackmode }: AddonModWorkshopRecord,
    answers: AddonModWorkshopAspectAnswer[],
    feedback: string,
    _form?: unknown,
    feedbackauthorattachmentsid?: Attachments,
  ): Promise<AssessmentInput> {
    await AddonWorkshopAssessmentStrategyDelegate.ready();
    const problems: Record<string, string> = {
      ...AddonWorkshopAssessmentStrategyDelegate.getProblems(strategy, form, answers),
      ...(overallfeedbackmode === 2 && !feedback.trim() && { feedbackauthor: 'core.required' }),
    };
    if (Object.keys(problems).length) {
      throw Object.fromEntries(
        Object.entries(problems).map(([field, key]) => [field, Translate.instant(key)]),
      );
    }

    return {
      answers,
      feedbackauthor: CoreText.formatHtmlLines(feedback),
      feedbackauthorattachmentsid,
    };
  }

  /** The assessment with its grades in words. */
  realGradeValue(_workshop: AddonModWorkshopRecord, assessment: AddonModWorkshopAssessmentRecord) {
    const { grade, gradinggrade, gradinggradeover } = assessment;

    return {
      ...assessment,
      grade: CoreUtils.formatFloat(grade),
      gradinggrade: CoreUtils.formatFloat(gradinggrade),
      gradinggradeover: CoreUtils.formatFloat(gradinggradeover),
    };
  }

  showGrade(grade?: number | string | null): boolean {
    return grade !== undefined && grade !== null && grade !== '';
  }
}
