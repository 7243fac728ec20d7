import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreGroups } from '@/services/course/groups';
import { CoreCourseActivityPrefetchHandlerBase } from '@/services/delegates/courses/activity-prefetch-handler-base';
import type { CoreDownloadableFile } from '@/services/files/filepool';
import { CoreGradesHelper } from '@/services/grades/grades-helper';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreUtils } from '@/services/util/utils';
import type { AddonModAssignPlugin, AddonModAssignStatus } from './assign.contract';
import { ADDON_MOD_ASSIGN_COMPONENT, AddonModAssign, hidesNames } from './assign-service';

/**
 * Keeps assignments on the device, so that people can work on them there; for those who grade, with all that was handed
 * in.
 */
@Injectable({ providedIn: 'root' })
export class AddonModAssignPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  name = 'AddonModAssign';
  modName = 'assign';
  component = ADDON_MOD_ASSIGN_COMPONENT;
  protected override readonly provider = AddonModAssign;

  override async getFiles(
    module: CoreCourseModuleData,
    courseId: number,
  ): Promise<CoreDownloadableFile[]> {
    const statuses = await this.readStatuses(module.id);
    const { introattachments } = await AddonModAssign.getAssignment(module.id);
    const plugins = statuses.flatMap(pluginsOf);

    return [
      ...(await this.getIntroFiles(module, courseId)),
      ...introattachments,
      ...plugins.flatMap(({ files = [] }) => files),
    ];
  }

  protected override async storeContent(
    { id }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
    courseId: number,
  ): Promise<string[]> {
    const assign = await AddonModAssign.getAssignment(id, options);
    const statuses = await this.readStatuses(id, options);
    const { groups } = await CoreGroups.getActivityGroupInfo(id, false, options.siteId);
    if (assign.cangrade) {
      for (const { id: groupId } of groups) {
        await AddonModAssign.getSubmissionStatus(assign, { ...options, groupId });
        await AddonModAssign.getParticipants(assign, groupId, options);
      }
      const people = await AddonModAssign.getParticipants(assign, 0, options);
      const gradeInfo = await CoreCourse.getModuleBasicGradeInfo(id, options.siteId);
      // What else the gradebook tells can wait for a connection.
      const items =
        gradeInfo?.outcomes?.length && !hidesNames(assign)
          ? people.map(({ id: userId }) =>
              CoreGradesHelper.getGradeModuleItems(courseId, id, userId, options.siteId),
            )
          : [];
      await CoreUtils.allPromisesIgnoringErrors(items);
    }

    return [assign.activity ?? '', ...statuses.flatMap(pluginsOf).map(({ text = '' }) => text)];
  }

  /** The person's own work, or that of all whom they grade. */
  private async readStatuses(
    cmId: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModAssignStatus[]> {
    const assign = await AddonModAssign.getAssignment(cmId, options);
    const own = await AddonModAssign.getSubmissionStatus(assign, options);
    const all = assign.cangrade ? await AddonModAssign.getSubmissions(assign, options) : [];

    return [own, ...all.map(({ status }) => status)];
  }
}

export const AddonModAssignPrefetchHandler = makeSingleton(AddonModAssignPrefetchHandlerService);

function pluginsOf({
  lastattempt,
  previousattempts,
  feedback,
}: AddonModAssignStatus): AddonModAssignPlugin[] {
  return [
    ...(lastattempt?.submission?.plugins ?? []),
    ...previousattempts.flatMap(({ submission }) => submission.plugins),
    ...(feedback?.plugins ?? []),
  ];
}
