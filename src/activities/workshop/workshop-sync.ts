import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivitySync } from '@/services/course/activity-sync';
import { requireGone } from '@/services/sites/failures';
import { CoreSites } from '@/services/sites/sites';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import { siteIdOf } from '@/services/sync/item-ids';
import { type CoreItemData, itemWork } from '@/services/sync/item-work';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import type {
  AddonModWorkshopAspectAnswer,
  AddonModWorkshopRecord,
  AddonModWorkshopSubmissionText,
} from './workshop.contract';
import { updateAssessment, updateEvaluation, updateSubmission } from './workshop-answers';
import { AddonModWorkshop } from './workshop-service';

/** What somebody hands in, or that they take it back. */
export interface SubmissionWork extends AddonModWorkshopSubmissionText, SiteChangeBase {
  workshopid: number;
  /** Whether the site has these files already. */
  hasSameFiles: boolean;
  isDeleted?: boolean;
  /** Whether a change waited when it was deleted. It comes back with the submission. */
  wasChanged?: boolean;
}

/** Whether the site takes a submission of the person now, or a change of theirs. */
export const canSubmit = (access: AddonModWorkshopRecord['access'], isNew: boolean): boolean =>
  access.cansubmit &&
  (isNew ? access.creatingsubmissionallowed : access.modifyingsubmissionallowed);

const WRITTEN_SUBMISSION = itemWork({
  name: 'mod_workshop_submission',
  getTitle: ({ title }: Omit<SubmissionWork, 'isDeleted' | 'wasChanged'>) => title,
  getText: ({ content }) => content,
  async canSave({ id }, cmId, options) {
    const { access, submissions } = await AddonModWorkshop.getWorkshop(cmId, options);
    const userId = (await CoreSites.getSite(options.siteId)).getUserId();
    const isNew = !siteIdOf(id) && !submissions.some(({ authorid }) => authorid === userId);

    return canSubmit(access, isNew);
  },
  add: 'mod_workshop_add_submission',
  update: 'mod_workshop_update_submission',
  idName: 'submissionid',
});

/** A new submission, or a change of the one that the site has, or that somebody takes it back. */
export const SUBMISSION: CoreOfflineWork<SubmissionWork, { submissionid?: number }> = {
  ...WRITTEN_SUBMISSION,
  updateAnswers: updateSubmission,
  async send(sending) {
    const { isDeleted, wasChanged: _, ...data } = sending.data;
    const submissionid = siteIdOf(sending.id);
    if (submissionid && isDeleted) {
      await sending.write('mod_workshop_delete_submission', { submissionid });
      return {};
    }

    return WRITTEN_SUBMISSION.send({ ...sending, data });
  },
  takeBack: ({ submissionid = 0 }, { write }) =>
    requireGone(write('mod_workshop_delete_submission', { submissionid })),
};

/** What somebody says about the work of another one. */
export interface AssessmentWork extends CoreItemData {
  /** Whose work it is, for the list of what waits. */
  title: string;
  answers: AddonModWorkshopAspectAnswer[];
  feedbackauthor: string;
  hasSameFiles: boolean;
  /** Only from those who may decide it. */
  weight?: number;
}

/** An assessment waits under its own id. */
export const ASSESSMENT: CoreOfflineWork<AssessmentWork> = {
  name: 'mod_workshop_assessment',
  updateAnswers: updateAssessment,
  getTitle: ({ title }) => title,
  getText: ({ answers, feedbackauthor }) =>
    [...answers.map(({ comment }) => toMarkup(comment)), feedbackauthor].join(''),
  getItemId: (_, id) => id,
  send: ({
    id,
    data: { title: _, hasSameFiles, formerFiles: __, ...assessment },
    write,
    uploadFiles,
  }) =>
    write('mod_workshop_update_assessment', async () => ({
      ...assessment,
      assessmentid: Number(id),
      ...(!hasSameFiles && { attachmentsid: await uploadFiles() }),
    })),
};

/** What a teacher decides about a submission or an assessment. Only what they may set is there. */
export interface EvaluationWork extends SiteChangeBase {
  kind: EvaluatedKind;
  itemid: number;
  /** What it is about, for the list of what waits. */
  title: string;
  weight?: number;
  /** In place of the calculated one; nothing to take it back. */
  grade?: number | null;
  feedback?: string;
  published?: boolean;
}

export type EvaluatedKind = 'assessment' | 'submission';

/** It waits under what `evaluationId` gives. */
export const EVALUATION: CoreOfflineWork<EvaluationWork> = {
  name: 'mod_workshop_evaluation',
  updateAnswers: updateEvaluation,
  getTitle: ({ title }) => title,
  getText: ({ feedback = '' }) => feedback,
  getItemId: (_, id) => id,
  send({ data: { kind, itemid, weight, grade, feedback, published, ...data }, write }) {
    const { timemodified, editid } = data;
    const base = { timemodified, editid };

    return kind === 'assessment'
      ? write('mod_workshop_evaluate_assessment', {
          ...{ ...base, assessmentid: itemid },
          ...{ weight, gradinggradeover: grade, feedbackreviewer: feedback },
        })
      : write('mod_workshop_evaluate_submission', {
          ...{ ...base, submissionid: itemid },
          ...{ gradeover: grade, feedbackauthor: feedback, published },
        });
  },
};

export const evaluationId = (kind: EvaluatedKind, id: number): string => `${kind} ${id}`;

const toMarkup = (text: string) => {
  const paragraph = document.createElement('p');
  paragraph.textContent = text;

  return paragraph.outerHTML;
};

/** Sends all that people do in workshops, at once or when there is a connection again. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopSyncProvider extends CoreActivitySync {
  constructor() {
    super(AddonModWorkshop, [SUBMISSION, ASSESSMENT, EVALUATION]);
  }
}

export const AddonModWorkshopSync = makeSingleton(AddonModWorkshopSyncProvider);
