import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivitySync } from '@/services/course/activity-sync';
import type { CoreFormFile } from '@/services/files/file-helper';
import { Translate } from '@/services/lang/translate';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { CoreText } from '@/services/text/text';
import type { AddonModAssignPluginData } from './assign.contract';
import { AddonModAssign } from './assign-service';
import { type AssignContents, describeData, describeFields } from './kinds/kinds';
import { updateGrade, updateSubmission } from './submission/sent';

/** What people do with their work: write it, take it back, hand it in. One follows from the other, so they go together. */
export interface SubmissionWork extends SiteChangeBase {
  /** Absent when it is only handed in. */
  plugindata?: AddonModAssignPluginData;
  /** The field that takes the files. */
  filesField?: string;
  isRemoved?: boolean;
  /** Whether to hand it in afterwards, where people say so themselves. */
  isHandedIn?: boolean;
  acceptstatement: boolean;
  /** The files that the site had when it was written. */
  formerFiles?: CoreFormFile[];
  /**
   * The version on which it was begun, where somebody has chosen it over a newer one. Until the site agrees, they may
   * choose again.
   */
  begunOn?: number;
}

/** The person's own work, under the id of the assignment. */
export const SUBMISSION: CoreOfflineWork<SubmissionWork, void> = {
  name: 'mod_assign_submission',
  updateAnswers: updateSubmission,
  getItemId: (_, id) => id,
  getText: ({ plugindata = {} }) => describeFields(plugindata),
  async canSave(_, cmId, options) {
    const assign = await AddonModAssign.getAssignment(cmId, options);
    const { lastattempt } = await AddonModAssign.getSubmissionStatus(assign, options);

    return !!lastattempt?.canedit;
  },
  async send({ id, data, write, uploadFiles }) {
    const { plugindata, filesField, timemodified, editid, acceptstatement } = data;
    const base = { assignid: Number(id), timemodified, editid };
    if (data.isRemoved) {
      await write('mod_assign_remove_submission', base);
      return;
    }
    if (plugindata) {
      await write('mod_assign_save_submission', async () => ({
        ...base,
        plugindata: { ...plugindata, ...(filesField && { [filesField]: await uploadFiles() }) },
        acceptstatement,
      }));
    }
    if (data.isHandedIn) {
      const { assignid } = base;
      await write('mod_assign_submit_for_grading', { assignid, editid, acceptstatement });
    }
  },
};

/** What a teacher gives somebody for their work. */
export interface GradeWork extends SiteChangeBase {
  assignid: number;
  userid: number;
  isblind: boolean;
  /** Whose work it is, for the list of what waits. */
  name: string;
  /** -1 for none. */
  grade: number;
  /** The same in words. */
  gradename?: string;
  attemptnumber: number;
  /** Of the work that the teacher has read; absent when they grade it whatever has become of it. */
  workmodified?: number;
  addattempt: boolean;
  workflowstate: string;
  applytoall: boolean;
  outcomes: Record<string, number>;
  /** The same in words. */
  outcomenames?: Record<string, string>;
  plugindata: AddonModAssignPluginData;
  /** The same as the form has it. */
  contents: AssignContents;
}

export const GRADE: CoreOfflineWork<GradeWork> = {
  name: 'mod_assign_grade',
  updateAnswers: updateGrade,
  getItemId: (_, id) => id,
  getText: ({ gradename = '', contents }) =>
    [
      CoreText.formatHtmlLines(`${Translate.instant('addon.mod_assign.grade')}: ${gradename}`),
      ...Object.values(contents).map(({ text, data }) => (data ? describeData(data) : text)),
    ].join(''),
  send({ data, write }) {
    const { name: _, gradename: __, outcomenames: ___, contents: ____, ...grade } = data;

    return write('mod_assign_save_grade', grade);
  },
  getTitle: ({ name }) => name,
};

/** Sends what people hand in, and what they get for it, at once or when there is a connection again. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSyncProvider extends CoreActivitySync {
  constructor() {
    super(AddonModAssign, [SUBMISSION, GRADE]);
  }

  /** The id of somebody's unsent grade. While it is blocked with `CoreSync`, the synchronisation leaves it alone. */
  getGradeSyncId(assignId: number, userId: number): string {
    return `grade ${assignId} ${userId}`;
  }
}

export const AddonModAssignSync = makeSingleton(AddonModAssignSyncProvider);
