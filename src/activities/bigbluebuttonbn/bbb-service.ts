import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import { CoreWSError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { requireDone } from '@/services/sites/failures';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type {
  AddonModBBBMeetingInfo,
  AddonModBBBRecord,
  AddonModBBBRecordingsTable,
} from './bbb.contract';

/** The owner of the stored answers about classrooms. */
export const ADDON_MOD_BBB_COMPONENT = 'mod_bigbluebuttonbn';

type Classroom = Pick<AddonModBBBRecord, 'id' | 'coursemodule'>;

/** Virtual classrooms: rooms on another server, where a class meets, and the recordings of that. */
@Injectable({ providedIn: 'root' })
export class AddonModBBBProvider extends CoreActivityProviderBase {
  readonly modName = 'bigbluebuttonbn';

  readonly getBBB = this.reader('mod_bigbluebuttonbn_get_bigbluebuttonbn');

  /** How it stands in the room of a group, or with 0 in the one of all. */
  async getMeetingInfo(
    { id, coursemodule }: Classroom,
    groupid: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModBBBMeetingInfo> {
    const params = { bigbluebuttonbnid: id, groupid };
    try {
      return await this.readActivity(
        coursemodule,
        'mod_bigbluebuttonbn_meeting_info',
        params,
        options,
      );
    } catch (error) {
      if (error instanceof CoreWSError && error.errorcode === 'restrictedcontextexception') {
        error.message = Translate.instant('addon.mod_bigbluebuttonbn.view_nojoin');
      }
      throw error;
    }
  }

  getRecordings(
    { id, coursemodule }: Classroom,
    groupid: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModBBBRecordingsTable> {
    const params = { bigbluebuttonbnid: id, groupid };

    return this.readActivity(coursemodule, 'mod_bigbluebuttonbn_get_recordings', params, options);
  }

  /** Lets one person in, once, so that it is never stored. */
  async getJoinUrl(cmid: number, groupid: number, siteId?: string): Promise<string> {
    const site = await CoreSites.getSite(siteId);

    const params = { cmid, groupid };
    const answer = await site.write('mod_bigbluebuttonbn_get_join_url', params, { onlyAsks: true });

    return answer.join_url;
  }

  async endMeeting(id: number, groupid: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    requireDone(
      await site.write('mod_bigbluebuttonbn_end_meeting', { bigbluebuttonbnid: id, groupid }),
    );
  }

  async logView(bigbluebuttonbnid: number, courseId: number, siteId: string): Promise<void> {
    const params = { bigbluebuttonbnid };
    await CoreCourseLogHelper.log('mod_bigbluebuttonbn_view_bigbluebuttonbn', params, {
      courseId,
      siteId,
    });
  }
}

export const AddonModBBB = makeSingleton(AddonModBBBProvider);
