import { Injectable } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import type { SiteFunctionName } from '@/services/sites/protocol.contract';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import type {
  AddonModAssignParticipant,
  AddonModAssignRecord,
  AddonModAssignStatus,
} from './assign.contract';

/** The path of assignments in a site: "mod_assign/3/1000". */
export const ADDON_MOD_ASSIGN_PAGE_NAME = 'mod_assign';
/** The owner of the files, stored answers and unsent work of assignments. */
export const ADDON_MOD_ASSIGN_COMPONENT = 'mod_assign';

type Assign = Pick<AddonModAssignRecord, 'id' | 'cmid'>;

/** Assignments: what people hand in, and what others say about it. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignProvider extends CoreActivityProviderBase {
  readonly modName = 'assign';

  protected override get mainFunction(): SiteFunctionName {
    return 'mod_assign_get_assignment';
  }

  readonly getAssignment = this.reader('mod_assign_get_assignment');

  /** What the person has given and got; for those who grade, a summary of all. */
  getSubmissionStatus(
    { id, cmid }: Assign,
    { groupId, ...options }: CoreSitesCommonWSOptions & { groupId?: number } = {},
  ): Promise<AddonModAssignStatus> {
    const params = { assignid: id, ...(groupId && { groupid: groupId }) };

    return this.readActivity(cmid, 'mod_assign_get_submission_status', params, options);
  }

  /** The same about somebody else, for those who grade. Without a connection also from a download of all. */
  async getStatusOf(
    assign: AddonModAssignRecord,
    userId: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModAssignStatus> {
    const params = { assignid: assign.id, userid: userId, isblind: hidesNames(assign) };
    const read = () =>
      this.readActivity(assign.cmid, 'mod_assign_get_submission_status', params, options);
    if (CoreNetwork.isOnline()) {
      return read();
    }
    const [own, all] = await Promise.all([
      CoreUtils.ignoreErrors(read()),
      CoreUtils.ignoreErrors(this.getSubmissions(assign, options), []),
    ]);
    const downloaded = all.find(({ id }) => id === userId)?.status;
    if (!own || !downloaded) {
      return own ?? downloaded ?? read();
    }

    return lastChange(downloaded) > lastChange(own) ? downloaded : own;
  }

  /** The work of all, for those who grade. */
  getSubmissions(
    { id, cmid }: Assign,
    options?: CoreSitesCommonWSOptions,
  ): Promise<{ id: number; status: AddonModAssignStatus }[]> {
    return this.readActivity(cmid, 'mod_assign_get_submissions', { assignid: id }, options);
  }

  getParticipants(
    { id, cmid }: Assign,
    groupId = 0,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModAssignParticipant[]> {
    const params = { assignid: id, groupid: groupId };

    return this.readActivity(cmid, 'mod_assign_list_participants', params, options);
  }

  /** Begins an attempt against the clock, which only the site can do. */
  async startSubmission({ id, cmid }: Assign, siteId: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).write('mod_assign_start_submission', { assignid: id });
    await this.invalidateContent(cmid, undefined, siteId);
  }
}

export const AddonModAssign = makeSingleton(AddonModAssignProvider);

/** Whether those who grade don't learn whose work it is. */
export const hidesNames = ({ blindmarking, revealidentities }: AddonModAssignRecord) =>
  blindmarking && !revealidentities;

const lastChange = ({ lastattempt, feedback }: AddonModAssignStatus) =>
  Math.max(lastattempt?.submission?.timemodified ?? 0, feedback?.gradeddate ?? 0);
