import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import type { SiteFile } from '@/services/sites/protocol.contract';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreUser } from '@/services/user/user';

/** The path of workshops in a site: "mod_workshop/11/1200". */
export const ADDON_MOD_WORKSHOP_PAGE_NAME = 'mod_workshop';
/** The owner of the files, stored answers and unsent work of workshops. */
export const ADDON_MOD_WORKSHOP_COMPONENT = 'mod_workshop';

/** Workshops: people hand in work, and assess each other's. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopProvider extends CoreActivityProviderBase {
  readonly modName = 'workshop';

  /** A workshop with all that the person may see of it, so that all its screens work without a connection. */
  readonly getWorkshop = this.reader('mod_workshop_get_workshop');

  async logSubmissionView(submissionid: number, courseId: number, siteId: string): Promise<void> {
    const params = { submissionid };
    await CoreCourseLogHelper.log('mod_workshop_view_submission', params, { courseId, siteId });
  }

  async storeContent(
    { id }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
  ): Promise<(string | SiteFile)[]> {
    const workshop = await this.getWorkshop(id, options);
    const { submissions, instructauthors, instructreviewers, conclusion, form } = workshop;
    const assessments = submissions.flatMap((submission) => submission.assessments);
    await Promise.all([
      CoreUser.prefetchUserAvatars(submissions, 'authorpictureurl', options.siteId),
      CoreUser.prefetchUserAvatars(assessments, 'reviewerpictureurl', options.siteId),
    ]);

    return [
      ...[instructauthors, instructreviewers, conclusion],
      ...form.map(({ description }) => description),
      ...submissions.flatMap(({ content, attachmentfiles }) => [content, ...attachmentfiles]),
      ...assessments.flatMap(({ feedbackauthor, feedbackattachmentfiles }) => [
        feedbackauthor,
        ...feedbackattachmentfiles,
      ]),
    ];
  }
}

export const AddonModWorkshop = makeSingleton(AddonModWorkshopProvider);
